/** The run's own seconds. */

import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { run } from "../../core/state/run";

/** Whole seconds of the run, menus and checkpoints left out; of the last one when none goes. */
export function getRunSeconds(): number {
  if (run.runStartTime === 0) return 0;
  const stoodAt = run.runEndTime || run.rewardPause?.createdAt || run.menuPausedAt;
  return Math.floor(((stoodAt || clock.now()) - run.runStartTime) / 1000);
}

exposeToConsole({ getRunSeconds });
