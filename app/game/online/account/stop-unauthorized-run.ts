import { stopEngineLoop } from "../../engine/audio/engine-sound";
import { stopBackgroundMusic } from "../../engine/audio/soundtrack";
import { clearRunObjects } from "../../progression/run/clear-field";
import { haltRun } from "../../progression/run/end-run";
import { closeMenu } from "../../progression/run/menu-pause";

/** Stops the run at once, without a defeat screen, because this page may no longer fly. */
export function stopUnauthorizedRun(): void {
  haltRun();
  clearRunObjects();
  stopEngineLoop();
  stopBackgroundMusic();
  closeMenu();
}
