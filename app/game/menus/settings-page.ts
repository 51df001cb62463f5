/** The settings that this device keeps: picture quality, and how the game plays and reads. */
import { html, type TemplateResult } from "lit-html";
import { ops } from "../core/operations";
import { progress } from "../core/progress";
import { GRAPHICS_QUALITY_PRESETS } from "../core/tables";
import { changeMega, getMega } from "../pilot/growth";
import { changeSettings, gameplaySettings, type RuleSettings, SETTING_RANGES } from "./gameplay-settings";

export function settingsHead(): TemplateResult {
  return html`<header class="dv-page-head"><h2>Settings</h2></header>`;
}

/**
 * The options follow the order of GRAPHICS_QUALITY_PRESETS, with a preset's key as the value and
 * its label as the text. The current quality is read anew at each render, so the list shows what
 * chooseQuality has set.
 */
export function graphicsCard(): TemplateResult {
  const quality = ops.getGraphicsQuality();
  return html`<section class="dv-card" data-dv-graphics="1">
    <h3>Graphics</h3>
    <p>Quality changes take effect right away. Use Low on older phones and laptops.</p>
    <label class="dv-row">
      <span>Quality</span>
      <select id="virizaQualitySelect" @change=${chooseQuality}>
        ${Object.entries(GRAPHICS_QUALITY_PRESETS).map(
          ([name, { label }]) => html`<option value=${name} .selected=${name === quality}>${label}</option>`,
        )}
      </select>
    </label>
    ${pictureSwitch("autoQuality", "Auto Performance")} ${pictureSwitch("showFps", "Show FPS")}
    <div id="virizaPerformanceHud" class="dv-row">
      <span>Frame rate</span><span id="virizaFpsReadout">FPS --</span>
    </div>
  </section>`;
}

/**
 * Builds a checkbox bound straight to a field of `progress`. Only an explicit false shows as off,
 * so a field that was never set reads as on. Unlike chooseQuality, flip asks for no new render:
 * the browser has already moved the switch.
 */
function pictureSwitch(field: "autoQuality" | "showFps", label: string): TemplateResult {
  const flip = (event: Event) => {
    progress[field] = (event.target as HTMLInputElement).checked;
    ops.saveProgress();
    ops.updatePerformanceHud();
  };
  return html`<label class="dv-row">
    <span>${label}</span>
    <input type="checkbox" class="dv-switch" .checked=${progress[field] !== false} @change=${flip} />
  </label>`;
}

function chooseQuality(event: Event): void {
  // This is a preset's key, not its label. It is set before the menus render, because graphicsCard
  // asks for the quality while it draws.
  ops.setGraphicsQuality((event.target as HTMLSelectElement).value);
  ops.playUiSound("click");
  ops.renderMenus();
}

type Range = keyof typeof SETTING_RANGES;
/**
 * Whatever has no range counts as a switch. A new setting without one joins this type by itself,
 * but gets a checkbox only once SWITCHES has a row for it.
 */
type Switch = Exclude<keyof RuleSettings, Range>;

/**
 * A row holds the setting's key, its element's id and its label.
 */
const SWITCHES: readonly [Switch, string, string][] = [
  ["damageNumbers", "v32DamageNumbers", "Damage Numbers"],
  ["bossTelegraphs", "v32BossTelegraphs", "Boss Telegraphs"],
  ["enemyRoleVfx", "v32EnemyRoleVfx", "Enemy Role VFX"],
  ["campaignMap", "v32CampaignMap", "Campaign Map"],
  ["colorblindWarnings", "v32Colorblind", "Colorblind Warning Boost"],
];

/** How much the picture shakes is chosen with the comfort settings. */
const SLIDERS: readonly [Range, string, string][] = [
  ["particleScale", "v32ParticleScale", "Particle Amount"],
  ["hudScale", "v32HudScale", "HUD Scale"],
];

/**
 * Sliders work in percent while the settings keep fractions: 0.85 is shown as 85, and a slider at
 * 85 passes on 0.85. They answer to input events, so the number beside them moves during a drag,
 * as `change` renders the menus again. Combat Text is kept elsewhere and goes through changeMega
 * without that render.
 */
export function gameplayCard(): TemplateResult {
  const settings = gameplaySettings();
  return html`<section id="virizaV32SettingsPanel" class="dv-card">
    <h3>V32 Gameplay / Accessibility</h3>
    ${SWITCHES.map(
      ([key, id, label]) => html`<label class="dv-row">
        <span>${label}</span>
        <input
          id=${id}
          type="checkbox"
          class="dv-switch"
          .checked=${settings[key]}
          @change=${(event: Event) => change(key, (event.target as HTMLInputElement).checked)}
        />
      </label>`,
    )}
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
    ${SLIDERS.map(([key, id, label]) => {
      const [least, most] = SETTING_RANGES[key];
      const percent = Math.round(settings[key] * 100);
      return html`<label class="dv-row">
        <span>${label}</span>
        <input
          id=${id}
          type="range"
          min=${least * 100}
          max=${most * 100}
          .value=${String(percent)}
          @input=${(event: Event) => change(key, Number((event.target as HTMLInputElement).value) / 100)}
        />
        <output>${percent}%</output>
      </label>`;
    })}
  </section>`;
}

/**
 * The types here would let a number through for a switch, so callers must pair key and value
 * themselves: checkboxes pass booleans, sliders pass numbers.
 */
function change(key: keyof RuleSettings, value: boolean | number): void {
  changeSettings({ [key]: value });
  ops.renderMenus();
}
