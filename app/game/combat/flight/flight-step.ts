/** Runs around each simulation step: skips steps in slow motion, and refills the dash between waves. */
import { wrap } from "../../core/operations";
import { isBetweenWaves, run } from "../../core/state/run";
import { refillDash } from "./dash";
import { storePositions } from "./render-interpolation";
import { isStepDue } from "./slow-motion";

wrap("runSimulationStep", "flight-step", (next) => (now) => {
  if (run.gameRunning && isBetweenWaves()) refillDash();
  if (!isStepDue(now)) return;
  storePositions();
  next(now);
});
