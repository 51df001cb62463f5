/**
 * The rules of the training run: more meteors from the start, no mines and no anomalies, and half the damage to the ship.
 */
import { Vector3 } from "three";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { isTraining } from "../../core/state/training";
import { restartTutorial } from "./tutorial";

/** Meteors to destroy in each wave. */
const TARGETS = [9, 12, 14] as const;
/** Meteors that spawn at once at the start of the run. */
const START_METEORS = 3;
const MAX_METEORS = 9;
/** The next anomaly always stays at least this far away, so that none starts right after the tutorial. */
const ANOMALY_DELAY_MS = 20_000;

wrap("getWavePlan", "training-rules", (next) => () => {
  const plan = next();
  if (!isTraining()) return plan;
  const wave = Math.min(3, Math.max(1, run.waveIndex));
  const regularTarget = Math.max(plan.regularTarget, TARGETS[wave - 1] ?? 0);
  const enemyTarget = wave === 1 ? 0 : plan.enemyTarget;
  return { ...plan, regularTarget, enemyTarget, totalTarget: regularTarget + enemyTarget + (plan.boss ? 1 : 0) };
});

wrap("getVirizaSpawnInterval", "training-rules", (next) => (level, modifier) => {
  const interval = next(level, modifier);
  if (!isTraining()) return interval;
  return run.waveIndex === 1 ? Math.max(330, 0.42 * interval) : Math.max(400, 0.55 * interval);
});

wrap("getMaxActiveVirizas", "training-rules", (next) => () => {
  return isTraining() ? Math.max(MAX_METEORS, next()) : next();
});

/** The ship's position at the start of the run. */
const start = new Vector3();
/** The player counts as active once the ship has been this far from there. */
const MIN_DISTANCE = 0.8;
let hasMoved = false;

on("runStarted", () => {
  if (!isTraining() || run.waveIndex !== 1) return;
  const now = clock.now();
  start.copy(stage.player.position);
  hasMoved = false;
  for (let i = 0; i < START_METEORS; i++) {
    ops.spawnObstacle(now);
    run.waveSpawned++;
  }
  run.lastSpawnTime = now;
});

on("runStep", () => {
  if (!hasMoved && isTraining()) hasMoved = stage.player.position.distanceTo(start) > MIN_DISTANCE;
});

/** True if the first wave needs only one more meteor, but the player hasn't moved the ship yet. */
function isWaitingForPlayer(): boolean {
  if (!isTraining() || run.waveIndex !== 1 || hasMoved) return false;
  return run.waveVirizaAirKills >= ops.getWavePlan().regularTarget - 1;
}

/**
 * The guns fire automatically, but they can't win the first wave alone. Until the player moves, further meteors neither
 * count nor pay coins, and the tutorial starts again.
 */
wrap("destroyViriza", "training-rules", (next) => (meteor, shotDown) => {
  const isWaiting = isWaitingForPlayer();
  if (isWaiting) {
    meteor.excludeWaveProgress = true;
    restartTutorial();
  }
  next(meteor, isWaiting ? false : shotDown);
});

wrap("updateDangerEvent", "training-rules", (next) => (now) => {
  if (!isTraining()) return next(now);
  run.currentDangerEvent = null;
  run.nextDangerEventAt = now + ANOMALY_DELAY_MS;
});

wrap("spawnGroundHazard", "training-rules", (next) => (now) => (isTraining() ? undefined : next(now)));

wrap("applyPlayerDamage", "training-rules", (next) => (amount, message, source) => {
  return next(isTraining() ? 0.5 * amount : amount, message, source);
});
