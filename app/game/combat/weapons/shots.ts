/** Moves the pilot's shots and handles their hits. */

import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { alignMeshToVelocity } from "../../core/scene/space";
import type { EnemyRecord, GroundHazardRecord, PlayerProjectileRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { emitEnergyRing, emitParticles } from "../../engine/effects/emitters";
import { flashCombatTarget } from "../../engine/effects/hit-flash";
import { removeAndRetire } from "../../engine/scene/disposal";
import { revealVirizaHealthBar, updateVirizaHealthBar } from "../threats/health-bar";
import { tryApplyCombatDisruption } from "../threats/hit-damage";
import { animatePlayerProjectile } from "./muzzle";
import { extendTrail } from "./shot-trails";
import { findEarliestHit, type ProjectileCollision } from "./swept-hit";

/** Shots disappear at this distance from the deck's centre. */
const MAX_DISTANCE = 32;

/** One step of all shots. */
export function updateProjectiles(): void {
  // Keeps the array this step began with. `removeShot` assigns a new one instead of splicing, so
  // indices here stay valid, and with the count fixed up front, shots appended to this array
  // meanwhile wait for the next step.
  const list = run.projectiles;
  const count = list.length;
  for (let i = 0; i < count; i++) {
    const shot = list[i] as PlayerProjectileRecord;
    // Hits replace the list, and may have removed this shot or ended the run.
    if (run.projectiles !== list && !run.projectiles.includes(shot)) continue;
    stepShot(shot);
  }
}

/**
 * Moves the shot a whole step first, then tests the segment it covered, so a fast shot can't skip
 * over a target between two positions. Life is checked last, so a shot with `life` 1 can still hit
 * in its final step.
 */
function stepShot(shot: PlayerProjectileRecord): void {
  ops.updateProjectileHoming(shot);
  const { position } = shot.mesh;
  shot.previousPosition.copy(position);
  position.add(shot.velocity);
  shot.segmentEndPosition.copy(position);
  shot.life--;
  shot.roll += 0.08;
  alignMeshToVelocity(shot.mesh, shot.velocity, shot.roll);
  animatePlayerProjectile(shot);

  // Each pass searches the whole segment again. It ends because targets in `hitTargets` are
  // skipped; `jumpToNext` adds to that set too.
  for (let hit = findHit(shot); hit.target; hit = findHit(shot)) {
    shot.hitTargets.add(hit.target);
    // Effects spawn at the mesh's position, so it moves back to the point of contact: a time of
    // 0.25 puts it a quarter of the way along.
    position.lerpVectors(shot.previousPosition, shot.segmentEndPosition, hit.time);
    applyHit(shot, hit);
    // With `pierce` 1, the first hit passes through and leaves 0, and the second removes the shot.
    if (shot.pierce-- > 0) continue;
    removeShot(shot);
    return;
  }
  // A pierced target left the mesh at the point of contact, so restore the end of the step before
  // the trail records it.
  position.copy(shot.segmentEndPosition);
  extendTrail(shot);
  if (shot.life <= 0 || position.lengthSq() > MAX_DISTANCE * MAX_DISTANCE) removeShot(shot);
}

/** The first target on the shot's path in this step that it hasn't hit yet. */
function findHit(shot: PlayerProjectileRecord): ProjectileCollision {
  // The result object is reused, so it must be reset before each search. The three calls then
  // compete for the earliest time; on a tie, the earlier call wins.
  const { previousPosition: start, segmentEndPosition: end, collisionResult: result } = shot;
  result.target = null;
  result.time = Number.POSITIVE_INFINITY;
  findEarliestHit(result, start, end, shot, run.enemies, "enemy");
  findEarliestHit(result, start, end, shot, run.obstacles, "viriza");
  findEarliestHit(result, start, end, shot, run.groundHazards, "mine");
  return result;
}

function applyHit(shot: PlayerProjectileRecord, { kind, target }: ProjectileCollision): void {
  if (kind === "enemy") ops.damageEnemy(target as EnemyRecord, shot.damage, shot.color, shot);
  else if (kind === "mine") ops.damageGroundMine(target as GroundHazardRecord, shot.damage * 1.4, shot.color);
  else hitMeteor(shot, target as VirizaRecord);
}

function hitMeteor(shot: PlayerProjectileRecord, meteor: VirizaRecord): void {
  // A `virizaDamage` of 0 or undefined falls back to the normal damage.
  const result = ops.applyCombatDamage(meteor, shot.virizaDamage || shot.damage, shot.color, true);
  meteor.health -= result.damage;
  tryApplyCombatDisruption(meteor, result, clock.now());
  revealVirizaHealthBar(meteor);
  updateVirizaHealthBar(meteor);
  flashCombatTarget(meteor.mesh);
  ops.spawnFloatingDamageText(meteor.mesh.position, result.damage, result.critical, result.color);
  ops.applyWeaponImpactEffects(shot, meteor);
  emitParticles(shot.mesh.position, result.critical ? 12 : 6, result.color, true);
  if (result.critical) emitEnergyRing(shot.mesh.position, result.color, 0.18, 0.026);
  // Checked after the impact effects, so that a lethal hit still triggers them.
  if (meteor.health <= 0) ops.destroyViriza(meteor, true);
}

function removeShot(shot: PlayerProjectileRecord): void {
  removeAndRetire(shot);
  run.projectiles = run.projectiles.filter((other) => other !== shot);
}

exposeToConsole({ updateProjectiles });
