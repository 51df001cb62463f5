/** Ends a wave or a sector: pays its rewards, repairs the carrier and starts the break. */

import { earnSalvage } from "../../combat/carrier/war-systems";
import { setStatus } from "../../core/browser/speak";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { payOnce } from "../../core/state/earnings";
import { progress } from "../../core/state/progress";
import { isBetweenWaves, run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";
import { LEVELS, type SectorRow } from "../../core/tables";
import { CARRIER_REPAIR_PER_WAVE, WAVES_PER_LEVEL } from "../../core/tables/constants";
import { playLevelCompleteSound, playLevelUpSound } from "../../engine/audio/interface-sounds";
import { emitParticles } from "../../engine/effects/emitters";
import { clearSectorFailures } from "../balance/catch-up";
import { awardCompletedQuests } from "../pilot/quests";
import { checkpointLocalScore } from "../record/score-records";
import { awardMissionObjectiveIfComplete } from "./directive";
import { awardSectorClearBonus, awardWaveClearBonus } from "./score";
import { isBonusWave, startBreak } from "./wave-break";

declare module "../../core/operations" {
  interface Operations {
    /** Ends a wave whose objectives are met and whose enemies are gone. The boss wave ends the sector too. */
    completeWave(now: number): void;
    /** Ends the sector: pays its bonus and its directive, saves the score and opens the checkpoint. */
    completeLevel(now: number): void;
  }
}

const TRAINING_REWARD = 75;

define("completeWave", (now) => {
  const wasBreak = isBetweenWaves();
  endWave(now);
  // In a daily run, the last wave ends the run instead of starting a break.
  if (!wasBreak && isBetweenWaves()) emit("waveCleared");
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

  const message = `Wave ${run.waveIndex} cleared!`;
  run.waveCompleteMessage = `${message} Level coins: ${run.levelCoins}.`;
  run.wavePauseUntil = Number.POSITIVE_INFINITY;
  celebrate(run.waveCompleteMessage, 36, 0.6);
  playLevelUpSound(run.waveIndex);
  // The checkpoint adds the coins to the message itself.
  if (isBonusWave(run.waveIndex)) ops.showRewardPause("wave", message);
  else startBreak("wave");
}

define("completeLevel", () => {
  earnSalvage();
  clearSectorFailures();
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

/**
 * Ends the training after its first sector, and pays its reward once. Returns false in any other run. Pilots who clear
 * their first sector in a squad, where there is no training, don't need one afterwards.
 */
function finishTraining(): boolean {
  const wasTraining = isTraining();
  progress.tutorialComplete = true;
  if (!wasTraining) return false;
  payOnce("training", TRAINING_REWARD, "Training");
  run.tutorialMode = false;
  ops.saveProgress();
  return true;
}

/** Shows the message, clears the field and emits sparks from the middle of the deck. */
function celebrate(message: string, sparks: number, height: number): void {
  setStatus(message);
  ops.clearDangerObjects();
  emitParticles({ x: 0, y: height, z: 0 }, sparks, (LEVELS[run.levelIndex] as SectorRow).ring);
}
