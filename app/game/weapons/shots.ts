/** The pilot's shots: how one leaves the gun, and its step through the air with everything that it hits there. */
import { Vector3 } from "three";
import { clock } from "../core/clock";
import { define, ops } from "../core/operations";
import type {
  CombatTarget,
  EnemyRecord,
  GroundHazardRecord,
  PlayerProjectileRecord,
  VirizaRecord,
} from "../core/records";
import { run } from "../core/run";
import { services } from "../core/services";
import { stage } from "../core/stage";
import type { HeroAbility, WeaponStats } from "../core/tables";
import { leavePuff } from "./muzzle";
import { findEarliestHit, type ProjectileCollision } from "./swept-hit";
import { styleOf } from "./weapon-styles.data";

/**
 * Builds a shot, puts its mesh in the scene and its record in `run.projectiles`, then carries it
 * on one step at a time. Damage, pierce and life are fixed at launch, so a later change of boosts
 * leaves flying shots as they are. Each step steers and moves the shot, then searches the whole
 * path between its old and new place, since a fast shot could otherwise pass a target between two
 * steps. Hits are dealt one by one until pierce is used up, and the shot then leaves the list.
 */
declare module "../core/operations" {
  interface Operations {
    /** Fires one shot from the ship; its record is the last of `run.projectiles`. */
    spawnProjectile(
      target: CombatTarget,
      weapon: WeaponStats,
      ability: Partial<HeroAbility>,
      spread: number,
      now?: number,
    ): void;
    /** One step of all shots, with their hits. */
    updateProjectiles(): void;
  }
}

/** Every shot reaches about this far. */
const RANGE = 30;
/** A shot is gone at this distance from the deck's centre. */
const EDGE = 32;
/** Share of the wanted direction that a shot takes over each step. */
const HOMING = 0.2475;
const NOVA_HOMING = 0.32;
/** Height of the gun over the ship where no turret says better. */
const GUN_HEIGHT = 1.85;

/**
 * Shared by all launches and overwritten by each, so whatever must outlast the call takes a copy.
 */
const muzzle = new Vector3();

define("spawnProjectile", (target, weapon, ability, spread, now = clock.now()) => {
  const turret = services.VirizaTurret?.nextMuzzle();
  // Copied at once, because the turret's vector holds only until its next call.
  if (turret) muzzle.copy(turret);
  else muzzle.copy(stage.player.position).y += GUN_HEIGHT;
  // Without an intercept point the shot heads for where the target is now. The result is a bare
  // direction of length 1; speed comes in later.
  const velocity = new Vector3()
    .copy(ops.getInterceptAimPoint(target, muzzle, weapon.speed, now) ?? target.mesh.position)
    .sub(muzzle)
    .normalize();
  const identity = ops.getWeaponIdentity(weapon);
  const boost = ops.getShipAbilityModifiers(now);
  const module = ops.getRunModuleBonuses();
  // Spread pushes the direction sideways along the world's x. Normalizing again keeps a spread
  // shot from flying faster than a straight one.
  if (spread) {
    velocity.x += spread;
    velocity.normalize();
  }

  const mesh = ops.createProjectileMesh(weapon);
  mesh.position.copy(muzzle);
  ops.alignMeshToVelocity(mesh, velocity);
  stage.scene.add(mesh);

  const flare = run.currentDangerEvent?.id === "solarFlare" ? 1.16 : 1;
  // Bonuses multiply, and a missing one counts as none: ability 1.2 with a sector bonus of 0.1
  // during a solar flare gives 1.2 × 1.1 × 1.16, about 1.53.
  const force =
    (ability.damage ?? 1) * (boost.damageMultiplier ?? 1) * (1 + (ops.getSectorModifier().damageBonus ?? 0)) * flare;
  // Decided by the target aimed at, not by what the shot later meets.
  const toBoss = target.isBoss
    ? (ability.bossDamage ?? 1) *
      (boost.bossDamageMultiplier ?? 1) *
      (module.bossDamageMultiplier ?? 1) *
      (1 + (identity.bonusBossDamage ?? 0))
    : 1;
  const { radius, color } = styleOf(weapon.id);
  // Life counts steps, held between 70 and 170: speed 0.25 gives 30 / 0.25 = 120, speed 1 is
  // raised to 70, and speed 0.1 is cut to 170. `multiplyScalar` turns the direction itself into
  // the way covered per step.
  const shot: PlayerProjectileRecord = {
    mesh,
    velocity: velocity.multiplyScalar(weapon.speed),
    damage: weapon.damage * force * toBoss,
    virizaDamage: weapon.virizaDamage * force * (boost.virizaDamageMultiplier ?? 1),
    pierce:
      (ability.pierce ?? 0) +
      (identity.pierceBonus ?? 0) +
      (boost.pierceBonus ?? 0) +
      (module.pierceBonus ?? 0) +
      (ops.getShipSkillBonuses().pierceBonus ?? 0),
    hitTargets: new Set(),
    life: Math.min(170, Math.max(70, Math.ceil(RANGE / Math.max(0.05, weapon.speed)))),
    radius,
    color,
    target,
    homing: weapon.shape === "nova" ? NOVA_HOMING : HOMING,
    weaponId: weapon.id,
    identity,
    roll: 0,
    previousPosition: mesh.position.clone(),
    segmentEndPosition: new Vector3(),
    collisionResult: { target: null, kind: "enemy", time: Number.POSITIVE_INFINITY },
  };
  run.projectiles.push(shot);
  leavePuff(shot);
});

