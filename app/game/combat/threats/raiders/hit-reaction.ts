/** An enemy ship that is hit is knocked back, away from the player's ship, and swells for a moment. */
import { Vector3 } from "three";
import { exposeToConsole } from "../../../core/console-names";
import type { EnemyRecord } from "../../../core/state/records";
import { stage } from "../../../core/state/stage";
import { randomBetween } from "../../../core/values/random";
import { emitEnergyRing } from "../../../engine/effects/emitters";
import type { CombatDamage } from "../hit-damage";

export function applyEnemyHitReaction(
  enemy: EnemyRecord,
  { damage, critical, color }: CombatDamage,
  now: number,
): void {
  const { mesh, isBoss, reactionVelocity } = enemy;
  const isHeavy = critical || damage / Math.max(1, enemy.maxHealth || damage) > (isBoss ? 0.12 : 0.22);
  enemy.hitReactUntil = now + (isHeavy ? (isBoss ? 260 : 420) : 160);
  enemy.hitReactColor = color || enemy.color || 0xffd166;

  reactionVelocity.subVectors(mesh.position, stage.player.position).setY(0);
  if (reactionVelocity.lengthSq() < 0.001) {
    reactionVelocity.set(randomBetween(-0.5, 0.5), 0, randomBetween(-0.5, 0.5));
  }
  reactionVelocity.setLength((isHeavy ? 0.17 : 0.07) * (isBoss ? 0.45 : 1));

  mesh.scale.copy(restingScale(enemy)).multiplyScalar(isHeavy ? 1.035 : 1.015);
  if (!isHeavy) return;
  enemy.nextManeuverAt = Math.min(enemy.nextManeuverAt, now + 220);
  emitEnergyRing(mesh.position, enemy.hitReactColor, isBoss ? 0.34 : 0.2, 0.026);
}

/** The ship's normal scale, stored at its first hit. */
function restingScale(enemy: EnemyRecord): Vector3 {
  enemy.userData ??= {};
  enemy.userData.virizaBossBaseScale ??= new Vector3().setScalar(enemy.mesh.scale.x || 1);
  return enemy.userData.virizaBossBaseScale;
}

/** Shrinks a ship back to its normal scale after a hit. */
export function shrinkAfterHit({ mesh, userData, hitReactUntil }: EnemyRecord, now: number): void {
  const rest = userData?.virizaBossBaseScale;
  if (rest && now >= hitReactUntil && mesh.scale.x > rest.x + 0.001) mesh.scale.lerp(rest, 0.18);
}

exposeToConsole({ applyEnemyHitReaction });
