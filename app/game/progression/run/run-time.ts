/** The run's own seconds. */
import { clock } from "../../core/loop/clock";
import { define } from "../../core/operations";
import { run } from "../../core/state/run";

declare module "../../core/operations" {
  interface Operations {
    /** Whole seconds of the run, menus and checkpoints left out; of the last one when none goes. */
    getRunSeconds(): number;
  }
}

define("getRunSeconds", () => {
  if (run.runStartTime === 0) return 0;
  const stoodAt = run.runEndTime || run.rewardPause?.createdAt || run.menuPausedAt;
  return Math.floor(((stoodAt || clock.now()) - run.runStartTime) / 1000);
});
