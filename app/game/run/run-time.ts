/** The run's own seconds. */
import { clock } from "../core/clock";
import { define } from "../core/operations";
import { run } from "../core/run";

declare module "../core/operations" {
  interface Operations {
    /** Whole seconds of the run, pauses left out. */
    getRunSeconds(): number;
  }
}

define("getRunSeconds", () => (run.runStartTime === 0 ? 0 : Math.floor((clock.now() - run.runStartTime) / 1000)));
