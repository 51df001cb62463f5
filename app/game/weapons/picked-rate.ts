/**
 * Bonuses on the rate of fire that the pilot has picked or paid for. Each is worth what it says: no gun fires faster than
 * its limit, and what the limit refuses goes into the force of its shots.
 */
import { ops } from "../core/operations";
import type { Modifiers } from "../core/records";
import type { WeaponStats } from "../core/tables";

/** Adds such a bonus to the ship's. */
export function quicken(modifiers: Modifiers, factor: number): Modifiers {
  if (factor === 1) return modifiers;
  const { fireRateMultiplier = 1, pickedRateMultiplier = 1 } = modifiers;
  return {
    ...modifiers,
    fireRateMultiplier: fireRateMultiplier * factor,
    pickedRateMultiplier: pickedRateMultiplier * factor,
  };
}

/** How much stronger the last volley was for having had to wait. */
let force = 1;

/** Makes a volley stronger that could come after `interval` ms, but has to wait `least` ms. */
export function loadVolley(boost: Modifiers, interval: number, least: number): void {
  const picked = (boost.pickedRateMultiplier ?? 1) * (ops.getRunModuleBonuses().fireRateMultiplier ?? 1);
  force = Math.max(1, (picked * Math.max(least, interval)) / Math.max(least, picked * interval));
}

/** The mounted gun as it fired the last volley: for a shot that goes along with it. */
export function loadedWeapon(): WeaponStats {
  const weapon = ops.getWeapon();
  return { ...weapon, damage: weapon.damage * force, virizaDamage: weapon.virizaDamage * force };
}
