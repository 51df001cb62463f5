/**
 * Whether the run goes on, and what hangs on it. The clock for all that only looks stands in a menu pause, in a break, at
 * a checkpoint and after the run's end: nothing that hangs on it grows or burns on behind a menu.
 */

import { exposeToConsole } from "../console-names";
import { emit, on } from "../moments";
import { isBreak, run } from "../state/run";
import { LEVELS } from "../tables";
import { clock } from "./clock";

/**
 * The game's clock without the menu pauses, in ms: for times of the fight that lie outside the run's records. Those in there
 * are on the game's clock, and a pause moves them.
 */
export const runNow = () => (run.menuPauseActive ? run.menuPausedAt : clock.now()) - run.pausedMs;

/** Whether the run's clock goes: the fight is on. Any pause stops it, a countdown too. */
export function isRunGoing(): boolean {
  return run.gameRunning && !run.menuPauseActive && !isBreak();
}

/** Whether the ship is in the pilot's hands, in the fight or in a countdown: neither a menu nor a checkpoint is open. */
export function isPlaying(): boolean {
  return run.gameRunning && !run.menuOpen && !run.menuPauseActive && !run.rewardPause;
}

/** Whether the last sector is cleared. What is offered for the next fight has no use any more. */
export function isLastFightOver(): boolean {
  return run.levelPauseUntil !== 0 && run.levelIndex + 1 >= LEVELS.length;
}

let time = 0;

on(
  "frame",
  (now, frameScale) => {
    const isGoing = isRunGoing();
    if (isGoing) time = now;
    emit("runFrame", time, isGoing ? frameScale : 0);
  },
  { order: "first" },
);

exposeToConsole({
  runFrame: (now: number, frameScale: number) => emit("runFrame", now, frameScale),
  runStep: (now: number) => emit("runStep", now),
});
