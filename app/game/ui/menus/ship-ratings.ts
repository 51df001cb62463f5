/** Rates a ship from 1 to 5 in four categories, calculated from its data. */
import type { HeroRow } from "../../core/tables";

interface ShipRatings {
  speed: number;
  fire: number;
  def: number;
  util: number;
}

/** The values that are rated 1 and 5. */
const RANGES: Readonly<Record<keyof ShipRatings, readonly [number, number]>> = {
  speed: [0.8, 1.28],
  fire: [0.95, 1.6],
  def: [0.3, 0.95],
  util: [0.15, 0.95],
};

/**
 * Maps low to 1 and high to 5 on a straight line, rounds to a whole number and clamps, since a
 * value may lie outside its range. A speed of 1.04 is halfway between 0.8 and 1.28, so it rates 3.
 */
function rate(value: number, [low, high]: readonly [number, number]): number {
  return Math.min(5, Math.max(1, Math.round(1 + (4 * (value - low)) / (high - low))));
}

export function shipRatings({ speed, radius, ability }: HeroRow): ShipRatings {
  const { damage = 1, fireRate = 1, extraShots = 0, bossDamage = 1, evadeChance = 0 } = ability;
  const bonus = (value: unknown, points: number) => (value ? points : 0);
  // Boss damage counts with half of its excess over 1: 1.5 multiplies fire by 1.25. Two extra
  // shots multiply it by 1.7.
  const fire = damage * fireRate * (1 + 0.35 * extraShots) * (1 + (bossDamage - 1) / 2);
  // A radius up to 0.4 adds nothing. With no defensive ability, a radius of 0.5 gives 0.25 + 0.16
  // = 0.41, which rates 2.
  const def =
    0.25 +
    bonus(ability.shield, 0.3) +
    bonus(ability.shieldRegen, 0.12) +
    1.6 * evadeChance +
    1.6 * Math.max(0, radius - 0.4);
  const util =
    0.15 +
    bonus(ability.magnet, 0.45) +
    bonus(ability.coinBonus, 0.4) +
    bonus(ability.slow, 0.45) +
    bonus(ability.hazardSlow, 0.2) +
    bonus(ability.pierce, 0.3) +
    bonus(extraShots, 0.15);
  return {
    speed: rate(speed, RANGES.speed),
    fire: rate(fire, RANGES.fire),
    def: rate(def, RANGES.def),
    util: rate(util, RANGES.util),
  };
}
