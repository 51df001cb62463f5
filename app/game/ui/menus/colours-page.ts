/** The Ship colors page. Frame, wings and engine trail each have a colour picker, a field for a hex code, and swatches. */
import { html, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { paintShipPart, shownColor } from "../../combat/ships/ship-colours";
import type { PaintRole } from "../../combat/ships/ship-template";
import { ops } from "../../core/operations";
import { getHero } from "../../core/state/lookups";
import { SHIP_COLOR_DEFAULTS } from "../../core/state/ship-paint";
import { turntableView } from "./ship-turntable";

/**
 * Lets the pilot paint three parts of the ship. An `input` event only previews a colour, while
 * `change`, Enter or a swatch applies and saves it. Both ways go through `paintShipPart` and end
 * in a redraw, which reads the colours back from the ship. Between redraws the module keeps only
 * the status line and the text being typed in the hex fields.
 */
const ROLES: readonly [PaintRole, string, string][] = [
  ["frame", "Frame / Hull", "The main body and armor of your spaceship."],
  ["wings", "Wings", "The wings and outer hull panels."],
  ["trail", "Engine Trail", "Reactor flames, engine glow, lights and the particle trail."],
];

/**
 * A swatch is shown as pressed if its code equals the ship's colour exactly, letter case included,
 * so a new code must be written in the same form as the colours that `shownColor` returns.
 */
const SWATCHES = [
  ["Ice White", "#f4fbff"],
  ["Ion Cyan", "#4af6ff"],
  ["Solar Orange", "#ff7a1a"],
  ["Nova Red", "#ff4d5e"],
  ["Plasma Green", "#57ff7a"],
  ["Void Violet", "#a78bfa"],
] as const;

const DEFAULT_STATUS = "Your palette follows you into every run.";
/**
 * Kept outside the card, so the last message survives redraws until the next colour is applied or
 * refused.
 */
let status = DEFAULT_STATUS;
/** What the pilot is typing into the hex fields. Empty once a colour has been applied. */
let typed: Partial<Record<PaintRole, string>> = {};

const withHash = (text: string) => (text.startsWith("#") ? text : `#${text}`);
/**
 * Accepts either letter case, spaces around the code and a missing hash: " 4AF6FF " passes. The
 * short form "#fff" doesn't. This only marks the field as invalid; `paintShipPart` decides whether
 * a colour is applied.
 */
const isColor = (text: string) => /^#[0-9a-f]{6}$/i.test(withHash(text.trim()));

/** Applies a colour and saves it. */
function apply(role: PaintRole, color: string): void {
  // If the code is refused, `typed` stays as it is, so the pilot can still correct the text in the
  // field.
  if (paintShipPart(role, withHash(color.trim()))) {
    save();
  } else {
    status = "Use a six-digit hex color, for example #49F5FF.";
  }
  ops.renderMenus();
}

function save(): void {
  // Clears the text of all three fields, including an unfinished code in another one. They then
  // show the ship's colours.
  typed = {};
  // The ship is already painted at this point. A failed save changes only the message and doesn't
  // undo the colour.
  status = ops.saveProgress()
    ? `Colors saved. ${DEFAULT_STATUS}`
    : "Colors applied, but could not be saved. Try again before closing the game.";
}

/** Shows a colour on the ship while the pilot is still choosing. It is saved later. */
function preview(role: PaintRole, color: string): void {
  // The result is ignored, because a half-typed code such as "#4a" is normal here and deserves no
  // error message yet.
  paintShipPart(role, withHash(color.trim()));
  ops.renderMenus();
}

function type(role: PaintRole, text: string): void {
  // Must be stored before the redraw, which fills the field from `typed` first. Otherwise a
  // finished "4af6ff" could turn into "#4AF6FF" under the pilot's cursor. It also lets
  // `discardTyped` restore the field: lit-html writes a property only when its bound value has
  // changed.
  typed[role] = text;
  preview(role, text);
}

/** Discards an invalid code when the field loses the focus. The field then shows the ship's colour again. */
function discardTyped(role: PaintRole): void {
  // Compares with `undefined` because an emptied field counts as typed text too and has to be
  // restored. After a successful apply there is nothing left to discard.
  if (typed[role] === undefined) return;
  delete typed[role];
  ops.renderMenus();
}

function reset(): void {
  // Paints all the parts first and saves once afterwards, so a reset causes a single save.
  for (const [role] of ROLES) paintShipPart(role, SHIP_COLOR_DEFAULTS[role]);
  save();
  ops.renderMenus();
}

const textOf = (event: Event) => (event.target as HTMLInputElement).value;

export function coloursCard(): TemplateResult {
  return html`<section id="shipColorsPanel">
    <header class="dv-stage">
      ${turntableView(getHero())}
      <div class="dv-stage-words">
        <p class="dv-kicker">Personalize your ship</p>
        <h2>Ship Colors</h2>
        <p class="dv-desc">
          Choose a color, enter a hex code, or use a swatch. Changes apply immediately and sync to your online pilot.
        </p>
      </div>
      <p class="dv-stage-hint">Drag to rotate</p>
    </header>
    <div id="shipColorsFields">${ROLES.map(([role, label, text]) => field(role, label, text))}</div>
    <footer>
      <p id="shipColorsStatus" role="status">${status}</p>
      <button id="shipColorsReset" type="button" class="dv-btn" @click=${reset}>Reset Colors</button>
    </footer>
  </section>`;
}

function field(role: PaintRole, label: string, text: string): TemplateResult {
  // Without a colour the ship lacks this part: the field becomes inert and shows the explanation,
  // and the default colour below still gives the picker a valid value.
  const ownColor = shownColor(role);
  const color = ownColor ?? SHIP_COLOR_DEFAULTS[role];
  const code = typed[role];
  return html`<div class="ship-color-field" ?inert=${!ownColor}>
    <h3>${label}</h3>
    <p>${ownColor ? text : "This ship has no separate wings."}</p>
    <div class="ship-color-choice">
      <input
        id="shipColor-${role}"
        type="color"
        aria-label=${label}
        .value=${color}
        @input=${(event: Event) => preview(role, textOf(event))}
        @change=${(event: Event) => apply(role, textOf(event))}
      />
      <input
        id="shipColorHex-${role}"
        type="text"
        maxlength="7"
        placeholder="#49F5FF"
        spellcheck="false"
        autocomplete="off"
        aria-label="${label} hex color"
        aria-invalid=${code !== undefined && !isColor(code)}
        .value=${code ?? color.toUpperCase()}
        @input=${(event: Event) => type(role, textOf(event))}
        @change=${(event: Event) => apply(role, textOf(event))}
        @blur=${() => discardTyped(role)}
        @keydown=${(event: KeyboardEvent) => {
          if (event.key !== "Enter") return;
          event.preventDefault();
          apply(role, textOf(event));
        }}
      />
    </div>
    <div class="ship-color-swatches" role="group" aria-label="${label} swatches">
      ${SWATCHES.map(
        ([name, swatch]) => html`<button
          type="button"
          class="ship-color-swatch"
          title=${name}
          aria-label="${label}: ${name}"
          aria-pressed=${swatch === color}
          style=${styleMap({ "--swatch": swatch })}
          @click=${() => apply(role, swatch)}
        ></button>`,
      )}
    </div>
    <button type="button" class="dv-link" @click=${() => apply(role, SHIP_COLOR_DEFAULTS[role])}>
      Original ship color
    </button>
  </div>`;
}
