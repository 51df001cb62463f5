/** Settings of the desktop window, and the diagnostics report. */
import { html, nothing, type TemplateResult } from "lit-html";
import { getShipBuilderLoadout } from "../../combat/ships/ship-loadout";
import type { WindowState } from "../../core/browser/desktop-shell";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { frameStatistics } from "../../engine/effects/frame-budget";
import { liveParticles } from "../../engine/effects/particles";
import { getMega } from "../../progression/pilot/growth";
import { copyText } from "./copy-text";

/**
 * What the switches show until the shell has answered. It is changed in place, so every drawing
 * reads the latest state.
 */
const windowState: WindowState = { fullscreen: false, resizable: true };

/**
 * Takes only the fields that changed: the result of one switch leaves the other field as it was.
 * Each update draws the menus again.
 */
function updateWindowState(state: Partial<WindowState>): void {
  Object.assign(windowState, state);
  ops.renderMenus();
}

// Listens for changes before asking for the state, so that none is missed while the answer is on
// its way. In a plain browser there is no shell and both lines do nothing. If the question fails,
// the starting values stay.
on("ready", () => {
  const shell = globalThis.virizaShell;
  shell?.onWindowStateChanged(updateWindowState);
  shell?.getWindowState().then(updateWindowState, () => {});
});

/**
 * Without the shell the two window switches are left out, and only the report remains.
 */
export function advancedCard(): TemplateResult {
  const shell = globalThis.virizaShell;
  return html`<section id="virizaMegaSettingsPanel" class="dv-card">
    <h3>Advanced Settings</h3>
    ${
      shell
        ? html`${windowSwitch("megaFullscreen", "Fullscreen", "fullscreen", (on) => shell.setFullscreen(on))}
          ${windowSwitch("megaResizable", "Resizable Window", "resizable", (on) => shell.setResizable(on))}`
        : nothing
    }
    <p>A report on this device and the game, for whoever helps you with a problem.</p>
    <button id="megaDiagnostics" type="button" class="dv-btn" @click=${copyDiagnostics}>Copy Diagnostics</button>
  </section>`;
}

/**
 * `field` names both the value that the switch shows and the one that its answer updates, so it
 * has to match what `set` changes in the shell.
 */
function windowSwitch(
  id: string,
  label: string,
  field: keyof WindowState,
  set: (on: boolean) => Promise<boolean>,
): TemplateResult {
  const change = async (event: Event) => {
    const { checked } = event.target as HTMLInputElement;
    // What `set` resolves to is stored, not the position of the switch, because the shell has the
    // last word on its window.
    updateWindowState({ [field]: await set(checked).catch(() => windowState[field]) });
  };
  return html`<label class="dv-row">
    <span>${label}</span>
    <input id=${id} type="checkbox" class="dv-switch" .checked=${windowState[field]} @change=${change} />
  </label>`;
}

/**
 * Gathers the numbers at the moment of the call. Models count only where their geometry is
 * present, and `pilotXp` stands after the spread so that it wins over a field of the same name.
 */
function diagnostics(): string {
  const report = {
    href: location.href,
    userAgent: navigator.userAgent,
    fps: frameStatistics.average,
    quality: ops.getGraphicsQuality(),
    particles: liveParticles(),
    projectiles: run.projectiles.length,
    enemies: run.enemies.length,
    coins: run.coins.length,
    modelsLoaded: Object.values(stage.assetModelGeometries).filter(Boolean).length,
    builder: getShipBuilderLoadout(),
    mega: { ...getMega(), pilotXp: progress.pilotXp },
  };
  return JSON.stringify(report, null, 2);
}

/**
 * The report is built on the click, not when the card is drawn. The notice appears only if
 * `copyText` reports success.
 */
async function copyDiagnostics(): Promise<void> {
  if (await copyText(diagnostics(), "Diagnostics")) ops.showMegaToast("Diagnostics copied.");
}
