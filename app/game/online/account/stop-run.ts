/*
 * Breaks off a run: halts it first, then clears its objects, silences engine and music, and closes
 * the menu.
 */
import { stopEngineLoop } from "../../engine/audio/engine-sound";
import { stopBackgroundMusic } from "../../engine/audio/soundtrack";
import { clearRunObjects } from "../../progression/run/clear-field";
import { haltRun } from "../../progression/run/end-run";
import { closeMenu } from "../../progression/run/menu-pause";

export function stopUnauthorizedRun(): void {
  haltRun();
  clearRunObjects();
  stopEngineLoop();
  stopBackgroundMusic();
  closeMenu();
}
