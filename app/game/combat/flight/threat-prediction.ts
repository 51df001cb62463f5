/** Predicts whether something is about to hit a position. A dash away from there then counts as a perfect dodge. */
import { Vector3 } from "three";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { getPlayerHitRadius } from "../../core/state/lookups";
import type { EnemyProjectileRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { fallSpeed } from "../threats/fall-speed";
import { getVirizaPlatformImpactY } from "../threats/impact-height";

/** How far ahead to look, in steps. */
const LOOK_AHEAD = 22;
/** Four fifths of the blast radius of a meteor that lands. */
const BLAST_RADIUS = 1.96;
const BOSS_BLAST_RADIUS = 3.44;

/** Whether a meteor will land near a position, or a shot pass through it, within about a third of a second. */
export function threatAt(spot: Vector3): boolean {
  const slow = ops.getShipAbilityModifiers(clock.now()).slowMultiplier ?? 1;
  const hitRadius = getPlayerHitRadius();
  return (
    run.obstacles.some((meteor) => landsOn(meteor, getVirizaPlatformImpactY(meteor), slow, spot, hitRadius)) ||
    run.enemyProjectiles.some((shot) => passesThrough(shot, spot, hitRadius))
  );
}

/**
 * Whether a meteor's blast will reach the position in time. The meteor lands at `deckY`; `slow` is a factor on its
 * speed.
 */
export function landsOn(meteor: VirizaRecord, deckY: number, slow: number, spot: Vector3, hitRadius: number): boolean {
  const speed = fallSpeed(meteor) * slow;
  if (meteor.carrierImpactResolved || speed <= 0) return false;
  const { x, y, z } = meteor.mesh.position;
  const steps = (y - deckY) / speed;
  if (steps < 0 || steps > LOOK_AHEAD) return false;
  const reach = Math.max(meteor.isBoss ? BOSS_BLAST_RADIUS : BLAST_RADIUS, meteor.radius + hitRadius);
  return Math.hypot(x + meteor.drift * steps - spot.x, z - spot.z) < reach;
}

const offset = new Vector3();

export function passesThrough(shot: EnemyProjectileRecord, spot: Vector3, hitRadius: number): boolean {
  const speedSquared = shot.velocity.lengthSq();
  if (speedSquared < 1e-8) return false;
  offset.copy(shot.mesh.position).sub(spot);
  const steps = Math.min(LOOK_AHEAD, Math.max(0, -offset.dot(shot.velocity) / speedSquared));
  // The shot is flying away, unless it is already here.
  if (steps === 0 && offset.length() > 1) return false;
  return offset.addScaledVector(shot.velocity, steps).length() < shot.radius + hitRadius + 0.2;
}
