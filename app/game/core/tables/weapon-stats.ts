/** The numbers of a gun at a certain level, and the prices of the levels. */
import { MAX_WEAPON_LEVEL, UPGRADE_PRICE_SCALE } from "./constants";
import type { WeaponRow } from "./weapons.data";

/** A gun's row, with its numbers at a certain level instead of level 1. */
export interface WeaponStats extends WeaponRow {
  level: number;
  /** Damage of one shot to meteors. */
  virizaDamage: number;
  /** Volleys per second. */
  firePerSecond: number;
  /** Damage per second to ships. */
  dps: number;
}

export const roundTo = (value: number, places: number) => Math.round(value * 10 ** places) / 10 ** places;

/**
 * A gun at a certain level, without the bonuses of ship and run. From level 20 on, levels have less effect, and even
 * less from 36.
 */
export function calculateWeaponStats(weapon: WeaponRow, level: number): WeaponStats {
  const past = level - 1;
  const early = Math.min(past, 18);
  const middle = Math.min(Math.max(past - 18, 0), 16);
  const late = Math.max(past - 34, 0);

  const growth = 1 + 0.1 * early + 0.05 * middle + 0.025 * late;
  const tier = (1 + 0.06 * Math.floor(past / 10)) * (1 + 0.02 * Math.max(0, level - 25));
  const damage = roundTo(weapon.damage * growth * tier, 2);
  const fireRate = Math.max(85, Math.round(weapon.fireRate * 0.985 ** early * 0.993 ** middle * 0.997 ** late));
  const firePerSecond = roundTo(1000 / fireRate, 1);
  const toMeteors = (1.24 + 0.01 * early + 0.004 * middle + 0.002 * late) * Math.max(1, weapon.virizaDamageMultiplier);
  return {
    ...weapon,
    level,
    damage,
    fireRate,
    speed: roundTo(weapon.speed * (1 + 0.018 * early + 0.009 * middle + 0.004 * late), 2),
    virizaDamage: roundTo(damage * toMeteors, 2),
    firePerSecond,
    dps: roundTo(damage * firePerSecond * weapon.shots, 1),
  };
}

/** Coins for the next level. 0 at the highest level. */
export function weaponUpgradeCostFor(level: number, basePrice = 0): number {
  if (level >= MAX_WEAPON_LEVEL) return 0;
  return Math.round((20 + basePrice * 0.07 + 7 * level + 3.5 * level ** 1.38) * UPGRADE_PRICE_SCALE);
}

/** The price on which the prices of the levels are based. */
export const weaponBasePrice = (weapon: Pick<WeaponRow, "cost">) => weapon.cost / UPGRADE_PRICE_SCALE;
