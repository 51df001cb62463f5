/** Stops a run that may not go on. Nothing of it counts. */
import { ops } from "../../core/operations";
import { run } from "../../core/run";
import { leaveCheckpoint } from "../../run/checkpoint";

const PANELS = [
  "virizaHangarViewer",
  "campaignMapPanel",
  "virizaMegaPanel",
  "virizaMegaRoutePanel",
  "virizaMegaSettingsPanel",
  "virizaOnlinePanel",
  "welcomeTutorialModal",
];

export function stopUnauthorizedRun(): void {
  run.gameRunning = false;
  run.menuPauseActive = false;
  run.menuPausedAt = 0;
  run.wavePauseUntil = 0;
  run.levelPauseUntil = 0;
  leaveCheckpoint();
  ops.clearRunObjects();
  ops.stopEngineLoop();
  ops.stopBackgroundMusic();
  ops.closeMenu();
  for (const id of PANELS) document.getElementById(id)?.classList.add("hidden");
}
