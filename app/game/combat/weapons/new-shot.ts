/**
 * How one shot is made, whoever fires it: its numbers, its way out of the gun, the gun's own bonus, the
 * specializations. Other rooms add to the finished shot with `after("spawnProjectile", …)`.
 */

import { Vector3, type Vector3Like } from "three";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { alignMeshToVelocity } from "../../core/scene/space";
import { publish, services } from "../../core/services";
import type { CombatTarget, PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import type { HeroAbility, WeaponStats } from "../../core/tables";
import { getInterceptAimPoint } from "./aim";
import { kickOf } from "./level-looks";
import { leavePuff } from "./muzzle";
import { addGunBonus } from "./shot-bonuses";
import { newTrail, notePlace } from "./shot-trails";
import { addSpecialization } from "./specializations";
import { shareOut } from "./volley-split";
import { getWeaponIdentity } from "./weapon-identity";
import { styleOf } from "./weapon-styles.data";

declare module "../../core/operations" {
  interface Operations {
    /**
     * Fires one shot and returns it. Shots of one time `now` are one volley. One that comes `from` elsewhere than the
     * ship's gun leaves the turret alone.
     */
    spawnProjectile(
      target: CombatTarget,
      weapon: WeaponStats,
      ability: Partial<HeroAbility>,
      spread: number,
      now?: number,
      from?: Vector3Like,
    ): PlayerProjectileRecord;
  }
}

/** Every shot reaches about this far. */
const RANGE = 30;
/** Share of the wanted direction that a shot takes over each step. */
const HOMING = 0.2475;
const NOVA_HOMING = 0.32;
/** Height of the gun over the ship where no turret says better. */
const GUN_HEIGHT = 1.85;

const muzzle = new Vector3();

/** Where the last shot was aimed, and when: the turret turns there. */
const aim = { x: 0, y: 0, z: 0, at: Number.NEGATIVE_INFINITY };

declare module "../../core/services" {
  interface Services {
    __virizaAim: typeof aim;
  }
}

publish("__virizaAim", aim);

define("spawnProjectile", (wanted, weapon, ability, spread, now = clock.now(), from = undefined) => {
  const target = from ? wanted : shareOut(weapon.id, wanted, now);
  const shot = loadShot(target, weapon, ability, now);
  if (from) muzzle.copy(from);
  else openBarrel(target, now);
  leaveMuzzle(shot, target, weapon.speed, target === wanted ? spread : 0, now);
  addGunBonus(shot, weapon, target, now, !from);
  addSpecialization(shot, wanted);
  run.projectiles.push(shot);
  if (!from) services.VirizaTurret?.kick(kickOf(shot.weaponId));
  leavePuff(shot);
  emit("shotFired", shot, now);
  return shot;
});

/** A shot with all numbers that ship, run and gun give it; it has no way yet. */
function loadShot(
  target: CombatTarget,
  weapon: WeaponStats,
  ability: Partial<HeroAbility>,
  now: number,
): PlayerProjectileRecord {
  const identity = getWeaponIdentity(weapon);
  const boost = ops.getShipAbilityModifiers(now);
  const module = ops.getRunModuleBonuses();
  const flare = run.currentDangerEvent?.id === "solarFlare" ? 1.16 : 1;
  const force =
    (ability.damage ?? 1) * (boost.damageMultiplier ?? 1) * (1 + (ops.getSectorModifier().damageBonus ?? 0)) * flare;
  const toBoss = target.isBoss
    ? (ability.bossDamage ?? 1) *
      (boost.bossDamageMultiplier ?? 1) *
      (module.bossDamageMultiplier ?? 1) *
      (1 + (identity.bonusBossDamage ?? 0))
    : 1;
  const { radius, color } = styleOf(weapon.id);
  return {
    mesh: ops.createProjectileMesh(weapon),
    velocity: new Vector3(),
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
    previousPosition: new Vector3(),
    segmentEndPosition: new Vector3(),
    collisionResult: { target: null, kind: "enemy", time: Number.POSITIVE_INFINITY },
    ...newTrail(),
  };
}

/** Turns the gun to a target. */
export function turnGun({ mesh }: CombatTarget, now: number): void {
  const { x, y, z } = mesh.position;
  Object.assign(aim, { x, y, z, at: now });
}

/** The next shot comes from the next barrel, which turns to its target. */
function openBarrel(target: CombatTarget, now: number): void {
  turnGun(target, now);
  const turret = services.VirizaTurret?.nextMuzzle();
  if (turret) muzzle.copy(turret);
  else muzzle.copy(stage.player.position).y += GUN_HEIGHT;
}

/** Sends a shot to where it will meet its target, `spread` to one side. */
function leaveMuzzle(
  shot: PlayerProjectileRecord,
  target: CombatTarget,
  speed: number,
  spread: number,
  now: number,
): void {
  const { mesh, velocity } = shot;
  velocity
    .copy(getInterceptAimPoint(target, muzzle, speed, now) ?? target.mesh.position)
    .sub(muzzle)
    .normalize();
  if (spread) {
    velocity.x += spread;
    velocity.normalize();
  }
  velocity.multiplyScalar(speed);
  mesh.position.copy(muzzle);
  shot.previousPosition.copy(muzzle);
  notePlace(shot);
  alignMeshToVelocity(mesh, velocity);
  stage.scene.add(mesh);
}
