/** What a gun's own bonus gives to each shot that leaves it. */

import { runNow } from "../../core/loop/run-clock";
import type { CombatTarget, PlayerProjectileRecord } from "../../core/state/records";
import type { WeaponStats } from "../../core/tables";
import { arsenal } from "./arsenal";
import { hasStrongBonus } from "./weapon-identity";

declare module "../../core/state/records" {
  interface PlayerProjectileRecord {
    /** Its hits send out a shockwave. */
    novaBurst?: boolean;
  }
}

/** Spin that a shot gives the Spark Gatling's barrels. */
const SPIN_PER_SHOT = 0.06;
/** Focus that the Laser Needle gains with each further shot at a target. */
const FOCUS_PER_SHOT = 0.07;

/** Makes a shot so many times as strong. */
export function strengthen(shot: PlayerProjectileRecord, factor: number): void {
  shot.damage *= factor;
  shot.virizaDamage *= factor;
}

export function addGunBonus(
  shot: PlayerProjectileRecord,
  weapon: WeaponStats,
  target: CombatTarget,
  now: number,
  isFromGun: boolean,
): void {
  // Shots of one time are one volley.
  if (arsenal.volleyAt !== now) {
    arsenal.volleyAt = now;
    arsenal.volley++;
    arsenal.volleyShot = 0;
  }
  arsenal.volleyShot++;
  arsenal.lastShot = runNow();

  const isStrong = hasStrongBonus(weapon.id, weapon.level);
  if (weapon.id === "spark") arsenal.spin = Math.min(1, arsenal.spin + SPIN_PER_SHOT);
  if (weapon.id === "laser") {
    const isFocused = arsenal.focusTarget === target;
    const focus = isFocused ? Math.min(1, arsenal.focus + FOCUS_PER_SHOT) : 0;
    // A shot that bounces on to another meteor leaves the gun's focus where it is.
    if (isFocused || isFromGun) Object.assign(arsenal, { focusTarget: target, focus });
    strengthen(shot, 1 + focus * (isStrong ? 0.9 : 0.6));
  }
  if (weapon.id === "tri" && arsenal.volleyShot === 3) {
    strengthen(shot, isStrong ? 3 : 2);
    shot.mesh.scale.multiplyScalar(1.35);
  }
  if (weapon.id === "nova" && arsenal.volleyShot === 1 && arsenal.volley % (isStrong ? 8 : 10) === 0) {
    shot.novaBurst = true;
    shot.mesh.scale.multiplyScalar(1.8);
  }
}
