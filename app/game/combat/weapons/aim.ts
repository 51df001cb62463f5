/** Leads moving targets: estimates their velocity, aims at the intercept point, and steers shots toward it. */
import { Vector3 } from "three";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { define, ops } from "../../core/operations";
import type { CombatTarget, PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { COMBAT_INTERCEPT_FRAMES_CAP } from "../../core/tables/constants";
import { isCombatTargetActive } from "../threats/targets";

declare module "../../core/operations" {
  interface Operations {
    /** Steers a shot toward its target, or toward a new one if that is gone. */
    updateProjectileHoming(projectile: PlayerProjectileRecord): void;
  }
}

/** Velocity is measured over this time, because distant ships only move on every third step. */
const SAMPLE_MS = 2.5 * SIMULATION_STEP_MS;

const still = new Vector3();
const aimPoint = new Vector3();
const desired = new Vector3();

/** A target's velocity, in units per step. The result is valid until the next call; don't change it. */
function getCombatVelocityEstimate(target: CombatTarget | null, now: number): Vector3 {
  if (!target) return still.set(0, 0, 0);
  const { position } = target.mesh;
  if (!target.combatSamplePosition || !target.combatVelocityEstimate) {
    target.combatSamplePosition = position.clone();
    target.combatVelocityEstimate = new Vector3();
    target.combatSampleAt = now;
    return target.combatVelocityEstimate;
  }
  const elapsed = now - (target.combatSampleAt ?? now);
  if (elapsed < SAMPLE_MS) return target.combatVelocityEstimate;
  target.combatVelocityEstimate
    .subVectors(position, target.combatSamplePosition)
    .multiplyScalar(SIMULATION_STEP_MS / elapsed);
  target.combatSamplePosition.copy(position);
  target.combatSampleAt = now;
  return target.combatVelocityEstimate;
}

/** Where to aim so that a shot hits its target. The next call reuses the returned vector. */
export function getInterceptAimPoint(
  target: CombatTarget | null,
  start: Vector3,
  projectileSpeed: number,
  now: number,
): Vector3 | null {
  if (!target) return null;
  const { position } = target.mesh;
  const velocity = getCombatVelocityEstimate(target, now);
  const steps = start.distanceTo(position) / Math.max(0.01, projectileSpeed);
  const lead = 0.88 + Math.min(0.18, 0.015 * run.combatPressure);
  const ahead = Math.min(COMBAT_INTERCEPT_FRAMES_CAP, Math.max(1.5, steps)) * lead;
  return aimPoint.copy(position).addScaledVector(velocity, ahead);
}

define("updateProjectileHoming", (shot) => {
  const now = clock.now();
  if (!isCombatTargetActive(shot.target) || shot.hitTargets.has(shot.target as CombatTarget)) {
    shot.target = ops.findPrimaryTarget(now, shot.hitTargets)?.item ?? null;
  }
  const { position } = shot.mesh;
  const speed = shot.velocity.length();
  const goal = getInterceptAimPoint(shot.target, position, speed, now);
  if (!goal) return;
  desired.subVectors(goal, position);
  if (desired.lengthSq() <= 0.0001) return;
  shot.velocity.lerp(desired.setLength(speed), shot.homing || 0.05).setLength(speed);
});

exposeToConsole({ getCombatVelocityEstimate, getInterceptAimPoint });
