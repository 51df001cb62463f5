/** The ability's card in the cockpit: a button with its icon and key, its name, and how long it acts or cools down. */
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

/** For so long after a run's start the card says what the ability does. */
const ABILITY_DESCRIPTION_MS = 8000;
/** On a narrow window there is no room for that. */
const TEACHING_WIDTH = 720;

let card: HTMLElement | undefined;
/** What the page shows already. */
let written = "";

on("ready", () => {
  card = document.createElement("div");
  card.id = "universalAbilityHud";
  ops.placeInCockpit("actions", card);
  showAbility();
});

on("hudUpdate", showAbility);

function showAbility(): void {
  const now = clock.now();
  const { ability, state } = shipAbility();
  const isActive = now < state.activeUntil;
  const isCooling = now < state.cooldownUntil;
  const left = isCooling ? (100 * (state.cooldownUntil - now)) / ability.cooldown : 0;
  // Steps of half a percent: the page is touched only when something is seen to change.
  const fill = Math.min(100, Math.round(2 * left) / 2);
  const look = isActive ? "active" : isCooling ? "cooldown" : "ready";
  const text = isActive
    ? `Active ${secondsTo(state.activeUntil, now)}s`
    : isCooling
      ? `Cooldown ${secondsTo(state.cooldownUntil, now)}s`
      : isTeaching(now)
        ? ability.description
        : "Ready";
  const end = isActive ? state.activeUntil : state.cooldownUntil;
  const short = isActive || isCooling ? `${secondsTo(end, now)}s` : "ABILITY";
  const key = services.VirizaControlsV107?.label("ability") ?? "1";
  const isTouch = inputDevice() === "touch";
  const spoken = isTouch ? `Use ship ability: ${ability.name}.` : `Activate ship ability. Press ${key}.`;

  const signature = `${ability.id} ${fill} ${text} ${spoken}`;
  if (!card || signature === written) return;
  written = signature;
  card.className = look;
  card.title = ability.description;
  card.style.setProperty("--power-fill", `${fill}%`);
  card.style.setProperty("--power-color", cssColour(ability.color));
  render(template(ability, { text, short, spoken, key }, isCooling, text === ability.description), card);
}

function isTeaching(now: number): boolean {
  const isStart = run.gameRunning && now - run.runStartTime < ABILITY_DESCRIPTION_MS;
  return isStart && !run.tutorialMode && window.innerWidth > TEACHING_WIDTH;
}

interface Words {
  text: string;
  /** What stands in the tile. */
  short: string;
  spoken: string;
  key: string;
}

function template(
  ability: Ability & { icon?: AbilityIcon },
  { text, short, spoken, key }: Words,
  isCooling: boolean,
  isNew: boolean,
) {
  return html`<button
      id="universalAbilityButton"
      type="button"
      class="cockpit-button power-button ${isNew ? "teaching" : ""}"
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
