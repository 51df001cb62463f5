/** A raider that cares for nothing but the carrier: it creeps to the middle of the deck and goes off there. */
import { ops } from "../../../core/operations";
import type { EnemyRecord } from "../../../core/state/records";
import { emitParticles, emitShockwave } from "../../../engine/effects/emitters";

/** Its aim is this far ahead, and it makes this share of the way in one move: there is time to stop it. */
const AHEAD = 0.028;
const SHARE = 0.08;
/** Its aim never comes closer to the middle than the first; within the second it strikes. */
const NEAREST = 0.45;
const STRIKE = 0.9;
const DAMAGE = 8;

export function flyAtCarrier(hunter: EnemyRecord): void {
  const { position, rotation } = hunter.mesh;
  const distance = Math.hypot(position.x, position.z);
  const aim = Math.max(NEAREST, distance - AHEAD);
  const left = distance > 0 ? 1 - (SHARE * (distance - aim)) / distance : 1;
  position.x *= left;
  position.z *= left;
  rotation.y = Math.atan2(-position.x, -position.z);
  if (aim >= STRIKE) return;
  emitShockwave(position, hunter.color);
  emitParticles(position, 30, hunter.color);
  ops.applyCarrierDamage(DAMAGE, "Carrier Hunter struck the evacuation platform.", hunter);
  ops.destroyEnemy(hunter, false);
}
