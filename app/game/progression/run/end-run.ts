/** Ends a run: the field stops, the result is kept and the menu opens. */

import { setStatus } from "../../core/browser/spoken";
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
     * Ends the run; an empty message shows its summary. True when the run is over now. Whoever can save the run wraps
     * this, does not call on and answers false; whoever reacts to the end does so afterwards and only when it is true.
     */
    gameOver(message?: string): boolean;
  }
}

declare module "../../core/state/run" {
  interface RunState {
    /** Why the last run ended and what it brought, for the deck to tell. */
    outcome?: string;
  }
}

/** Stops a run where it stands, in play, in a break or at a checkpoint. */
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
  // Whatever page was open last, the next run is one press away.
  ops.openMenuPage("play");
  ops.openMenu();
  emit("runEnded", message);
  return true;
});
