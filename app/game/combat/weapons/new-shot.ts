/**
 * Creates a shot, in this order: its stats, its position and velocity, the gun's bonus, the specializations. Other
 * folders change the finished shot with `after("spawnProjectile", …)`.
 */

import { Vector3, type Vector3Like } from "three";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { alignMeshToVelocity } from "../../core/scene/space";
import { publish, services } from "../../core/services";
import type { CombatTarget, PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { getSectorModifier } from "../../core/state/sector-conditions";
import { stage } from "../../core/state/stage";
import type { HeroAbility, WeaponStats } from "../../core/tables";
import { getInterceptAimPoint } from "./aim";
import { recoilOf } from "./level-looks";
import { emitMuzzleSmoke } from "./muzzle";
import { addGunBonus } from "./shot-bonuses";
import { extendTrail, newTrail } from "./shot-trails";
import { addSpecialization } from "./specializations";
import { targetForShot } from "./volley-split";
import { getWeaponIdentity } from "./weapon-identity";
import { WEAPON_STYLES } from "./weapon-styles.data";

declare module "../../core/operations" {
  interface Operations {
    /**
     * Fires one shot and returns it. Shots with the same `now` belong to one volley. With `from`, the shot starts there
     * instead of at the ship's gun.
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

/** Approximate range of all shots. */
const RANGE = 30;
/** Height of the muzzle above the ship's position, if there is no turret. */
const MUZZLE_HEIGHT = 1.85;

/** Where the gun was last aimed, and when. The turret turns there. */
const aim = { x: 0, y: 0, z: 0, at: Number.NEGATIVE_INFINITY };

declare module "../../core/services" {
  interface Services {
    __virizaAim: typeof aim;
  }
}

publish("__virizaAim", aim);

const start = new Vector3();

define("spawnProjectile", (mainTarget, weapon, ability, spread, now = clock.now(), from = undefined) => {
  const target = from ? mainTarget : targetForShot(weapon, mainTarget, now);
  const shot = createShot(target, weapon, ability, now);
  if (!from) aimTurret(target, now);
  start.copy(from ?? muzzlePosition());
  launch(shot, start, target, weapon.speed, target === mainTarget ? spread : 0, now);
  addGunBonus(shot, weapon, target, now, !from);
  addSpecialization(shot, mainTarget);
  run.projectiles.push(shot);
  if (!from) services.VirizaTurret?.kick(recoilOf(shot.weaponId));
  emitMuzzleSmoke(shot);
  emit("shotFired", shot, now);
  return shot;
});

/** A shot with all its stats, but without a position or velocity. */
function createShot(
  target: CombatTarget,
  weapon: WeaponStats,
  ability: Partial<HeroAbility>,
  now: number,
): PlayerProjectileRecord {
  const identity = getWeaponIdentity(weapon);
  const boost = ops.getShipAbilityModifiers(now);
  const module = ops.getRunModuleBonuses();
  const flareFactor = run.currentDangerEvent?.id === "solarFlare" ? 1.16 : 1;
  const damageFactor =
    (ability.damage ?? 1) * (boost.damageMultiplier ?? 1) * (1 + (getSectorModifier().damageBonus ?? 0)) * flareFactor;
  const bossFactor = target.isBoss
    ? (ability.bossDamage ?? 1) *
      (boost.bossDamageMultiplier ?? 1) *
      (module.bossDamageMultiplier ?? 1) *
      (1 + (identity.bonusBossDamage ?? 0))
    : 1;
  const { radius, color, homing } = WEAPON_STYLES[weapon.id];
  return {
    mesh: ops.createProjectileMesh(weapon),
    velocity: new Vector3(),
    damage: weapon.damage * damageFactor * bossFactor,
    virizaDamage: weapon.virizaDamage * damageFactor * (boost.virizaDamageMultiplier ?? 1),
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
    homing,
    weaponId: weapon.id,
    identity,
    roll: 0,
    previousPosition: new Vector3(),
    segmentEndPosition: new Vector3(),
    collisionResult: { target: null, kind: "enemy", time: Number.POSITIVE_INFINITY },
    ...newTrail(),
  };
}

/** Turns the gun toward a target. */
export function aimTurret({ mesh }: CombatTarget, now: number): void {
  const { x, y, z } = mesh.position;
  Object.assign(aim, { x, y, z, at: now });
}

const defaultMuzzle = new Vector3();

/** Where the next shot starts. Guns with several barrels use them in turn. */
function muzzlePosition(): Vector3Like {
  const position = services.VirizaTurret?.nextMuzzle();
  if (position) return position;
  defaultMuzzle.copy(stage.player.position).y += MUZZLE_HEIGHT;
  return defaultMuzzle;
}

/** Puts a shot into the scene, on its way to where it will hit the target. `spread` turns it to the side. */
function launch(
  shot: PlayerProjectileRecord,
  from: Vector3,
  target: CombatTarget,
  speed: number,
  spread: number,
  now: number,
): void {
  const { mesh, velocity } = shot;
  velocity
    .copy(getInterceptAimPoint(target, from, speed, now) ?? target.mesh.position)
    .sub(from)
    .normalize();
  if (spread) {
    velocity.x += spread;
    velocity.normalize();
  }
  velocity.multiplyScalar(speed);
  mesh.position.copy(from);
  shot.previousPosition.copy(from);
  extendTrail(shot);
  alignMeshToVelocity(mesh, velocity);
  stage.scene.add(mesh);
}
