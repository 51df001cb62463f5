/** Stops a run that may not go on. Nothing of it counts. */
import { ops } from "../../core/operations";
import { haltRun } from "../../progression/run/end-run";

export function stopUnauthorizedRun(): void {
  haltRun();
  ops.clearRunObjects();
  ops.stopEngineLoop();
  ops.stopBackgroundMusic();
  ops.closeMenu();
}
