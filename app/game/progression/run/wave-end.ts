/** Closes a wave or a sector: what it pays, what it mends, and the pause that follows. */

import { earnSalvage } from "../../combat/carrier/war-systems";
import { setStatus } from "../../core/browser/spoken";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { payOnce } from "../../core/state/earnings";
import { progress } from "../../core/state/progress";
import { isBreak, run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";
import { LEVELS, type SectorRow } from "../../core/tables";
import { CARRIER_REPAIR_PER_WAVE, WAVES_PER_LEVEL } from "../../core/tables/constants";
import { playLevelCompleteSound, playLevelUpSound } from "../../engine/audio/interface-sounds";
import { emitParticles } from "../../engine/effects/emitters";
import { forgetDefeats } from "../balance/catch-up";
import { awardCompletedQuests } from "../pilot/quests";
import { checkpointLocalScore } from "../record/score-records";
import { awardMissionObjectiveIfComplete } from "./directive";
import { awardSectorClearBonus, awardWaveClearBonus } from "./score";
import { isBonusWave, startBreak } from "./wave-break";

declare module "../../core/operations" {
  interface Operations {
    /** Closes a wave whose goals are met and whose enemies are gone; after the boss wave the whole sector. */
    completeWave(now: number): void;
    /** Closes the sector: bonus, score checkpoint, directive, checkpoint screen. */
    completeLevel(now: number): void;
  }
}

const TRAINING_REWARD = 75;

define("completeWave", (now) => {
  const wasBreak = isBreak();
  endWave(now);
  // It may have ended the run instead.
  if (!wasBreak && isBreak()) emit("waveCleared");
});

function endWave(now: number): void {
  awardWaveClearBonus();
  checkpointLocalScore();
  ops.repairCarrierIntegrity(ops.getRunModuleBonuses().carrierWaveRepair ?? 0, false);
  if (run.waveIndex >= WAVES_PER_LEVEL) {
    ops.completeLevel(now);
    return;
  }
  ops.repairCarrierIntegrity(CARRIER_REPAIR_PER_WAVE + Math.floor(run.levelIndex * 0.6), false);

  const news = `Wave ${run.waveIndex} cleared!`;
  run.waveCompleteMessage = `${news} Level coins: ${run.levelCoins}.`;
  run.wavePauseUntil = Number.POSITIVE_INFINITY;
  celebrate(run.waveCompleteMessage, 36, 0.6);
  playLevelUpSound(run.waveIndex);
  // A checkpoint counts the coins itself.
  if (isBonusWave(run.waveIndex)) ops.showRewardPause("wave", news);
  else startBreak("wave");
}

define("completeLevel", () => {
  earnSalvage();
  forgetDefeats();
  awardSectorClearBonus();
  checkpointLocalScore();
  run.levelClears++;
  const isDirectiveDone = awardMissionObjectiveIfComplete();
  const directive = run.missionObjective
    ? ` Mission directive ${isDirectiveDone ? "bonus secured" : "incomplete"}.`
    : "";
  const { name } = LEVELS[run.levelIndex] as SectorRow;
  const wasTraining = finishTraining();
  run.levelCompleteMessage = wasTraining
    ? `${name} training complete! Bonus awarded: ${TRAINING_REWARD} coins.`
    : `${name} completed! Coins collected this level: ${run.levelCoins}.${directive}`;
  run.levelPauseUntil = Number.POSITIVE_INFINITY;
  celebrate(run.levelCompleteMessage, 70, 0.7);
  playLevelCompleteSound();
  awardCompletedQuests();
  ops.renderMenus();
  ops.showRewardPause("level", wasTraining ? run.levelCompleteMessage : `${name} completed!${directive}`);
  emit("sectorCleared");
});

/** The first sector of a new pilot is the training; it is paid and recorded once. */
function finishTraining(): boolean {
  if (!isTraining()) return false;
  progress.tutorialComplete = true;
  payOnce("training", TRAINING_REWARD, "Training");
  run.tutorialMode = false;
  ops.saveProgress();
  return true;
}

/** Says it, clears the field and lets sparks rise from the middle of the deck. */
function celebrate(message: string, sparks: number, height: number): void {
  setStatus(message);
  ops.clearDangerObjects();
  emitParticles({ x: 0, y: height, z: 0 }, sparks, (LEVELS[run.levelIndex] as SectorRow).ring);
}
