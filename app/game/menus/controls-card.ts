/** What the Settings page says of the pilot's hands: the way to the keys, and who aims. */
import { html, type TemplateResult } from "lit-html";
import { ops } from "../core/operations";
import type { Choice } from "../core/settings.data";
import { isControlsPanelOpen, toggleControlsPanel } from "../flight/controls/panel";
import { type ShootingPrefs, setAim, setVibration, shootingPrefs } from "../weapons/shooting-prefs";
import { segment } from "./segment";

/**
 * Builds two cards: one opens the controls panel, the other sets who aims and whether the phone
 * vibrates. Neither keeps state; they read isControlsPanelOpen and shootingPrefs while being
 * drawn. Each handler therefore makes its change first and calls ops.renderMenus afterwards, or
 * aria-expanded and the marked choice would show the old state.
 */
export function controlsCard(): TemplateResult {
  return html`<section class="dv-card">
    <h3>Flight Controls</h3>
    <p>Every action's key, and what happens when the game loses focus.</p>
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
  ops.renderMenus();
}

const AIMS: readonly Choice<ShootingPrefs["aim"]>[] = [
  { value: "auto", text: "Auto aim" },
  { value: "manual", text: "Manual aim" },
];
const VIBRATION: readonly Choice<boolean>[] = [
  { value: true, text: "Vibration on" },
  { value: false, text: "Vibration off" },
];

export function shootingCard(): TemplateResult {
  // Wraps a setter as the pick callback of a segment. Being generic, it serves both the aim's text
  // values and the vibration's booleans.
  const take =
    <T>(set: (value: T) => void) =>
    (value: T) => {
      set(value);
      ops.renderMenus();
    };
  return html`<section class="dv-card" data-dv-shooting="1">
    <h3>Shooting</h3>
    <p>Auto: the guns pick the most dangerous target. Manual: they only fire at the target you click or tap.</p>
    ${segment("Aim mode", AIMS, shootingPrefs.aim, take(setAim))}
    <p>Short vibration on phones when Rail, Nova or Void fire.</p>
    ${segment("Vibration", VIBRATION, shootingPrefs.vibrate, take(setVibration))}
  </section>`;
}
