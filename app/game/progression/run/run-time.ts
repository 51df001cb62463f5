import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { run } from "../../core/state/run";

/** Length of the run in whole seconds, without menu pauses and checkpoints. After a run, the length of that run. */
export function getRunSeconds(): number {
  if (run.runStartTime === 0) return 0;
  const stoppedAt = run.runEndTime || run.rewardPause?.createdAt || run.menuPausedAt;
  return Math.floor(((stoppedAt || clock.now()) - run.runStartTime) / 1000);
}

exposeToConsole({ getRunSeconds });
