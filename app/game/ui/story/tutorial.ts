/**
 * The tutorial of the first run. It shows one card after another during the fight. The next card appears when the player
 * has done what the card shows, or after ten seconds. Pauses and countdowns don't count.
 */
import { render } from "lit-html";
import type { Vector3 } from "three";
import { labelOf } from "../../combat/flight/controls/controls";
import { type InputDevice, inputDevice } from "../../core/browser/input-device";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { isCombatActive } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { publish, services } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { isUnlocked, reachedSector } from "../../core/state/unlocks";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { iconFor } from "../../progression/run/choice-icons";
import { GOAL, heldKeys, STEPS, type TutorialCard, tutorialCard } from "./tutorial-cards";

/** The longest time for a step. */
const STEP_MS = 10_000;
/** How long the last card is visible. */
const GOAL_MS = 5500;
/** How long a completed card stays highlighted. */
const DONE_MS = 380;
/** The "move" step is done once the ship has moved this far. */
const MIN_DISTANCE = 0.8;

interface TutorialState {
  /** Index in `STEPS`. After the last step comes the goal card. */
  index: number;
  /** How long the current card has been visible. */
  seenMs: number;
  /** How long the previous card stays highlighted before this one appears. */
  doneMs: number;
  /** The ship's position when the card appeared. */
  origin: Vector3 | null;
  /** Whether the player has pressed one of the card's keys. */
  touched: boolean;
}

declare module "../../core/services" {
  interface Services {
    virizaOnboarding: {
      /** A copy of the tutorial's state, or null if it isn't active. */
      training(): TutorialState | null;
      /** Whether a card of the tutorial is visible. */
      busy(): boolean;
      skip(): void;
      /** The highest sector that the pilot has reached. */
      frontier(): number;
      /** Whether the pilot has unlocked a feature, such as "checkpoint", "directives" or "routes". */
      unlocked(key: string): boolean;
      iconFor(text: string): string;
    };
  }
}

declare module "../../core/operations" {
  interface Operations {
    /** Whether a card of the tutorial is visible. Then only banners about danger and bosses may appear. */
    isCoachSpeaking(): boolean;
  }
}

let tutorial: TutorialState | null = null;
let card: HTMLElement | undefined;

const stateForStep = (index: number, doneMs = 0): TutorialState => ({
  index,
  seenMs: 0,
  doneMs,
  origin: null,
  touched: false,
});

/** Also true while its card is hidden because of a pause or a countdown. */
export const isTutorialActive = () => tutorial !== null && run.tutorialMode;

const isVisible = () => isTutorialActive() && isCombatActive();

define("isCoachSpeaking", isVisible);

on("ready", () => {
  card = document.createElement("div");
  card.id = "dvCoach";
  card.role = "status";
  ops.placeInCockpit("coach", card);
  card.hidden = true;
  // Capturing, because the game's controls stop the propagation of their keys.
  window.addEventListener("keydown", onKeyDown, { capture: true });
  window.addEventListener("keyup", ({ code }) => updateKey(code, false), { capture: true });
  window.addEventListener("blur", () => {
    heldKeys.clear();
    draw();
  });
  window.addEventListener("viriza-key-layout", draw);
  showKeysOnButtons();
});

on("runStarted", () => {
  end();
  if (run.tutorialMode) tutorial = stateForStep(0);
});

/** Starts the tutorial again if it has ended. */
export function restartTutorial(): void {
  tutorial ??= stateForStep(0);
}

on("runFrame", (_now, frameScale) => {
  if (!tutorial || !card) return;
  const visible = isVisible();
  if (card.hidden === visible) {
    card.hidden = !visible;
    draw();
  }
  if (visible) updateCard(tutorial, frameScale * SIMULATION_STEP_MS);
});

