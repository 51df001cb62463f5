/** The ability's button in the cockpit, with its icon, key, name and remaining time. */
import { html, nothing, render } from "lit-html";
import { cssColour } from "../../core/browser/css-colour";
import { inputDevice } from "../../core/browser/input-device";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { ABILITY_ICONS, type AbilityIcon } from "./ability-icons";
import { secondsTo, shipAbility } from "./ship-ability";
import type { Ability } from "./signature/ability";

/** The card explains the ability for this long after a run starts, if the window is wider than this. */
const DESCRIPTION_MS = 8000;
/**
 * In CSS pixels. A window of exactly 720 doesn't get the description.
 */
const DESCRIPTION_MIN_WIDTH = 720;

/**
 * Undefined until "ready"; `showAbility` draws nothing before then.
 */
let card: HTMLElement | undefined;
/** The state that was rendered last. */
let rendered = "";

// The card has to be assigned before `showAbility` runs, or the first drawing would be skipped.
on("ready", () => {
  card = document.createElement("div");
  card.id = "universalAbilityHud";
  ops.placeInCockpit("actions", card);
  showAbility();
});

on("hudUpdate", showAbility);

/**
 * Works out the texts from the ability's state and the clock, and touches the page only if their
 * signature differs from the last one. It can therefore run on each HUD update at little cost.
 */
function showAbility(): void {
  const now = clock.now();
  const { ability, state } = shipAbility();
  const isActive = now < state.activeUntil;
  const isCooling = now < state.cooldownUntil;
  // Percentage of the cooldown that is left: 5 s of 20 s gives 25. It falls to 0 when the ability
  // is ready.
  const left = isCooling ? (100 * (state.cooldownUntil - now)) / ability.cooldown : 0;
  // Rounded to half a percent, so that the card is only rendered when it visibly changes.
  const fill = Math.min(100, Math.round(2 * left) / 2);
  // Active comes first, because the cooldown can already be running while the ability is still in
  // effect.
  const look = isActive ? "active" : isCooling ? "cooldown" : "ready";
  const text = isActive
    ? `Active ${secondsTo(state.activeUntil, now)}s`
    : isCooling
      ? `Cooldown ${secondsTo(state.cooldownUntil, now)}s`
      : showsDescription(now)
        ? ability.description
        : "Ready";
  const end = isActive ? state.activeUntil : state.cooldownUntil;
  const short = isActive || isCooling ? `${secondsTo(end, now)}s` : "ABILITY";
  const key = services.VirizaControlsV107?.label("ability") ?? "1";
  const isTouch = inputDevice() === "touch";
  const spoken = isTouch ? `Use ship ability: ${ability.name}.` : `Activate ship ability. Press ${key}.`;

  // The id stands for the name, icon, colour and description, and the text for the look and the
  // short label.
  const signature = `${ability.id} ${fill} ${text} ${spoken}`;
  if (!card || signature === rendered) return;
  rendered = signature;
  card.className = look;
  card.title = ability.description;
  card.style.setProperty("--power-fill", `${fill}%`);
  card.style.setProperty("--power-color", cssColour(ability.color));
  render(template(ability, { text, short, spoken, key }, isCooling, text === ability.description), card);
}

/**
 * The time limit is exclusive: a run that started at 1000 ms shows the description until just
 * before 9000 ms.
 */
function showsDescription(now: number): boolean {
  const isRunStart = run.gameRunning && now - run.runStartTime < DESCRIPTION_MS;
  return isRunStart && !run.tutorialMode && window.innerWidth > DESCRIPTION_MIN_WIDTH;
}

interface CardTexts {
  text: string;
  /** Shown on the button itself. */
  short: string;
  /** For screen readers. */
  spoken: string;
  key: string;
}

/**
 * Clicks go through the same trigger as the other controls. During a cooldown the button is marked
 * with `aria-disabled` and not `disabled`, so it keeps its focus and a press can still be answered
 * with a notice. An ability without an icon leaves that place empty.
 */
function template(
  ability: Ability & { icon?: AbilityIcon },
  { text, short, spoken, key }: CardTexts,
  isCooling: boolean,
  isDescribed: boolean,
) {
  return html`<button
      id="universalAbilityButton"
      type="button"
      class="cockpit-button power-button ${isDescribed ? "teaching" : ""}"
      title="Activate ship ability (${key})"
      aria-label=${spoken}
      aria-keyshortcuts=${key}
      aria-disabled=${isCooling}
      @click=${() => services.VirizaControlsV107?.trigger("ability")}
    >
      ${ability.icon ? html`<svg viewBox="0 0 24 24" aria-hidden="true">${ABILITY_ICONS[ability.icon]}</svg>` : nothing}
      <span>${key}</span>
      <b>${short}</b>
    </button>
    <div class="power-info">
      <b id="universalAbilityName">${ability.name}</b>
      <span id="universalAbilityCooldown">${text}</span>
      <span id="universalAbilityKey">Press ${key}</span>
    </div>`;
}
