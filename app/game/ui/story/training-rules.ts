/**
 * The rules of the training run: more to shoot from the first second, and nothing that a newcomer cannot read yet. Hits
 * on the ship count half.
 */
import { Vector3 } from "three";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { isTraining } from "../../core/state/training";
import { coachAgain } from "./training-coach";

/** Meteors to shoot down, by wave. */
const METEORS = [9, 12, 14] as const;
/** Meteors that are there when the run begins. */
const OPENING = 3;
const MOST_ALIVE = 9;
/** Milliseconds of quiet that are always ahead, so that no anomaly is due when the training ends. */
const QUIET_MS = 20_000;

wrap("getWavePlan", "training-rules", (next) => () => {
  const plan = next();
  if (!isTraining()) return plan;
  const wave = Math.min(3, Math.max(1, run.waveIndex));
  const regularTarget = Math.max(plan.regularTarget, METEORS[wave - 1] ?? 0);
  const enemyTarget = wave === 1 ? 0 : plan.enemyTarget;
  return { ...plan, regularTarget, enemyTarget, totalTarget: regularTarget + enemyTarget + (plan.boss ? 1 : 0) };
});

wrap("getVirizaSpawnInterval", "training-rules", (next) => (level, modifier) => {
  const interval = next(level, modifier);
  if (!isTraining()) return interval;
  return run.waveIndex === 1 ? Math.max(330, 0.42 * interval) : Math.max(400, 0.55 * interval);
});

wrap("getMaxActiveVirizas", "training-rules", (next) => () => {
  return isTraining() ? Math.max(MOST_ALIVE, next()) : next();
});

/** Where the ship stood when the run began. */
const start = new Vector3();
/** So far it must have flown, in units. */
const FLOWN = 0.8;

on("runStarted", () => {
  if (!isTraining() || run.waveIndex !== 1) return;
  const now = clock.now();
  start.copy(stage.player.position);
  for (let i = 0; i < OPENING; i++) {
    ops.spawnObstacle(now);
    run.waveSpawned++;
  }
  run.lastSpawnTime = now;
});

/** The wave has only its last meteor left, and the ship stands where it began. */
function waitsForPilot(): boolean {
  if (!isTraining() || run.waveIndex !== 1 || stage.player.position.distanceTo(start) > FLOWN) return false;
  return run.waveVirizaAirKills >= ops.getWavePlan().regularTarget - 1;
}

/** The guns fire by themselves, but the first wave is won by a pilot. What they hit until the ship is flown neither counts nor pays. */
wrap("destroyViriza", "training-rules", (next) => (meteor, shotDown) => {
  const isIdle = waitsForPilot();
  if (isIdle) {
    meteor.excludeWaveProgress = true;
    coachAgain();
  }
  next(meteor, isIdle ? false : shotDown);
});

wrap("updateDangerEvent", "training-rules", (next) => (now) => {
  if (!isTraining()) return next(now);
  run.currentDangerEvent = null;
  run.nextDangerEventAt = now + QUIET_MS;
});

wrap("spawnGroundHazard", "training-rules", (next) => (now) => (isTraining() ? undefined : next(now)));

/** What a passive did is seen; in words it would only be in the way. */

wrap("applyPlayerDamage", "training-rules", (next) => (amount, message, source) => {
  return next(isTraining() ? 0.5 * amount : amount, message, source);
});
