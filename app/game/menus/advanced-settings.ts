/** The desktop window's own settings, and a report for whoever helps with a problem. */
import { html, nothing, render, type TemplateResult } from "lit-html";
import { showDialog } from "../core/dialogs";
import { ops } from "../core/operations";
import { progress } from "../core/progress";
import { run } from "../core/run";
import { services } from "../core/services";
import { stage } from "../core/stage";
import { getMega } from "../pilot/growth";
import { getShipBuilderLoadout } from "../ships/ship-loadout";

interface WindowState {
  fullscreen: boolean;
  resizable: boolean;
}

/** What the desktop shell lets the page do with its window. Changes answer with what has come of them. */
interface WindowBridge {
  getWindowState?(): Promise<WindowState>;
  setFullscreen?(enabled: boolean): Promise<boolean>;
  setResizable?(enabled: boolean): Promise<boolean>;
  onWindowStateChanged?(react: (state: WindowState) => void): unknown;
}

/**
 * Assumed until the shell reports. The switches draw from this object, and `take` is what changes
 * it.
 */
const windowState: WindowState = { fullscreen: false, resizable: true };
let isFollowing = false;

/**
 * Accepts a whole state from the shell or the single field that a switch has changed; fields not
 * named keep their value. The menus are drawn again each time.
 */
function take(state: Partial<WindowState>): void {
  Object.assign(windowState, state);
  ops.renderMenus();
}

/** The window's bridge, where there is one; from then on its state is known. */
function windowBridge(): WindowBridge | undefined {
  const { virizaShell: bridge } = window as { virizaShell?: WindowBridge };
  // A bridge that cannot set fullscreen counts as none, and then both switches are left out.
  if (!bridge?.setFullscreen) return undefined;
  if (!isFollowing) {
    // Set before the calls below, because this function runs with every drawing of the card and
    // must subscribe only once.
    isFollowing = true;
    bridge.onWindowStateChanged?.(take);
    // If the shell refuses to tell its state, the assumed one stays.
    bridge.getWindowState?.().then(take, () => {});
  }
  return bridge;
}

export function advancedCard(): TemplateResult {
  const bridge = windowBridge();
  return html`<section id="virizaMegaSettingsPanel" class="dv-card">
    <h3>Advanced Settings</h3>
    ${
      bridge
        ? html`${windowSwitch("megaFullscreen", "Fullscreen", "fullscreen", (on) => bridge.setFullscreen?.(on))}
          ${windowSwitch("megaResizable", "Resizable Window", "resizable", (on) => bridge.setResizable?.(on))}`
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
  set: (on: boolean) => Promise<boolean> | undefined,
): TemplateResult {
  const flip = async (event: Event) => {
    const wanted = (event.target as HTMLInputElement).checked;
    // The shell has the last word: if true is asked for and it answers false, false is kept. A
    // rejected call falls back to the state known at that moment. Without the method there is no
    // answer, and the wish itself is taken.
    const answer = await set(wanted)?.catch(() => windowState[field]);
    take({ [field]: typeof answer === "boolean" ? answer : wanted });
  };
  return html`<label class="dv-row">
    <span>${label}</span>
    <input id=${id} type="checkbox" class="dv-switch" .checked=${windowState[field]} @change=${flip} />
  </label>`;
}

/**
 * Gathers the report at the moment of the click. A missing frame rate is written as null, since
 * JSON would drop an undefined field. `pilotXp` comes after the spread, so the value from
 * `progress` wins over one of the same name.
 */
function diagnostics(): string {
  const report = {
    href: location.href,
    userAgent: navigator.userAgent,
    fps: services.virizaPerfGuard?.fps ?? null,
    quality: ops.getGraphicsQuality(),
    particles: run.particles.length,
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
 * The report is built outside the `try`, so only a failure around copying leads to the dialog.
 * That covers a refused permission as well as a page that has no clipboard at all.
 */
async function copyDiagnostics(): Promise<void> {
  const text = diagnostics();
  try {
    await navigator.clipboard.writeText(text);
    ops.showMegaToast("Diagnostics copied.", "diag");
  } catch {
    showText(text);
  }
}

/** To copy by hand. */
function showText(text: string): void {
  const dialog = document.createElement("dialog");
  dialog.className = "question";
  dialog.setAttribute("aria-label", "Diagnostics");
  render(
    html`<form method="dialog">
      <textarea readonly rows="12" aria-label="Diagnostics" .value=${text}></textarea>
      <button class="dv-btn primary">OK</button>
    </form>`,
    dialog,
  );
  // Every call builds a new dialog, so a closed one is taken out of the page. The OK button closes
  // it through the form's `dialog` method.
  dialog.addEventListener("close", () => dialog.remove());
  showDialog(dialog);
  // Selected once the dialog is open, so that the pilot can copy the whole text straight away.
  dialog.querySelector("textarea")?.select();
}
