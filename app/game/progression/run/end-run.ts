/** Ends a run: stops the fight, saves the result and opens the menu. */

import { setStatus } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { formatScore } from "../../core/tables";
import { stopBackgroundMusic } from "../../engine/audio/soundtrack";
import { awardCompletedQuests } from "../pilot/quests";
import { recordLocalScore } from "../record/score-records";
import { leaveCheckpoint } from "./checkpoint";
import { hideWaveBanner } from "./wave-banner";

declare module "../../core/operations" {
  interface Operations {
    /**
     * Ends the run and shows the message, or a summary if it is empty. Returns true if the run is over now. A layer
     * that rescues the run returns false without calling `next`. To react to the end, listen to `runEnded` instead.
     */
    gameOver(message?: string): boolean;
  }
}

declare module "../../core/state/run" {
  interface RunState {
    /** Why the last run ended, with its score and coins. The menu shows it. */
    outcome?: string;
  }
}

/** Stops the run at once, in a fight, in a break or at a checkpoint. Saves and pays nothing. */
export function haltRun(): void {
  run.gameRunning = false;
  leaveCheckpoint();
  run.runEndTime ||= run.menuPausedAt || clock.now();
  run.menuPauseActive = false;
  run.menuPausedAt = 0;
  run.wavePauseUntil = 0;
  run.levelPauseUntil = 0;
}

define("gameOver", (message = "") => {
  if (!run.gameRunning) return false;
  emit("runEnding");
  haltRun();
  hideWaveBanner();
  stopBackgroundMusic();
  ops.playGameOverCrash();
  recordLocalScore();
  awardCompletedQuests();
  setStatus(message || `Run complete. You restored ${run.score} energy and found ${run.runCoins} coins.`);
  run.outcome = `${message} Score ${formatScore(run.score)}, ${formatScore(run.runCoins)} coins found.`.trim();
  // Always on the Play page, so that the next run is one press away.
  ops.openMenuPage("play");
  ops.openMenu();
  emit("runEnded", message);
  return true;
});
