/**
 * Ends breaks and waves when their time has come, and keeps every wave moving: raiders that cannot be reached
 * withdraw, and a wave in which nothing happens gets new ones.
 */

import { announceRecovery } from "../../combat/bosses/sector-gate";
import { speak } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { define, ops } from "../../core/operations";
import type { EnemyRecord, WavePlan } from "../../core/state/records";
import { run } from "../../core/state/run";
import { WAVE_STRAGGLER_TIMEOUT_MS } from "../../core/tables/constants";
import { removeAndRetire } from "../../engine/scene/disposal";
import { startNextLevel } from "./sector";
import {
  countRemainingEnemies,
  getWaveProgressSummary,
  needsAirKills,
  noProgressTimeout,
  progressKey,
  type WaveProgress,
  waveTimeout,
} from "./wave-progress";
import { startNextWave } from "./wave-start";

declare module "../../core/operations" {
  interface Operations {
    /** Ends breaks that are over and waves whose goals are met; once per step, also during breaks. */
    maybeAdvanceLevel(now: number): void;
  }
}

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** When a stalled wave first noticed this raider. */
    __stallSeenAt?: number;
  }
}

/** A wave this young is never called stalled for want of progress. */
const YOUNG_WAVE_MS = 18_000;
const STALLED_RAIDER_MS = 20_000;
const NOTICE_MS = 2_200;

define("maybeAdvanceLevel", (now) => {
  // The ship or the carrier may have been lost earlier in this very step.
  if (!run.gameRunning || run.rewardPause) return;
  if (run.levelPauseUntil !== 0) {
    if (now >= run.levelPauseUntil) startNextLevel(now);
    return;
  }
  if (run.wavePauseUntil !== 0) {
    if (now >= run.wavePauseUntil) startNextWave(now);
    return;
  }
  const plan = ops.getWavePlan();
  const wave = getWaveProgressSummary(plan);
  noteProgress(wave, now);
  if (!wave.objectivesComplete) {
    const stall = findStall(plan, now);
    if (stall) {
      replaceLostRaiders();
      forceCompleteStalledWave(now, stall);
    }
  } else if (wave.remainingEnemies === 0 || haveStragglersLeft(now)) {
    run.waveStragglerSince = 0;
    ops.completeWave(now);
  }
});

function noteProgress(wave: WaveProgress, now: number): void {
  const key = progressKey(wave);
  if (run.waveStartedAt === 0) run.waveStartedAt = now;
  else if (key === run.waveLastProgressKey) return;
  run.waveLastProgressKey = key;
  run.waveLastProgressAt = now;
}

/** The goals are met, but enemies live on. True once the last of them has withdrawn. */
function haveStragglersLeft(now: number): boolean {
  if (run.waveStragglerSince === 0) run.waveStragglerSince = now;
  if (now - run.waveStragglerSince <= WAVE_STRAGGLER_TIMEOUT_MS) return false;
  run.waveStragglerSince = now;
  for (const enemy of [...run.enemies]) if (!enemy.isBoss) withdraw(enemy);
  if (countRemainingEnemies() > 0) return false;
  speak("Remaining raiders retreated. Wave cleared.", NOTICE_MS);
  return true;
}

/** A raider leaves, and counts and pays like one that has rammed. Where that fails, it leaves all the same. */
function withdraw(enemy: EnemyRecord): void {
  enemy.isWithdrawing = true;
  try {
    ops.destroyEnemy(enemy, false);
  } catch (error) {
    console.error("A raider could not withdraw in order:", error);
  }
  if (!run.enemies.includes(enemy)) return;
  run.enemies = run.enemies.filter((other) => other !== enemy);
  removeAndRetire(enemy);
}

/** Why the wave needs help, if it does. */
function findStall(plan: WavePlan, now: number): "timeout" | "no-progress" | null {
  const elapsed = now - run.waveStartedAt;
  const isIdle = now - run.waveLastProgressAt > noProgressTimeout(plan);
  if (elapsed > waveTimeout(plan)) return isIdle ? "no-progress" : "timeout";
  if (!isIdle || elapsed <= YOUNG_WAVE_MS) return null;
  const threats = run.obstacles.length + run.enemies.length + run.enemyProjectiles.length + run.groundHazards.length;
  const isSpawningOver = run.waveEnemySpawned >= plan.enemyTarget && !needsAirKills(plan);
  return threats <= 2 || isSpawningOver || plan.boss ? "no-progress" : null;
}

/** A raider that left the field without counting as a kill would be missing for ever: another may come. */
function replaceLostRaiders(): void {
  const raiders = run.enemies.filter((enemy) => !enemy.isBoss).length;
  run.waveEnemySpawned = Math.min(run.waveEnemySpawned, run.waveEnemyKills + raiders);
}

/** Gets a stalled wave moving again; it completes nothing. */
export function forceCompleteStalledWave(now: number, reason: "timeout" | "no-progress" = "timeout"): void {
  retireStalledRaiders(now);
  run.lastSpawnTime = 0;
  run.lastEnemySpawnTime = 0;
  run.waveStartedAt = now;
  run.waveLastProgressAt = now;
  speak(
    reason === "no-progress"
      ? "Wave recovery: reinforcements are inbound."
      : "Wave recovery: objective timers were restarted.",
    NOTICE_MS,
  );
  announceRecovery();
}

/** Raiders that have stalled a wave for too long withdraw. */
export function retireStalledRaiders(now: number): void {
  for (const enemy of [...run.enemies]) {
    if (enemy.isBoss) continue;
    enemy.__stallSeenAt ??= now;
    if (now - enemy.__stallSeenAt > STALLED_RAIDER_MS) withdraw(enemy);
  }
}

exposeToConsole({ retireStalledRaiders, forceCompleteStalledWave });
