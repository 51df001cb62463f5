/** How far the present wave is, and how long it may take. */
import { isBossBeaten } from "../../combat/bosses/sector-gate";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import type { WavePlan } from "../../core/state/records";
import { run } from "../../core/state/run";
import { clamp } from "../../core/values/rounding";

/** How far the present wave is. */
export interface WaveProgress {
  virizaTarget: number;
  enemyTarget: number;
  bossRequired: boolean;
  /** Enemy ships alive. */
  remainingEnemies: number;
  virizaKills: number;
  regularEnemyKills: number;
  bossKillsNeeded: number;
  bossKilled: boolean;
  totalRequired: number;
  totalDone: number;
  meteorsComplete: boolean;
  enemiesComplete: boolean;
  /** Also true without a boss. */
  bossComplete: boolean;
  objectivesComplete: boolean;
  /** Every goal met and no enemy left. */
  complete: boolean;
}

/** Whether the wave still asks for meteors shot down in the air. */
export function needsAirKills(plan: WavePlan): boolean {
  return run.waveVirizaAirKills < plan.regularTarget;
}

/** Enemies with a broken health count as alive: nobody may have to guess why a wave stays open. */
export function countRemainingEnemies(): number {
  let count = 0;
  for (const enemy of run.enemies) if (!(enemy.health <= 0)) count++;
  return count;
}

/** How far the present wave is. */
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

/** The HUD's line on the wave. */
export function getWaveProgressDisplayText(plan: WavePlan = ops.getWavePlan()): string {
  const wave = getWaveProgressSummary(plan);
  const parts = [`Virizas ${wave.virizaKills}/${wave.virizaTarget}`];
  if (wave.enemyTarget > 0) parts.push(`Raiders ${wave.regularEnemyKills}/${wave.enemyTarget}`);
  if (wave.bossRequired) parts.push(`Boss ${wave.bossKilled ? 1 : 0}/1`);
  if (wave.remainingEnemies > 0) parts.push(`Enemies remaining ${wave.remainingEnemies}`);
  parts.push(`Total ${wave.totalDone}/${wave.totalRequired}`);
  return parts.join(" | ");
}

/** Tenths of the boss's health that are gone. */
function bossTenths(): number {
  const boss = run.enemies.find(({ isBoss }) => isBoss);
  return boss ? Math.floor(10 * (1 - boss.health / boss.maxHealth)) : 0;
}

/** Changes whenever the pilot gets further in the wave. */
export function progressKey(wave: WaveProgress): string {
  return `${wave.virizaKills}:${wave.regularEnemyKills}:${wave.bossKilled ? 1 : 0}:${bossTenths()}`;
}

/** The key of a wave in which nothing has happened. */
export const NO_PROGRESS_KEY = "0:0:0:0";

/** After this long, in ms, a wave counts as stalled. */
export function waveTimeout(plan: WavePlan): number {
  return clamp(16_000 + 620 * plan.regularTarget + 2_600 * plan.enemyTarget + (plan.boss ? 12_000 : 0), 24_000, 62_000);
}

/** So long, in ms, may pass without progress. */
export function noProgressTimeout(plan: WavePlan): number {
  return plan.boss ? 14_500 : 10_500;
}

exposeToConsole({ getWaveProgressSummary, getWaveProgressDisplayText });
