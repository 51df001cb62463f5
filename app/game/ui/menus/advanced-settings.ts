/** The desktop window's own settings, and a report for whoever helps with a problem. */
import { html, nothing, type TemplateResult } from "lit-html";
import { getShipBuilderLoadout } from "../../combat/ships/ship-loadout";
import type { DesktopShell, WindowState } from "../../core/browser/desktop-shell";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { liveParticles } from "../../engine/effects/particles";
import { getMega } from "../../progression/pilot/growth";
import { copyText } from "./copied-text";

const windowState: WindowState = { fullscreen: false, resizable: true };
let isFollowing = false;

function take(state: Partial<WindowState>): void {
  Object.assign(windowState, state);
  ops.renderMenus();
}

/** The game's own window, where it has one; from then on its state is known. */
function ownWindow(): DesktopShell | undefined {
  const shell = globalThis.virizaShell;
  if (shell && !isFollowing) {
    isFollowing = true;
    shell.onWindowStateChanged(take);
    shell.getWindowState().then(take, () => {});
  }
  return shell;
}

export function advancedCard(): TemplateResult {
  const shell = ownWindow();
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

function windowSwitch(
  id: string,
  label: string,
  field: keyof WindowState,
  set: (on: boolean) => Promise<boolean>,
): TemplateResult {
  const flip = async (event: Event) => {
    const wanted = (event.target as HTMLInputElement).checked;
    take({ [field]: await set(wanted).catch(() => windowState[field]) });
  };
  return html`<label class="dv-row">
    <span>${label}</span>
    <input id=${id} type="checkbox" class="dv-switch" .checked=${windowState[field]} @change=${flip} />
  </label>`;
}

function diagnostics(): string {
  const report = {
    href: location.href,
    userAgent: navigator.userAgent,
    fps: services.virizaPerfGuard?.fps ?? null,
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

async function copyDiagnostics(): Promise<void> {
  if (await copyText(diagnostics(), "Diagnostics")) ops.showMegaToast("Diagnostics copied.");
}
