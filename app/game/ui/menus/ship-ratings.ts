/** A ship's character in four marks from 1 to 5, drawn from the numbers that it flies by. */
import type { HeroRow } from "../../core/tables";

interface ShipRatings {
  speed: number;
  fire: number;
  def: number;
  util: number;
}

/** What counts as 1 and as 5. */
const BANDS: Readonly<Record<keyof ShipRatings, readonly [number, number]>> = {
  speed: [0.8, 1.28],
  fire: [0.95, 1.6],
  def: [0.3, 0.95],
  util: [0.15, 0.95],
};

function mark(value: number, [low, high]: readonly [number, number]): number {
  return Math.min(5, Math.max(1, Math.round(1 + (4 * (value - low)) / (high - low))));
}

export function shipRatings({ speed, radius, ability }: HeroRow): ShipRatings {
  const { damage = 1, fireRate = 1, extraShots = 0, bossDamage = 1, evadeChance = 0 } = ability;
  const has = (value: unknown, worth: number) => (value ? worth : 0);
  const fire = damage * fireRate * (1 + 0.35 * extraShots) * (1 + (bossDamage - 1) / 2);
  const def =
    0.25 +
    has(ability.shield, 0.3) +
    has(ability.shieldRegen, 0.12) +
    1.6 * evadeChance +
    1.6 * Math.max(0, radius - 0.4);
  const util =
    0.15 +
    has(ability.magnet, 0.45) +
    has(ability.coinBonus, 0.4) +
    has(ability.slow, 0.45) +
    has(ability.hazardSlow, 0.2) +
    has(ability.pierce, 0.3) +
    has(extraShots, 0.15);
  return {
    speed: mark(speed, BANDS.speed),
    fire: mark(fire, BANDS.fire),
    def: mark(def, BANDS.def),
    util: mark(util, BANDS.util),
  };
}
