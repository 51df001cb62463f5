/** Moves a carrier hunter. It ignores the player, creeps to the middle of the deck and explodes there. */
import { ops } from "../../../core/operations";
import type { EnemyRecord } from "../../../core/state/records";
import { emitParticles, emitShockwave } from "../../../engine/effects/emitters";

/**
 * Each step it moves SHARE of the way to a point that lies LEAD closer to the middle. That is slow enough for the
 * player to stop it.
 */
const LEAD = 0.028;
const SHARE = 0.08;
/** The point never gets closer to the middle than this. */
const MIN_DISTANCE = 0.45;
/** It explodes once the point is this close to the middle. */
const EXPLOSION_DISTANCE = 0.9;
const DAMAGE = 8;

export function flyAtCarrier(hunter: EnemyRecord): void {
  const { position, rotation } = hunter.mesh;
  const distance = Math.hypot(position.x, position.z);
  const target = Math.max(MIN_DISTANCE, distance - LEAD);
  const left = distance > 0 ? 1 - (SHARE * (distance - target)) / distance : 1;
  position.x *= left;
  position.z *= left;
  rotation.y = Math.atan2(-position.x, -position.z);
  if (target >= EXPLOSION_DISTANCE) return;
  emitShockwave(position, hunter.color);
  emitParticles(position, 30, hunter.color);
  ops.applyCarrierDamage(DAMAGE, "Carrier Hunter struck the evacuation platform.", hunter);
  ops.destroyEnemy(hunter, false);
}
