/** Saves a run's results in the pilot's record: best score, best combo and experience. */

import { setHudText } from "../../core/browser/page-elements";
import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress, SCORE_SEASON } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { migrateScoreSeason } from "./score-season";

/** Saves, with the run's score if it is the pilot's best. Also called during a run, after each wave. */
export function checkpointLocalScore(): void {
  emit("savingScore");
  if (!Number.isFinite(run.score)) return;
  if (!(progress.scoreSeason >= SCORE_SEASON)) migrateScoreSeason(progress);
  if (run.score > (progress.bestScore || 0)) {
    progress.bestScore = run.score;
    // The campaign continues from the best sector, which the sector of a daily challenge must not change.
    if (run.mode !== "daily") {
      progress.bestSector = run.levelIndex + 1;
      progress.bestWave = run.waveIndex;
    }
  }
  progress.bestCombo = Math.max(progress.bestCombo || 0, run.bestCombo);
  progress.lastSeen = Date.now();
  ops.saveProgress(true);
}

export function payRunExperience(): void {
  const earned = 0.35 * run.xpScore + 55 * run.levelClears + 45 * run.bossesDestroyed + 2 * run.bestCombo;
  progress.pilotXp = Math.max(0, progress.pilotXp || 0) + Math.ceil(earned * (run.activeRoute?.xpBonus || 1));
}

/** Called at the end of every run, also if the pilot gives it up: pays experience, saves the score and uploads it. */
export function recordLocalScore(): void {
  payRunExperience();
  checkpointLocalScore();
  ops.renderScoreboard();
  submitOnlineScore();
}

/** Uploads the score and refreshes the scoreboard. It never rejects. */
async function submitOnlineScore(): Promise<void> {
  try {
    await services.virizaOnlineProfile?.sync();
    await ops.refreshScoreboard();
  } catch (error) {
    setHudText(document.getElementById("scoreboardStatus"), `Score sync failed. ${(error as Error).message}`);
  }
}

exposeToConsole({ recordLocalScore, submitOnlineScore, checkpointLocalScore });
