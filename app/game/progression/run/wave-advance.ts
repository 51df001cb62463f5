/**
 * Ends breaks whose countdown is over and waves whose objectives are met. It also gets stalled waves going again:
 * raiders that the pilot can't reach withdraw, and new ones spawn.
 */

import { speakRecovery } from "../../combat/bosses/sector-gate";
import { speak } from "../../core/browser/speak";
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
    /** Ends a break or wave that is over. Called in every simulation step, during breaks too. */
    maybeAdvanceLevel(now: number): void;
  }
}

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** When the raider was first seen in a stalled wave. */
    __stallSeenAt?: number;
  }
}

/** Before this time, a wave never counts as stalled for lack of progress. */
const YOUNG_WAVE_MS = 18_000;
/** A raider withdraws if the wave has stalled for this long with it on the field. */
const STALLED_RAIDER_MS = 20_000;
const NOTICE_MS = 2_200;

define("maybeAdvanceLevel", (now) => {
  // The run may have ended earlier in this step, with the ship or the carrier lost.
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
  recordProgress(wave, now);
  if (!wave.objectivesComplete) {
    const stall = findStall(plan, now);
    if (stall) {
      allowReplacementRaiders();
      forceCompleteStalledWave(now, stall);
    }
  } else if (wave.remainingEnemies === 0 || withdrawStragglers(now)) {
    run.waveStragglerSince = 0;
    ops.completeWave(now);
  }
});

function recordProgress(wave: WaveProgress, now: number): void {
  const key = progressKey(wave);
  if (run.waveStartedAt === 0) run.waveStartedAt = now;
  else if (key === run.waveLastProgressKey) return;
  run.waveLastProgressKey = key;
  run.waveLastProgressAt = now;
}

/** Withdraws the raiders that are still alive some time after all objectives were met. True once no enemy is left. */
function withdrawStragglers(now: number): boolean {
  if (run.waveStragglerSince === 0) run.waveStragglerSince = now;
  if (now - run.waveStragglerSince <= WAVE_STRAGGLER_TIMEOUT_MS) return false;
  run.waveStragglerSince = now;
  for (const enemy of [...run.enemies]) if (!enemy.isBoss) withdraw(enemy);
  if (countRemainingEnemies() > 0) return false;
  speak("Remaining raiders retreated. Wave cleared.", NOTICE_MS);
  return true;
}

/** Removes a raider as if it had rammed the ship: it counts for the wave and pays. If that throws, just removes it. */
function withdraw(enemy: EnemyRecord): void {
  enemy.isWithdrawing = true;
  try {
    ops.destroyEnemy(enemy, false);
  } catch (error) {
    console.error("Destroying a withdrawing raider failed:", error);
  }
  if (!run.enemies.includes(enemy)) return;
  run.enemies = run.enemies.filter((other) => other !== enemy);
  removeAndRetire(enemy);
}

/** Why the wave has stalled; null if it hasn't. */
function findStall(plan: WavePlan, now: number): "timeout" | "no-progress" | null {
  const elapsed = now - run.waveStartedAt;
  const isIdle = now - run.waveLastProgressAt > noProgressTimeout(plan);
  if (elapsed > waveTimeout(plan)) return isIdle ? "no-progress" : "timeout";
  if (!isIdle || elapsed <= YOUNG_WAVE_MS) return null;
  const threats = run.obstacles.length + run.enemies.length + run.enemyProjectiles.length + run.groundHazards.length;
  const isSpawningOver = run.waveEnemySpawned >= plan.enemyTarget && !needsAirKills(plan);
  return threats <= 2 || isSpawningOver || plan.boss ? "no-progress" : null;
}

/** A raider that disappeared without counting as a kill would leave the wave one short: lets another one spawn. */
function allowReplacementRaiders(): void {
  const raiders = run.enemies.filter((enemy) => !enemy.isBoss).length;
  run.waveEnemySpawned = Math.min(run.waveEnemySpawned, run.waveEnemyKills + raiders);
}

/** Gets a stalled wave going again: new enemies spawn at once. In spite of its name, it doesn't complete the wave. */
function forceCompleteStalledWave(now: number, reason: "timeout" | "no-progress" = "timeout"): void {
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
  speakRecovery();
}

/** Withdraws the raiders that have been in a stalled wave for too long. */
function retireStalledRaiders(now: number): void {
  for (const enemy of [...run.enemies]) {
    if (enemy.isBoss) continue;
    enemy.__stallSeenAt ??= now;
    if (now - enemy.__stallSeenAt > STALLED_RAIDER_MS) withdraw(enemy);
  }
}

exposeToConsole({ retireStalledRaiders, forceCompleteStalledWave });
