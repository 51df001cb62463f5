/** The numbers behind each gun's bonus, which `bonusText` in the gun's row describes to the player. */
import type { WeaponId } from "../../core/tables";

/** A missing number changes nothing. */
export interface GunBonus {
  /** Added to the fire rate for each recent meteor kill, up to `mostKills` of them. */
  ratePerKill?: number;
  mostKills?: number;
  /** Added to the fire rate at full spin. */
  spinRate?: number;
  /** How many more targets a shot passes through. */
  pierceBonus?: number;
  /** Added share of the damage to bosses. */
  bonusBossDamage?: number;
  /** Damage factor of the third shot of a volley. */
  thirdShot?: number;
  /** Strength and reach of the splash around a hit. */
  splash?: number;
  /** Added to the damage at full focus on one target. */
  focus?: number;
  /** Every third hit on a meteor deals this share of the shot's damage again. */
  shatter?: number;
  /** Carrier integrity that each meteor kill repairs. */
  carrierRepair?: number;
  /** Share of the shot's damage that each of a hit's shards deals. */
  shards?: number;
  /** Volleys from one shockwave to the next. */
  shockwaveEvery?: number;
}

/** By gun: the bonus, and its stronger form from weapon level 5 on. */
export const GUN_BONUSES: Readonly<Record<WeaponId, readonly [GunBonus, GunBonus]>> = {
  pulse: [
    { ratePerKill: 0.04, mostKills: 5 },
    { ratePerKill: 0.06, mostKills: 6 },
  ],
  spark: [{ spinRate: 1.2 }, { spinRate: 1.5 }],
  rail: [
    { pierceBonus: 6, bonusBossDamage: 0.35 },
    { pierceBonus: 6, bonusBossDamage: 0.5 },
  ],
  tri: [{ thirdShot: 2 }, { thirdShot: 3 }],
  plasma: [{ splash: 0.42 }, { splash: 0.6 }],
  laser: [{ focus: 0.6 }, { focus: 0.9 }],
  frost: [{ shatter: 0.9 }, { shatter: 1.3 }],
  solar: [
    { splash: 0.35, carrierRepair: 1 },
    { splash: 0.35, carrierRepair: 2 },
  ],
  void: [{ shards: 0.3 }, { shards: 0.45 }],
  nova: [{ shockwaveEvery: 10 }, { shockwaveEvery: 8 }],
};
