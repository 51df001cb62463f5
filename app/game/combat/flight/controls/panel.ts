/** The Flight Controls panel, where players change key bindings. */

import { html, render, type TemplateResult } from "lit-html";
import { showDialog } from "../../../core/browser/dialogs";
import { exposeToConsole } from "../../../core/console-names";
import { emit, on } from "../../../core/moments";
import { ops } from "../../../core/operations";
import { run } from "../../../core/state/run";
import { playUiSound } from "../../../engine/audio/interface-sounds";
import { actionDefinitions } from "./actions.data";
import { setControlsStatus } from "./announcer";
import { bindingLabel, type ControlSettings, settings, writeSettings } from "./bindings";
import { clearMovement } from "./held-keys";
import { beginBindingCapture, cancelBindingCapture, resetBindings, waitingAction } from "./key-capture";
import { aimState } from "./manual-target";

/**
 * Undefined until buildControlsPanel has run; until then toggling and rendering do nothing.
 */
let panel: HTMLDialogElement | undefined;

export function buildControlsPanel(): void {
  panel = document.createElement("dialog");
  panel.id = "virizaV107ControlsPanel";
  panel.setAttribute("aria-labelledby", "virizaV107ControlsTitle");
  // Runs however the dialog gets closed. A binding still waiting must be dropped here, or
  // captureKey would swallow the next key press after the panel is gone. The cancellation is
  // silent.
  panel.addEventListener("close", () => {
    cancelBindingCapture(false);
    playUiSound("close");
    ops.renderMenus();
  });
  document.body.append(panel);
  // The first render happens through the controlsChanged listener below, which needs the panel
  // variable to be set already.
  emit("controlsChanged");
}

export function isControlsPanelOpen(): boolean {
  return panel?.open ?? false;
}

/** Opens or closes the panel. */
export function toggleControlsPanel(): void {
  if (!panel) return;
  if (panel.open) {
    // The close listener does the rest: cancelling, sound and menus.
    panel.close();
    return;
  }
  clearMovement();
  // Locking or clearing a target doesn't emit controlsChanged, so without this the panel would
  // open with the aim text of its last render.
  emit("controlsChanged");
  showDialog(panel);
  playUiSound("open");
}

// Registered when the module loads, so the event may arrive before the panel exists. lit-html
// updates only the parts whose values changed, so the buttons stay in place and keep the focus.
on("controlsChanged", () => {
  if (panel) render(panelView(), panel);
});

/**
 * Without the bindings, the remaining fields are on/off values that a checkbox can write.
 */
type Switch = Exclude<keyof ControlSettings, "bindings">;

function panelView(): TemplateResult {
  const { mode, label } = aimState();
  const isPaused = run.gameRunning && run.menuPauseActive;
  return html`<header>
      <h2 id="virizaV107ControlsTitle">Flight Controls</h2>
      <button type="button" class="dv-btn" @click=${toggleControlsPanel}>Close</button>
    </header>
    <div class="controls-intro">
      <p>
        Bindings use physical key positions, save automatically, and apply immediately. Mouse movement aims; left click
        locks a target and right click clears it.
      </p>
      <p id="virizaV107TargetStatus" class=${mode}>${label}</p>
    </div>
    <p id="virizaV107PausedNote" ?hidden=${!isPaused}>
      The run is paused. Combat and cooldown timers resume from this exact point.
    </p>
    <div id="virizaV107ControlsGrid">${actionDefinitions.map(bindingRow)}</div>
    <div class="controls-switches">
      ${switchRow("pauseOnBlur", "virizaV107PauseOnBlur", "Pause when the game loses focus", "Focus-loss pause")}
      ${switchRow("announceTargets", "virizaV107AnnounceTargets", "Announce manual target changes", "Target announcements")}
    </div>
    <footer>
      <p id="virizaV107ControlsStatus" role="status" aria-live="polite">Bindings are saved automatically.</p>
      <button id="virizaV107ResetBindings" type="button" class="dv-btn" @click=${resetBindings}>Reset Bindings</button>
    </footer>`;
}

/**
 * Only one action can wait at a time, so clicking a second row moves the waiting state there:
 * beginBindingCapture replaces the action and emits controlsChanged, which redraws both rows.
 */
function bindingRow({ id, label, description }: (typeof actionDefinitions)[number]): TemplateResult {
  const isWaiting = waitingAction() === id;
  const listen = (event: Event) => {
    // Some browsers don't focus a button when it is clicked. Arrow navigation starts from the
    // focused control, so it is set here.
    (event.currentTarget as HTMLElement).focus({ preventScroll: true });
    beginBindingCapture(id);
  };
  return html`<div class="binding-row" data-action=${id}>
    <b>${label}</b><span>${description}</span>
    <button
      type="button"
      class=${isWaiting ? "dv-btn listening" : "dv-btn"}
      ?autofocus=${id === "moveForward"}
      data-action=${id}
      aria-label="Change ${label} binding: ${isWaiting ? "press a key" : bindingLabel(id)}"
      aria-pressed=${isWaiting}
      @click=${listen}
    >
      ${isWaiting ? "Press a key..." : bindingLabel(id)}
    </button>
  </div>`;
}

/**
 * The label is shown beside the switch, while the name starts the status message, as in
 * "Focus-loss pause enabled."
 */
function switchRow(field: Switch, id: string, label: string, name: string): TemplateResult {
  // No redraw is needed, since the browser has already flipped the checkbox before the change
  // event.
  const flip = (event: Event) => {
    settings[field] = (event.target as HTMLInputElement).checked;
    writeSettings();
    setControlsStatus(`${name} ${settings[field] ? "enabled" : "disabled"}.`, true);
  };
  return html`<label class="dv-row">
    <span>${label}</span>
    <input id=${id} type="checkbox" class="dv-switch" .checked=${settings[field]} @change=${flip} />
  </label>`;
}

exposeToConsole({ refreshControlsUi: () => emit("controlsChanged") });
