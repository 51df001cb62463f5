/** The accessibility and privacy settings. Their rows are in `core/state/settings.data.ts`. */
import { html, nothing, type TemplateResult } from "lit-html";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { type ComfortSettings, changeComfort, comfort, gameplay } from "../../core/state/settings";
import { type Amount, type Choice, COMFORT } from "../../core/state/settings.data";
import { segmentedControl } from "./segmented-control";

/** A short camera shake that demonstrates the new setting. */
const SAMPLE_SHAKE = 0.2;

/** Older versions had a slider for the camera shake. Its value still applies until the pilot changes this setting. */
function currentShake(): Amount {
  // A slider at exactly 0 wins over the newer setting, whatever that says.
  if (gameplay.screenShake === 0) return "off";
  // A slider at 0.6 turns "on" into "reduced", but leaves "reduced" and "off" alone. At 1 the
  // newer setting applies unchanged.
  return gameplay.screenShake < 1 && comfort.shake === "on" ? "reduced" : comfort.shake;
}

function choose(changes: Partial<ComfortSettings>): void {
  changeComfort(changes);
  // `changes` holds only what was just chosen, so moving the volume slider doesn't shake the
  // camera.
  if (changes.shake && changes.shake !== "off") run.cameraShake = SAMPLE_SHAKE;
  ops.renderMenus();
}

export function comfortCard(): TemplateResult {
  // A copy in which the effective shake replaces the stored one, so that the right button is
  // marked. The stored settings stay untouched.
  const current: ComfortSettings = { ...comfort, shake: currentShake() };
  // The weapon volume is taken out because it needs a slider. The remaining rows are drawn as
  // buttons in a loop, so a new row with choices appears without changes here.
  const { weaponVol, ...choices } = COMFORT;
  // The slider delivers text, hence `Number`. It reacts to `input`, so the setting follows each
  // step of the drag.
  const changeVolume = (event: Event) => choose({ weaponVol: Number((event.target as HTMLInputElement).value) });
  return html`<section class="dv-card" data-dv-a11y="1">
    <h3>Accessibility &amp; privacy</h3>
    ${Object.entries(choices).map(
      ([key, row]) => html`<div class="dv-choice">
        <span>${row.label}</span>
        ${segmentedControl(
          row.label,
          row.choices as readonly Choice<unknown>[],
          current[key as keyof ComfortSettings],
          (value) => choose({ [key]: value }),
        )}
        ${row.note ? html`<small>${row.note}</small>` : nothing}
      </div>`,
    )}
    <label class="dv-row">
      <span>${weaponVol.label}</span>
      <input
        type="range"
        min="0"
        max="100"
        step="5"
        aria-label=${weaponVol.label}
        .value=${String(comfort.weaponVol)}
        @input=${changeVolume}
      />
      <output>${comfort.weaponVol}%</output>
      <small>${weaponVol.note}</small>
    </label>
  </section>`;
}
