/** How much of the current wave is done, and how long it may take. */
import { isBossBeaten } from "../../combat/bosses/sector-gate";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import type { WavePlan } from "../../core/state/records";
import { run } from "../../core/state/run";
import { clamp } from "../../core/values/math";

export interface WaveProgress {
  virizaTarget: number;
  enemyTarget: number;
  bossRequired: boolean;
  /** Enemy ships still alive. */
  remainingEnemies: number;
  virizaKills: number;
  regularEnemyKills: number;
  bossKillsNeeded: number;
  bossKilled: boolean;
  totalRequired: number;
  totalDone: number;
  meteorsComplete: boolean;
  enemiesComplete: boolean;
  /** Also true if the wave has no boss. */
  bossComplete: boolean;
  objectivesComplete: boolean;
  /** All objectives are met and no enemy is left. */
  complete: boolean;
}

/** Whether the wave still needs meteors shot down in the air. */
export function needsAirKills(plan: WavePlan): boolean {
  return run.waveVirizaAirKills < plan.regularTarget;
}

/** An enemy whose health is NaN counts as alive: it is still on the field and keeps the wave open. */
export function countRemainingEnemies(): number {
  let count = 0;
  for (const enemy of run.enemies) if (!(enemy.health <= 0)) count++;
  return count;
}

export function getWaveProgressSummary(plan: WavePlan = ops.getWavePlan()): WaveProgress {
  const virizaTarget = Math.max(0, plan.regularTarget);
  const enemyTarget = Math.max(0, plan.enemyTarget);
  const remainingEnemies = countRemainingEnemies();
  const virizaKills = clamp(run.waveVirizaAirKills, 0, virizaTarget);
  const regularEnemyKills = clamp(run.waveEnemyKills, 0, enemyTarget);
  const bossKillsNeeded = plan.boss ? 1 : 0;
  const bossKilled = plan.boss && isBossBeaten();
  const meteorsComplete = virizaKills >= virizaTarget;
  const enemiesComplete = regularEnemyKills >= enemyTarget;
  const bossComplete = !plan.boss || bossKilled;
  const objectivesComplete = meteorsComplete && enemiesComplete && bossComplete;
  return {
    virizaTarget,
    enemyTarget,
    bossRequired: plan.boss,
    remainingEnemies,
    virizaKills,
    regularEnemyKills,
    bossKillsNeeded,
    bossKilled,
    totalRequired: virizaTarget + enemyTarget + bossKillsNeeded,
    totalDone: virizaKills + regularEnemyKills + (bossKilled ? 1 : 0),
    meteorsComplete,
    enemiesComplete,
    bossComplete,
    objectivesComplete,
    complete: objectivesComplete && remainingEnemies === 0,
  };
}

/** The wave's progress as one line of text. */
export function getWaveProgressDisplayText(plan: WavePlan = ops.getWavePlan()): string {
  const wave = getWaveProgressSummary(plan);
  const parts = [`Virizas ${wave.virizaKills}/${wave.virizaTarget}`];
  if (wave.enemyTarget > 0) parts.push(`Raiders ${wave.regularEnemyKills}/${wave.enemyTarget}`);
  if (wave.bossRequired) parts.push(`Boss ${wave.bossKilled ? 1 : 0}/1`);
  if (wave.remainingEnemies > 0) parts.push(`Enemies remaining ${wave.remainingEnemies}`);
  parts.push(`Total ${wave.totalDone}/${wave.totalRequired}`);
  return parts.join(" | ");
}

/** How many tenths of its health the boss has lost. */
function bossDamageTenths(): number {
  const boss = run.enemies.find(({ isBoss }) => isBoss);
  return boss ? Math.floor(10 * (1 - boss.health / boss.maxHealth)) : 0;
}

/** A key that changes whenever the pilot makes progress in the wave. */
export function progressKey(wave: WaveProgress): string {
  return `${wave.virizaKills}:${wave.regularEnemyKills}:${wave.bossKilled ? 1 : 0}:${bossDamageTenths()}`;
}

/** The key of a wave without any progress. */
export const NO_PROGRESS_KEY = "0:0:0:0";

/** A wave that takes longer than this, in ms, counts as stalled. */
export function waveTimeout(plan: WavePlan): number {
  return clamp(16_000 + 620 * plan.regularTarget + 2_600 * plan.enemyTarget + (plan.boss ? 12_000 : 0), 24_000, 62_000);
}

/** A wave without progress for this long, in ms, counts as idle. */
export function noProgressTimeout(plan: WavePlan): number {
  return plan.boss ? 14_500 : 10_500;
}

exposeToConsole({ getWaveProgressSummary, getWaveProgressDisplayText });
