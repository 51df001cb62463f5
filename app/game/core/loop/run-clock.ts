/** Whether the run is paused, and a clock that stops while it is. */

import { exposeToConsole } from "../console-names";
import { emit, on } from "../moments";
import { isBetweenWaves, run } from "../state/run";
import { LEVELS } from "../tables";
import { clock } from "./clock";

/**
 * The time in ms, not counting menu pauses. Use it for times in a module's own variables. Times in `run` and its
 * records are on the game's clock instead, because a pause moves those.
 */
export const runNow = () => (run.menuPauseActive ? run.menuPausedAt : clock.now()) - run.pausedMs;

/** Whether the fight is on: not paused by a menu, a countdown or a checkpoint. */
export function isCombatActive(): boolean {
  return run.gameRunning && !run.menuPauseActive && !isBetweenWaves();
}

/**
 * Whether the player controls the ship: in the fight and in countdowns, but not while a menu or a checkpoint is open.
 */
export function isPlaying(): boolean {
  return run.gameRunning && !run.menuOpen && !run.menuPauseActive && !run.rewardPause;
}

/** Whether the last sector is cleared. Then there is no next fight to offer anything for. */
export function isLastSectorCleared(): boolean {
  return run.levelPauseUntil !== 0 && run.levelIndex + 1 >= LEVELS.length;
}

/** The time for effects of the fight. It stands still while the fight is paused. */
let effectTime = 0;

on(
  "frame",
  (now, frameScale) => {
    const isActive = isCombatActive();
    if (isActive) effectTime = now;
    emit("runFrame", effectTime, isActive ? frameScale : 0);
  },
  { order: "first" },
);

exposeToConsole({
  runFrame: (now: number, frameScale: number) => emit("runFrame", now, frameScale),
  runStep: (now: number) => emit("runStep", now),
});
