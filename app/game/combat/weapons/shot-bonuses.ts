/** Applies the gun's bonus to each shot that it fires. */

import { runNow } from "../../core/loop/run-clock";
import type { CombatTarget, PlayerProjectileRecord } from "../../core/state/records";
import type { WeaponStats } from "../../core/tables";
import { arsenal } from "./arsenal";
import { bonusOf } from "./weapon-identity";

declare module "../../core/state/records" {
  interface PlayerProjectileRecord {
    /** Its hits cause a shockwave. */
    novaBurst?: boolean;
  }
}

const SPIN_PER_SHOT = 0.06;
/** Added with each shot after the first one at the same target. */
const FOCUS_PER_SHOT = 0.07;

/** Multiplies a shot's damage to ships and to meteors. */
export function scaleDamage(shot: PlayerProjectileRecord, factor: number): void {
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
  // Shots with the same time belong to one volley.
  if (arsenal.volleyAt !== now) {
    arsenal.volleyAt = now;
    arsenal.volley++;
    arsenal.volleyShot = 0;
  }
  arsenal.volleyShot++;
  arsenal.lastShot = runNow();

  const bonus = bonusOf(weapon.id, weapon.level);
  if (bonus.spinRate) arsenal.spin = Math.min(1, arsenal.spin + SPIN_PER_SHOT);
  if (bonus.focus) {
    const isFocused = arsenal.focusTarget === target;
    const focus = isFocused ? Math.min(1, arsenal.focus + FOCUS_PER_SHOT) : 0;
    // A shot that wasn't fired by the gun, such as one that jumps to another meteor, doesn't change the gun's focus.
    if (isFocused || isFromGun) Object.assign(arsenal, { focusTarget: target, focus });
    scaleDamage(shot, 1 + focus * bonus.focus);
  }
  if (bonus.thirdShot && arsenal.volleyShot === 3) {
    scaleDamage(shot, bonus.thirdShot);
    shot.mesh.scale.multiplyScalar(1.35);
  }
  if (bonus.shockwaveEvery && arsenal.volleyShot === 1 && arsenal.volley % bonus.shockwaveEvery === 0) {
    shot.novaBurst = true;
    shot.mesh.scale.multiplyScalar(1.8);
  }
}
