/** What flight does to each simulation step: slow motion thins the steps out, and breaks fill the dash. */
import { wrap } from "../../core/operations";
import { isBreak, run } from "../../core/state/run";
import { refillDash } from "./dash";
import { notePlaces } from "./draw-between-steps";
import { isStepDue } from "./slow-motion";

wrap("runSimulationStep", "flight-step", (next) => (now) => {
  if (run.gameRunning && isBreak()) refillDash();
  if (!isStepDue(now)) return;
  notePlaces();
  next(now);
});
