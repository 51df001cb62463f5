/** Stops a run that may not go on. Nothing of it counts. */
import { ops } from "../../core/operations";
import { stopEngineLoop } from "../../engine/audio/engine-sound";
import { stopBackgroundMusic } from "../../engine/audio/soundtrack";
import { haltRun } from "../../progression/run/end-run";

export function stopUnauthorizedRun(): void {
  haltRun();
  ops.clearRunObjects();
  stopEngineLoop();
  stopBackgroundMusic();
  ops.closeMenu();
}
