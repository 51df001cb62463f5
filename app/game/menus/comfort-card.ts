/** The comfort settings on the Settings page. */
import { html, nothing, type TemplateResult } from "lit-html";
import { type ComfortPrefs, changeComfort, comfort, shakeInForce } from "./comfort-settings";
import { type Choice, segment } from "./segment";

/**
 * Builds the settings card for comfort and privacy, mostly from a table. Each entry of ROWS names
 * one field of ComfortPrefs, and comfortCard turns it into a segment that hands just that field to
 * changeComfort. The weapons volume is a slider and stands outside the table. changeComfort stores
 * the change and has the menus drawn again, so the card keeps no state.
 */
const AMOUNTS = [
  { value: "on", text: "On" },
  { value: "reduced", text: "Reduced" },
  { value: "off", text: "Off" },
] as const;

/**
 * With the default K, choices may hold values of any field, so whoever adds a row must match them
 * to its own field.
 */
interface Row<K extends keyof ComfortPrefs = keyof ComfortPrefs> {
  field: K;
  label: string;
  note?: string;
  choices: readonly Choice<ComfortPrefs[K]>[];
}

const ROWS: readonly Row[] = [
  { field: "shake", label: "Screen shake", choices: AMOUNTS },
  {
    field: "flashes",
    label: "Flashes",
    note: "Screen flashes on big hits, boss kills and damage.",
    choices: AMOUNTS,
  },
  {
    field: "colorblind",
    label: "Boss warnings",
    note: "Colorblind-friendly: orange danger zones marked with an X, blue safe gap.",
    choices: [
      { value: false, text: "Standard" },
      { value: true, text: "Colorblind" },
    ],
  },
  {
    field: "effects",
    label: "Effects",
    note: "Auto lowers effects when the game drops under 30 FPS.",
    choices: [
      { value: "auto", text: "Auto" },
      { value: "full", text: "Full" },
      { value: "low", text: "Low" },
    ],
  },
  {
    field: "stats",
    label: "Anonymous stats",
    note: "Sends a short run summary (sector, weapon, FPS, no name) to help balance the game.",
    choices: [
      { value: true, text: "On" },
      { value: false, text: "Off" },
    ],
  },
];

export function comfortCard(): TemplateResult {
  // A copy, so that the stored choice stays untouched: with an older screenShake of 0.5 and shake
  // "on", the card marks Reduced.
  const inForce: ComfortPrefs = { ...comfort, shake: shakeInForce() };
  const { weaponVol } = comfort;
  // Sliders report text, while weaponVol is a number. This runs on each input event, so dragging
  // saves continually.
  const take = (event: Event) => changeComfort({ weaponVol: Number((event.target as HTMLInputElement).value) });
  return html`<section class="dv-card" data-dv-a11y="1">
    <h3>Accessibility &amp; privacy</h3>
    ${ROWS.map(
      ({ field, label, note, choices }) => html`<div class="dv-choice">
        <span>${label}</span>
        ${segment(label, choices, inForce[field], (value) => changeComfort({ [field]: value }))}
        ${note ? html`<small>${note}</small>` : nothing}
      </div>`,
    )}
    <label class="dv-row">
      <span>Weapons volume</span>
      <input type="range" min="0" max="100" step="5" aria-label="Weapons volume" .value=${String(weaponVol)} @input=${take} />
      <output>${weaponVol}%</output>
      <small>Music and effects volume are in the Audio panel below.</small>
    </label>
  </section>`;
}