function updateCard(state: TutorialState, ms: number): void {
  if (state.doneMs > 0) {
    state.doneMs -= ms;
    if (state.doneMs <= 0) draw();
    return;
  }
  if (inputDevice() !== drawnDevice) draw();
  state.origin ??= stage.player.position.clone();
  state.seenMs += ms;
  const isGoal = state.index >= STEPS.length;
  const maxMs = isGoal ? GOAL_MS : (window as { __dvCoachTimeoutMs?: number }).__dvCoachTimeoutMs || STEP_MS;
  const hasMoved = state.index === 0 && state.origin.distanceTo(stage.player.position) > MIN_DISTANCE;
  if (!hasMoved && state.seenMs <= maxMs) return;
  if (isGoal) end();
  else showNextStep(state);
}

function showNextStep(state: TutorialState): void {
  tutorial = stateForStep(state.index + 1, DONE_MS);
  playUiSound("select");
  card?.classList.add("ok");
}

/** The player has dashed or used the ability. This only counts while the card for it is visible. */
function completeStep(step: "dash" | "ability"): void {
  if (tutorial && tutorial.doneMs <= 0 && isVisible() && STEPS[tutorial.index]?.id === step) showNextStep(tutorial);
}

on("dashed", () => completeStep("dash"));
on("abilityUsed", () => completeStep("ability"));

function end(): void {
  tutorial = null;
  if (card) card.hidden = true;
  highlight(undefined);
}

function skip(): void {
  if (!tutorial) return;
  playUiSound("close");
  services.virizaFunnel?.step("tutorial-skipped");
  end();
  // So that the next keys control the ship.
  stage.canvas.focus({ preventScroll: true });
}

/** The device that the visible card was drawn for. */
let drawnDevice: InputDevice = "keys";

/** Draws the current card. A completed card stays until its highlight ends. */
function draw(): void {
  if (!tutorial || !card) return;
  if (card.hidden) {
    highlight(undefined);
    return;
  }
  if (tutorial.doneMs > 0) return;
  const shown: TutorialCard = STEPS[tutorial.index] ?? GOAL;
  drawnDevice = inputDevice();
  card.className = shown.id === "goal" ? "goal" : "";
  card.dataset.step = shown.id;
  render(tutorialCard(shown, drawnDevice, tutorial.touched, skip), card);
  highlight(shown.target);
}

let target: Element | null = null;

/** Highlights the cockpit element that the card is about. */
function highlight(selector: string | undefined): void {
  const next = selector ? document.querySelector(selector) : null;
  if (next === target) return;
  target?.classList.remove("dv-coach-target");
  next?.classList.add("dv-coach-target");
  target = next;
}

function updateKey(code: string, isDown: boolean): void {
  if (isDown) heldKeys.add(code);
  else heldKeys.delete(code);
  if (!tutorial || card?.hidden) return;
  if (isDown && card?.querySelector(`[data-code="${CSS.escape(code)}"]`)) tutorial.touched = true;
  draw();
}

/** Elements that use the Enter key themselves. */
const USES_ENTER = "input, textarea, select, button, [contenteditable]";

function onKeyDown(event: KeyboardEvent): void {
  updateKey(event.code, true);
  const isSkip = event.key === "Enter" && !event.repeat && isVisible() && (tutorial?.index ?? 0) < STEPS.length;
  if (!isSkip || document.activeElement?.matches(USES_ENTER)) return;
  event.preventDefault();
  skip();
}

/** Shows the keys on the cockpit's buttons. */
function showKeysOnButtons(): void {
  for (const [id, action] of [
    ["virizaV106DashButton", "dash"],
    ["menuButton", "pause"],
  ] as const) {
    const button = document.getElementById(id);
    if (button) button.dataset.key = labelOf(action);
  }
}
on("controlsChanged", showKeysOnButtons);

publish("virizaOnboarding", {
  training: () => tutorial && { ...tutorial },
  busy: isVisible,
  skip,
  frontier: reachedSector,
  unlocked: isUnlocked,
  iconFor,
});
