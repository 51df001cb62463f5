/**
 * Bonuses on the rate of fire that the pilot has picked or paid for. Each is worth what it says: no gun fires faster than
 * its limit, and what the limit refuses goes into the force of its shots.
 */
import { ops } from "../core/operations";
import type { Modifiers } from "../core/records";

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

/** How much stronger a volley is that could come after `interval` ms, but has to wait `least` ms. */
export function forceAtLimit(boost: Modifiers, interval: number, least: number): number {
  const picked = (boost.pickedRateMultiplier ?? 1) * (ops.getRunModuleBonuses().fireRateMultiplier ?? 1);
  return Math.max(1, (picked * Math.max(least, interval)) / Math.max(least, picked * interval));
}
