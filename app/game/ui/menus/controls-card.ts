/** The control settings: a button that opens the Flight Controls panel, and the shooting settings. */
import { html, type TemplateResult } from "lit-html";
import { isControlsPanelOpen, toggleControlsPanel } from "../../combat/flight/controls/panel";
import { vibrate } from "../../combat/weapons/vibration";
import { ops } from "../../core/operations";
import { changeShooting, type ShootingSettings, shooting } from "../../core/state/settings";
import { SHOOTING } from "../../core/state/settings.data";
import { segmentedControl } from "./segmented-control";

/**
 * Draws two cards of settings. This one opens the panel for the keys, the other offers the aim and
 * vibration choices. Neither keeps a state: each click changes the shared state first and then
 * asks for a redraw, which reads the new values back.
 */
export function controlsCard(): TemplateResult {
  return html`<section class="dv-card">
    <h3>Flight Controls</h3>
    <p>The keys of a keyboard, and what happens when the game loses focus.</p>
    <button
      id="virizaV107ControlsButton"
      type="button"
      class="dv-btn"
      aria-haspopup="dialog"
      aria-expanded=${isControlsPanelOpen()}
      @click=${openPanel}
    >
      Controls
    </button>
  </section>`;
}

function openPanel(): void {
  toggleControlsPanel();
  // Without this redraw, `aria-expanded` on the button would still describe the panel as it was
  // before the click.
  ops.renderMenus();
}

function choose(changes: Partial<ShootingSettings>): void {
  // Holds only the setting that was clicked, so choosing an aim doesn't make the device vibrate.
  changeShooting(changes);
  if (changes.vibrate) vibrate(30); // demonstrates the setting
  ops.renderMenus();
}

export function shootingCard(): TemplateResult {
  // Inside this function `vibrate` is the settings row and hides the imported function of that
  // name, which `choose` calls.
  const { aim, vibrate } = SHOOTING;
  return html`<section class="dv-card" data-dv-shooting="1">
    <h3>Shooting</h3>
    <p>${aim.note}</p>
    ${segmentedControl(aim.label, aim.choices, shooting.aim, (value) => choose({ aim: value }), "aim")}
    <p>${vibrate.note}</p>
    ${segmentedControl(vibrate.label, vibrate.choices, shooting.vibrate, (value) => choose({ vibrate: value }), "vib")}
  </section>`;
}
