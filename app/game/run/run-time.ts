/** The run's own seconds, and what looks at them. */
import { clock } from "../core/clock";
import { define, ops } from "../core/operations";
import { run } from "../core/run";

declare module "../core/operations" {
  interface Operations {
    /** Whole seconds of the run, pauses left out. */
    getRunSeconds(): number;
    /** Refreshes the quest tracker once per run second. */
    checkQuests(now: number): void;
  }
}

define("getRunSeconds", () => (run.runStartTime === 0 ? 0 : Math.floor((clock.now() - run.runStartTime) / 1000)));

define("checkQuests", () => {
  const second = ops.getRunSeconds();
  if (second === run.lastQuestSecond) return;
  run.lastQuestSecond = second;
  ops.updateQuestTracker();
});
