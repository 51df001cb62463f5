/**
 * The coach of the first run: one card at a time, while the ship already flies. Each waits for the pilot to do what it
 * shows, and goes on by itself after a while. Its time stands in menus and breaks.
 */
import { render } from "lit-html";
import type { Vector3 } from "three";
import { labelOf } from "../../combat/flight/controls/controls";
import { type InputDevice, inputDevice } from "../../core/browser/input-device";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { isRunGoing } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { publish, services } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { isOpen, reachedSector } from "../../core/state/unlocks";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { iconFor } from "../../progression/run/choice-icons";
import { type CoachCard, coachCard, GOAL, heldKeys, STEPS } from "./coach-cards";

/** Milliseconds that a step, the last card and the light for something done are seen. */
const STEP_MS = 10_000;
const GOAL_MS = 5500;
const DONE_MS = 380;
/** So far the ship must have flown, in units. */
const MOVED = 0.8;

interface CoachState {
  /** The step, from 0; after the last one comes the goal. */
  index: number;
  /** Milliseconds that the present card has been seen. */
  seenMs: number;
  /** Milliseconds that the light for the last step still shows. */
  doneMs: number;
  /** Where the ship stood when the card was first seen. */
  origin: Vector3 | null;
  /** A key of the card was pressed. */
  touched: boolean;
}

declare module "../../core/services" {
  interface Services {
    /** How a newcomer is led into the game. */
    virizaOnboarding: {
      /** A copy of what the coach is at; null without one. */
      training(): CoachState | null;
      /** Whether the coach has a card up. */
      busy(): boolean;
      skip(): void;
      frontier(): number;
      /** Whether "checkpoint", "directives" or "routes" have opened to the pilot. */
      unlocked(key: string): boolean;
      iconFor(text: string): string;
    };
  }
}

declare module "../../core/operations" {
  interface Operations {
    /** Whether the coach has a card up: then only danger and the boss speak over it. */
    isCoachSpeaking(): boolean;
  }
}

let coach: CoachState | null = null;
let card: HTMLElement | undefined;

const freshCard = (index: number, doneMs = 0): CoachState => ({
  index,
  seenMs: 0,
  doneMs,
  origin: null,
  touched: false,
});

/** Whether a newcomer is still being taught; the card itself hides in breaks and menus. */
export const isCoaching = () => coach !== null && run.tutorialMode;

const isVisible = () => isCoaching() && isRunGoing();

define("isCoachSpeaking", isVisible);

on("ready", () => {
  card = document.createElement("div");
  card.id = "dvCoach";
  card.role = "status";
  ops.placeInCockpit("coach", card);
  card.hidden = true;
  // Before the game's own keys, which would take them.
  window.addEventListener("keydown", onKeyDown, { capture: true });
  window.addEventListener("keyup", ({ code }) => light(code, false), { capture: true });
  window.addEventListener("blur", () => {
    heldKeys.clear();
    draw();
  });
  window.addEventListener("viriza-key-layout", draw);
  showKeysOnButtons();
});

on("runStarted", () => {
  end();
  if (run.tutorialMode) coach = freshCard(0);
});

/** Begins anew for a pilot who has let all cards pass, and whom the fight still waits for. */
export function coachAgain(): void {
  coach ??= freshCard(0);
}

on("runFrame", (_now, frameScale) => {
  if (!coach || !card) return;
  const visible = isVisible();
  if (card.hidden === visible) {
    card.hidden = !visible;
    draw();
  }
  if (visible) pass(coach, frameScale * SIMULATION_STEP_MS);
});

function pass(state: CoachState, ms: number): void {
  if (state.doneMs > 0) {
    state.doneMs -= ms;
    if (state.doneMs <= 0) draw();
    return;
  }
  if (inputDevice() !== drawnFor) draw();
  state.origin ??= stage.player.position.clone();
  state.seenMs += ms;
  const isGoal = state.index >= STEPS.length;
  const longest = isGoal ? GOAL_MS : (window as { __dvCoachTimeoutMs?: number }).__dvCoachTimeoutMs || STEP_MS;
  const hasMoved = state.index === 0 && state.origin.distanceTo(stage.player.position) > MOVED;
  if (!hasMoved && state.seenMs <= longest) return;
  if (isGoal) end();
  else advance(state);
}

function advance(state: CoachState): void {
  coach = freshCard(state.index + 1, DONE_MS);
  playUiSound("select");
  card?.classList.add("ok");
}

/** Something that a step waits for was done while it was on screen. */
function did(step: "dash" | "ability"): void {
  if (coach && coach.doneMs <= 0 && isVisible() && STEPS[coach.index]?.id === step) advance(coach);
}

on("dashed", () => did("dash"));
on("abilityUsed", () => did("ability"));

function end(): void {
  coach = null;
  if (card) card.hidden = true;
  pointAt(undefined);
}

function skip(): void {
  if (!coach) return;
  playUiSound("close");
  services.virizaFunnel?.step("tutorial-skipped");
  end();
  // The keys go back to the ship.
  stage.canvas.focus({ preventScroll: true });
}

let drawnFor: InputDevice = "keys";

/** Shows the present card; the one that was just done stays until its light is out. */
function draw(): void {
  if (!coach || !card) return;
  if (card.hidden) {
    pointAt(undefined);
    return;
  }
  if (coach.doneMs > 0) return;
  const shown: CoachCard = STEPS[coach.index] ?? GOAL;
  drawnFor = inputDevice();
  card.className = shown.id === "goal" ? "goal" : "";
  card.dataset.step = shown.id;
  render(coachCard(shown, drawnFor, coach.touched, skip), card);
  pointAt(shown.target);
}

let target: Element | null = null;

/** Lights up what the card speaks of. */
function pointAt(selector: string | undefined): void {
  const next = selector ? document.querySelector(selector) : null;
  if (next === target) return;
  target?.classList.remove("dv-coach-target");
  next?.classList.add("dv-coach-target");
  target = next;
}

function light(code: string, isDown: boolean): void {
  if (isDown) heldKeys.add(code);
  else heldKeys.delete(code);
  if (!coach || card?.hidden) return;
  if (isDown && card?.querySelector(`[data-code="${CSS.escape(code)}"]`)) coach.touched = true;
  draw();
}

const HAS_ENTER = "input, textarea, select, button, [contenteditable]";

function onKeyDown(event: KeyboardEvent): void {
  light(event.code, true);
  const isAnswer = event.key === "Enter" && !event.repeat && isVisible() && (coach?.index ?? 0) < STEPS.length;
  if (!isAnswer || document.activeElement?.matches(HAS_ENTER)) return;
  event.preventDefault();
  skip();
}

/** Whoever flies by keys reads them on the buttons. */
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
  training: () => coach && { ...coach },
  busy: isVisible,
  skip,
  frontier: reachedSector,
  unlocked: isOpen,
  iconFor,
});
