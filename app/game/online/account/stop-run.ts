/** Stops a run that may not go on. Nothing of it counts. */
import { ops } from "../../core/operations";
import { haltRun } from "../../run/end-run";

const PANELS = ["virizaHangarViewer", "welcomeTutorialModal"];

export function stopUnauthorizedRun(): void {
  haltRun();
  ops.clearRunObjects();
  ops.stopEngineLoop();
  ops.stopBackgroundMusic();
  ops.closeMenu();
  for (const id of PANELS) document.getElementById(id)?.classList.add("hidden");
}