define("updateProjectiles", () => {
  const list = run.projectiles;
  // Taken before the loop, so shots added during it wait for the next step.
  const count = list.length;
  for (let i = 0; i < count; i++) {
    const shot = list[i] as PlayerProjectileRecord;
    // A shot's hit may have ended another one, or the run.
    if (run.projectiles !== list && !run.projectiles.includes(shot)) continue;
    stepShot(shot);
  }
});

function stepShot(shot: PlayerProjectileRecord): void {
  ops.updateProjectileHoming(shot);
  const { position } = shot.mesh;
  shot.previousPosition.copy(position);
  position.add(shot.velocity);
  shot.segmentEndPosition.copy(position);
  shot.life--;
  shot.roll += 0.08;
  ops.alignMeshToVelocity(shot.mesh, shot.velocity, shot.roll);
  ops.animatePlayerProjectile(shot);

  // Each round searches the full path again, and the target is noted before the strike so that it
  // is not met twice. With pierce 1 the shot strikes two targets: the first test finds 1 and goes
  // on, the second finds 0 and removes it.
  for (let hit = findHit(shot); hit.target; hit = findHit(shot)) {
    shot.hitTargets.add(hit.target);
    position.lerpVectors(shot.previousPosition, shot.segmentEndPosition, hit.time);
    strike(shot, hit);
    if (shot.pierce-- > 0) continue;
    removeShot(shot);
    return;
  }
  // The strikes drew the shot back to each point of impact for their effects; it now goes on from
  // the end of its step.
  position.copy(shot.segmentEndPosition);
  if (shot.life <= 0 || position.lengthSq() > EDGE * EDGE) removeShot(shot);
}

/** The first thing on the step's way that the shot has not hit yet. */
function findHit(shot: PlayerProjectileRecord): ProjectileCollision {
  // One result object serves the shot for life, so the last search must be wiped first, or its
  // target would seem to be hit again.
  const { previousPosition: start, segmentEndPosition: end, collisionResult: result } = shot;
  result.target = null;
  result.time = Number.POSITIVE_INFINITY;
  findEarliestHit(result, start, end, shot, run.enemies, "enemy");
  findEarliestHit(result, start, end, shot, run.obstacles, "viriza");
  findEarliestHit(result, start, end, shot, run.groundHazards, "mine");
  return result;
}

function strike(shot: PlayerProjectileRecord, { kind, target }: ProjectileCollision): void {
  if (kind === "enemy") ops.damageEnemy(target as EnemyRecord, shot.damage, shot.color, shot);
  else if (kind === "mine") ops.damageGroundMine(target as GroundHazardRecord, shot.damage * 1.4, shot.color);
  else strikeMeteor(shot, target as VirizaRecord);
}

function strikeMeteor(shot: PlayerProjectileRecord, meteor: VirizaRecord): void {
  // A shot with no `virizaDamage` falls back on its plain damage.
  const result = ops.applyCombatDamage(meteor, shot.virizaDamage || shot.damage, shot.color, true);
  meteor.health -= result.damage;
  ops.tryApplyCombatDisruption(meteor, result, clock.now());
  ops.revealVirizaHealthBar(meteor);
  ops.updateVirizaHealthBar(meteor);
  ops.flashCombatTarget(meteor.mesh, result.color, 9);
  ops.spawnFloatingDamageText(meteor.mesh.position, result.damage, result.critical, result.color);
  ops.applyWeaponImpactEffects(shot, meteor);
  ops.emitParticles(shot.mesh.position, result.critical ? 12 : 6, result.color, true);
  if (result.critical) ops.emitEnergyRing(shot.mesh.position, result.color, 0.18, 0.026);
  // Comes last, as the effects above still need the meteor's place and mesh.
  if (meteor.health <= 0) ops.destroyViriza(meteor, true);
}

function removeShot(shot: PlayerProjectileRecord): void {
  ops.removeAndRetire(shot);
  // Makes a new array instead of cutting the old one, so the loop in `updateProjectiles` keeps its
  // indices and can tell that something was removed.
  run.projectiles = run.projectiles.filter((other) => other !== shot);
}
