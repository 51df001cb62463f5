/** The run's own seconds. */
import { clock } from "../core/clock";
import { define } from "../core/operations";
import { run } from "../core/run";

declare module "../core/operations" {
  interface Operations {
    /** Whole seconds of the run, menus and checkpoints left out. */
    getRunSeconds(): number;
  }
}

define("getRunSeconds", () => {
  if (run.runStartTime === 0) return 0;
  const now = run.rewardPause?.createdAt ?? (run.menuPauseActive ? run.menuPausedAt : clock.now());
  return Math.floor((now - run.runStartTime) / 1000);
});
