import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { stopEngineLoop } from "../../engine/audio/engine-sound";
import { stopBackgroundMusic } from "../../engine/audio/soundtrack";
import { clearRunObjects } from "../../progression/run/clear-field";
import { haltRun } from "../../progression/run/end-run";
import { closeMenu } from "../../progression/run/menu-pause";

/** Stops the run at once, without a defeat screen, because the pilot is signed out. */
export function stopUnauthorizedRun(): void {
  haltRun();
  clearRunObjects();
  stopEngineLoop();
  stopBackgroundMusic();
  closeMenu();
}

/** Ends the run with its result, because this page no longer has the play lease. The pilot stays signed in. */
export function endRunWithoutLease(reason = "Online play authorization was lost."): void {
  ops.releaseGameSession(); // first, because the result can't be uploaded with a lost lease
  if (!run.gameRunning) return;
  run.playerHealth = Math.max(1, run.playerHealth); // a lost ship could still be rescued
  if (ops.gameOver(reason)) ops.openMenuPage("play"); // it shows the reason
}
