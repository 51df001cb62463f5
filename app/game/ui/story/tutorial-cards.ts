/** The cards of the tutorial, for keyboard, touch and gamepad. tutorial.ts decides which one is visible. */
import { html, nothing, svg, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { settings as controls } from "../../combat/flight/controls/bindings";
import { codeLabel } from "../../combat/flight/controls/key-labels";
import type { InputDevice } from "../../core/browser/input-device";

export interface TutorialCard {
  /**
   * tutorial.ts compares these ids with the actions "dash" and "ability", and also sets them as
   * the card's `data-step`, so a renamed id must change there too.
   */
  id: "move" | "dash" | "ability" | "goal";
  label: string;
  /** A picture of what to press. */
  visual(device: InputDevice): TemplateResult;
  /** A line of text below the label. */
  sub?(device: InputDevice): string;
  /** CSS selector of the cockpit element to highlight. */
  target?: string;
}

/** Key codes, such as "KeyW". */
export const heldKeys = new Set<string>();

/**
 * The `data-code` attribute is how tutorial.ts finds out whether a pressed key belongs to the
 * visible card. Without it, the card would go on hinting.
 */
function keyCap(code: string, size = "", symbol = ""): TemplateResult {
  // A given symbol wins over the key's label, as for the arrow keys.
  const name = symbol || codeLabel(code);
  // An empty size makes a false entry, so no class is added for it.
  return html`<kbd class=${classMap({ cap: true, [size]: size !== "", on: heldKeys.has(code) })} data-code=${code}>${name}</kbd>`;
}

/**
 * The path needs lit's `svg` tag: a nested `html` template would create it as an unknown HTML
 * element, and nothing would be drawn.
 */
const glyph = (name: string, path: string) =>
  html`<svg class="coach-glyph ${name}" viewBox="0 0 48 48">${svg`<path d=${path} />`}</svg>`;

const CHEVRONS = glyph("dash", "M10 10l14 14-14 14M25 10l14 14-14 14");
const STAR = glyph("star", "M24 5l5.6 12.6L43 19l-10 9.4L35.8 42 24 35.2 12.2 42 15 28.4 5 19l13.4-1.4z");
const METEOR = glyph("meteor", "M17 22a10 10 0 1 1 0 20 10 10 0 0 1 0-20M24 21L40 5M29 27l11-10M17 17L27 6");
const ARROW = glyph("arrow", "M6 24h34M29 13l11 11-11 11");
const TARGET = glyph("target", "M24 10a14 14 0 1 1 0 28 14 14 0 0 1 0-28M24 4v12M24 32v12M4 24h12M32 24h12");
/**
 * Only the inner path, made with `svg` for the same reason as in `glyph`; `TAP` puts the frame
 * around it.
 */
const HAND = svg`<path d="M20 40l-8-11c-2-3 1-5 4-3l3 3V12c0-4 6-4 6 0v10c6 0 13 1 13 7 0 5-2 8-3 11z" />`;

const STICK = html`<span class="coach-stick"><i></i></span>`;
const TAP = html`<span class="coach-tap"><svg class="coach-glyph hand" viewBox="0 0 48 48">${HAND}</svg></span>`;
/**
 * Carries no key code, so unlike `keyCap` it never lights up when pressed.
 */
const padButton = (name: string) => html`<kbd class="cap pad">${name}</kbd>`;

/** A key or button, followed by a symbol for its effect. */
const press = (device: InputDevice, action: "dash" | "ability", button: string, effect: TemplateResult) =>
  html`${device === "touch" ? TAP : device === "pad" ? padButton(button) : keyCap(controls.bindings[action], action === "dash" ? "wide" : "large")} ${effect}`;

/**
 * A function rather than a constant, because the bindings and the held keys must be read anew at
 * each draw. The arrow keys are fixed, whatever the bindings say.
 */
const moveKeys = () => html`
  <span class="coach-keys moves">
    ${keyCap(controls.bindings.moveForward)} ${keyCap(controls.bindings.moveLeft)} ${keyCap(controls.bindings.moveBackward)}
    ${keyCap(controls.bindings.moveRight)}
  </span>
  <i class="coach-or"></i>
  <span class="coach-keys">
    ${keyCap("ArrowUp", "", "↑")} ${keyCap("ArrowLeft", "", "←")} ${keyCap("ArrowDown", "", "↓")}
    ${keyCap("ArrowRight", "", "→")}
  </span>
`;

/**
 * The order is the order of the tutorial. "move" must stay first, because tutorial.ts checks the
 * distance flown only at index 0. The goal card follows once the index reaches the length of this
 * list.
 */
export const STEPS: readonly TutorialCard[] = [
  {
    id: "move",
    label: "Move",
    // Touch and gamepad share the picture of a stick; the text below tells them apart.
    visual: (device) => (device === "keys" ? moveKeys() : STICK),
    // The empty text for keys leaves out the line below the label.
    sub: (device) => ({ touch: "Drag on the left side", pad: "Left stick", keys: "" })[device],
  },
  {
    id: "dash",
    label: "Dash",
    // "A" is the gamepad's button; for the keyboard, `press` looks up the key bound to the action.
    visual: (device) => press(device, "dash", "A", CHEVRONS),
    target: "#virizaV106DashButton",
  },
  {
    id: "ability",
    label: "Ship ability",
    visual: (device) => press(device, "ability", "X", STAR),
    target: "#universalAbilityButton",
  },
];

/**
 * Kept out of `STEPS`, so it gets no progress dots and no skip button, and Enter doesn't skip it.
 */
export const GOAL: TutorialCard = {
  id: "goal",
  label: "Protect the Vireon",
  // Looks the same on all devices, as there is nothing to press.
  visual: () => html`${METEOR} ${ARROW} ${TARGET} <span class="coach-chip">Auto-fire</span>`,
  sub: () => "Shoot meteors before they hit the deck",
  target: "#virizaV40Carrier",
};

/** Until the player presses one of the card's keys, they light up one after another. */
export function tutorialCard(
  card: TutorialCard,
  device: InputDevice,
  hasPressedKey: boolean,
  skip: () => void,
): TemplateResult {
  // Found by identity, so callers must pass the very object from `STEPS`; a copy would give -1 and
  // lose the footer, like the goal card. For "dash" it is 1: the first dot is done, the second is
  // current and the third is still plain.
  const step = STEPS.indexOf(card);
  const sub = card.sub?.(device);
  return html`<div class="coach-visual ${hasPressedKey ? "" : "hinting"}" aria-hidden="true">${card.visual(device)}</div>
    <b class="coach-label">${card.label}</b>
    ${sub ? html`<span class="coach-sub">${sub}</span>` : nothing}
    ${
      step < 0
        ? nothing
        : html`<div class="coach-foot">
            ${STEPS.map((_, index) => html`<i class=${classMap({ done: index < step, now: index === step })}></i>`)}
            <button type="button" class="coach-skip" aria-label="Skip the tutorial" @click=${skip}>
              Skip tutorial ${device === "keys" ? html`<kbd>Enter</kbd>` : nothing}
            </button>
          </div>`
    }`;
}
