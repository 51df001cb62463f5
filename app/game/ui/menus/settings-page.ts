/** The cards for graphics, story radio and gameplay on the Settings page. */
import { html, nothing, type TemplateResult } from "lit-html";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { changeGameplay, changeStoryPrefs, gameplay, storyPrefs } from "../../core/state/settings";
import { GAMEPLAY } from "../../core/state/settings.data";
import { GRAPHICS_QUALITY_PRESETS } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { updatePerformanceHud } from "../../engine/effects/frame-rate-panel";
import { changeMega, getMega } from "../../progression/pilot/growth";
import { segmentedControl } from "./segmented-control";

/**
 * Draws the settings as cards whose controls show the stored values and write each change straight
 * back, with no separate save button. Segmented choices and gameplay rows redraw the menus after a
 * change, because their selection or percentage comes from the template. The graphics switches and
 * Combat Text skip that, since the browser has already flipped the checkbox. Gameplay rows are
 * generated from the `GAMEPLAY` table, so a labelled entry there gets its control without new
 * markup here.
 */
export function settingsHead(): TemplateResult {
  return html`<header class="dv-page-head"><h2>Settings</h2></header>`;
}

/**
 * The preset's key is the stored value and its label the button text. The table's order is the
 * order of the buttons.
 */
const QUALITIES = Object.entries(GRAPHICS_QUALITY_PRESETS).map(([value, { label }]) => ({ value, text: label }));

/**
 * The frame rate readout has no binding, so drawing the card again leaves any text written into it
 * from outside.
 */
export function graphicsCard(): TemplateResult {
  const quality = ops.getGraphicsQuality();
  return html`<section class="dv-card" data-dv-graphics="1">
    <h3>Graphics</h3>
    <p>Quality changes take effect right away. Use Low on older phones and laptops.</p>
    <div id="virizaQualitySelect">${segmentedControl("Graphics quality", QUALITIES, quality, chooseQuality)}</div>
    ${graphicsSwitch("autoQuality", "Auto Performance")} ${graphicsSwitch("showFps", "Show FPS")}
    <div id="virizaPerformanceHud" class="dv-row" role="group">
      <span>Frame rate</span><span id="virizaFpsReadout">FPS --</span>
    </div>
  </section>`;
}

function graphicsSwitch(field: "autoQuality" | "showFps", label: string): TemplateResult {
  const change = (event: Event) => {
    // Set first, because the two calls below get no arguments and can only read the new value from
    // the state.
    progress[field] = (event.target as HTMLInputElement).checked;
    ops.saveProgress();
    updatePerformanceHud();
  };
  // A field that was never set counts as on. `.checked` sets the property, because the attribute
  // no longer has an effect once the pilot has clicked.
  return html`<label class="dv-row">
    <span>${label}</span>
    <input type="checkbox" class="dv-switch" .checked=${progress[field] !== false} @change=${change} />
  </label>`;
}

/**
 * The redraw moves the selection to the new button, so it has to follow the change of quality.
 */
function chooseQuality(quality: string): void {
  ops.setGraphicsQuality(quality);
  playUiSound("click");
  ops.renderMenus();
}

export function radioCard(): TemplateResult {
  const choices = [
    { value: true, text: "Radio on" },
    { value: false, text: "Radio off" },
  ];
  // The button's boolean arrives here unchanged. Only its `data-radio` attribute is turned into
  // "on" or "off".
  const pick = (radio: boolean) => {
    changeStoryPrefs({ radio });
    ops.renderMenus();
  };
  return html`<section class="dv-card" data-dv-story="1">
    <h3>Story radio</h3>
    <p>Short messages from the Vireon's crew during missions. They never pause the game.</p>
    ${segmentedControl("Story radio", choices, storyPrefs.radio, pick, "radio")}
  </section>`;
}

type Key = keyof typeof GAMEPLAY;

/** A checkbox or a slider in percent. Settings without a label have no row here. */
function gameplayRow(key: Key): TemplateResult | typeof nothing {
  const row = GAMEPLAY[key];
  // These `in` checks also narrow the row's type, which makes `label`, `min` and `max` available
  // further down.
  if (!("label" in row)) return nothing;
  if (!("min" in row)) {
    return html`<label class="dv-row">
      <span>${row.label}</span>
      <input
        id=${row.id}
        type="checkbox"
        class="dv-switch"
        .checked=${gameplay[key] as boolean}
        @change=${(event: Event) => change(key, (event.target as HTMLInputElement).checked)}
      />
    </label>`;
  }
  // Settings are stored as fractions and shown as whole percentages. Rounding is needed because
  // 0.29 * 100 gives 28.999999999999996. The slider's 29 is divided by 100 again before it is
  // stored.
  const percent = Math.round((gameplay[key] as number) * 100);
  return html`<label class="dv-row">
    <span>${row.label}</span>
    <input
      id=${row.id}
      type="range"
      min=${row.min * 100}
      max=${row.max * 100}
      .value=${String(percent)}
      @input=${(event: Event) => change(key, Number((event.target as HTMLInputElement).value) / 100)}
    />
    <output>${percent}%</output>
  </label>`;
}

const KEYS = Object.keys(GAMEPLAY) as Key[];
/**
 * Decides only the position on the card, while `gameplayRow` picks the control by the presence of
 * `min`. A new row must satisfy both: a boolean without `min`, or a number with `min` and `max`.
 */
const isSwitch = (key: Key) => typeof GAMEPLAY[key].initial === "boolean";

/**
 * Switches come first, then Combat Text, which is kept with the `getMega` values instead of in
 * `GAMEPLAY`, then the sliders. Entries without a label pass through the filters but draw nothing.
 */
export function gameplayCard(): TemplateResult {
  return html`<section id="virizaV32SettingsPanel" class="dv-card">
    <h3>V32 Gameplay / Accessibility</h3>
    ${KEYS.filter(isSwitch).map(gameplayRow)}
    <label class="dv-row">
      <span>Combat Text</span>
      <input
        id="megaCombatText"
        type="checkbox"
        class="dv-switch"
        .checked=${getMega().combatText}
        @change=${(event: Event) => changeMega({ combatText: (event.target as HTMLInputElement).checked })}
      />
      <small>Words that rise beside the ship, like experience and dodges.</small>
    </label>
    ${KEYS.filter((key) => !isSwitch(key)).map(gameplayRow)}
  </section>`;
}

/**
 * Expects the stored form, such as 0.55 for 55%. Sliders call this on every input event, so the
 * percentage follows the drag.
 */
function change(key: Key, value: boolean | number): void {
  changeGameplay({ [key]: value });
  ops.renderMenus();
}
