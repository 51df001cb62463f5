/**
 * Gun specializations. At three weapon levels, the pilot picks one of two. Keep the descriptions in line with the
 * numbers.
 */
import type { WeaponId } from "../../core/tables";

/** Weapon levels that unlock the three choices. */
export const TIERS = [10, 25, 45] as const;

/** What one specialization does; a missing entry changes nothing. */
export interface SpecializationEffects {
  /** Factors on damage, on fire rate, and on the speed and homing of shots. */
  dmg?: number;
  rate?: number;
  speed?: number;
  homing?: number;
  /** How many more targets a shot passes through. */
  pierce?: number;
  /** Other meteors within this radius take this share of the damage. */
  splash?: readonly [radius: number, share: number];
  /** Share of the damage that a hit meteor burns for per second. */
  burn?: number;
  /** Share of a meteor's speed that a hit takes away. */
  slow?: number;
  /** How many other meteors a hit jumps to. */
  chain?: number;
  /** Chance of an extra shot after a volley. */
  extra?: number;
  /** Multiplies the damage of every n-th volley. */
  every?: readonly [volleys: number, factor: number];
  /** Added to the chance of a critical hit. */
  crit?: number;
  /** Factor on the damage to bosses and special meteors. */
  elite?: number;
}

export interface Specialization {
  name: string;
  desc: string;
  fx: SpecializationEffects;
}

export type Choice = "a" | "b";

type Row = readonly [name: string, desc: string, fx: SpecializationEffects];

const option = ([name, desc, fx]: Row): Specialization => ({ name, desc, fx });
const tier = (a: Row, b: Row): Readonly<Record<Choice, Specialization>> => ({ a: option(a), b: option(b) });

/** By gun: the two options at each of the three levels. */
export const SPECS: Readonly<Record<WeaponId, readonly Readonly<Record<Choice, Specialization>>[]>> = {
  pulse: [
    tier(
      ["Focused Coils", "+15% damage.", { dmg: 1.15 }],
      ["Wide Burst", "25% chance to fire an extra shot.", { extra: 0.25 }],
    ),
    tier(
      ["Piercer Rounds", "Shots go through 1 more target.", { pierce: 1 }],
      ["Shrapnel", "Hits splash 30% damage around (1.4 m).", { splash: [1.4, 0.3] }],
    ),
    tier(
      ["Overload", "Every 6th volley deals triple damage.", { every: [6, 3] }],
      ["Momentum Max", "+15% fire rate.", { rate: 1.15 }],
    ),
  ],
  spark: [
    tier(
      ["Hot Sparks", "Hits burn for 15% damage per second (2 s).", { burn: 0.15 }],
      ["Rapid Arc", "+10% fire rate.", { rate: 1.1 }],
    ),
    tier(
      ["Arc Jump", "Hits jump to 1 more meteor.", { chain: 1 }],
      ["Stun Sparks", "Hits slow meteors by 20%.", { slow: 0.2 }],
    ),
    tier(
      ["Storm Core", "+12% critical chance.", { crit: 0.12 }],
      ["Twin Arc", "35% chance to fire an extra shot.", { extra: 0.35 }],
    ),
  ],
  rail: [
    tier(
      ["Heavy Slug", "+22% damage, -8% fire rate.", { dmg: 1.22, rate: 0.92 }],
      ["Quick Cycle", "+12% fire rate.", { rate: 1.12 }],
    ),
    tier(
      ["Boss Breaker", "+30% damage on bosses and special meteors.", { elite: 1.3 }],
      ["Impact Shell", "Hits splash 35% damage around (1.6 m).", { splash: [1.6, 0.35] }],
    ),
    tier(
      ["Deep Pierce", "Shots go through 3 more targets.", { pierce: 3 }],
      ["Railstorm", "Every 4th volley deals 2.5x damage.", { every: [4, 2.5] }],
    ),
  ],
  tri: [
    tier(
      ["Tight Pattern", "+12% damage.", { dmg: 1.12 }],
      ["Fourth Barrel", "30% chance to fire an extra shot.", { extra: 0.3 }],
    ),
    tier(
      ["Cluster Shells", "Hits splash 25% damage around (1.2 m).", { splash: [1.2, 0.25] }],
      ["Seeker Heads", "Shots fly 15% faster and steer harder.", { speed: 1.15, homing: 1.5 }],
    ),
    tier(
      ["Executioner", "+15% critical chance.", { crit: 0.15 }],
      ["Burning Pellets", "Hits burn for 20% damage per second (2 s).", { burn: 0.2 }],
    ),
  ],
  plasma: [
    tier(
      ["Dense Plasma", "+15% damage.", { dmg: 1.15 }],
      ["Wide Splash", "Hits splash 30% damage around (1.8 m).", { splash: [1.8, 0.3] }],
    ),
    tier(
      ["Corrosive", "Hits burn for 20% damage per second (2 s).", { burn: 0.2 }],
      ["Gel", "Hits slow meteors by 25%.", { slow: 0.25 }],
    ),
    tier(
      ["Plasma Nova", "Every 5th volley deals triple damage.", { every: [5, 3] }],
      ["Rapid Pulse", "+12% fire rate.", { rate: 1.12 }],
    ),
  ],
  laser: [
    tier(["Focusing Lens", "+15% damage.", { dmg: 1.15 }], ["Refraction", "Hits jump to 1 more meteor.", { chain: 1 }]),
    tier(
      ["Searing", "Hits burn for 15% damage per second (2 s).", { burn: 0.15 }],
      ["Long Focus", "+10% critical chance.", { crit: 0.1 }],
    ),
    tier(
      ["Overfocus", "+35% damage on bosses and special meteors.", { elite: 1.35 }],
      ["Split Beam", "30% chance to fire an extra shot.", { extra: 0.3 }],
    ),
  ],
  frost: [
    tier(
      ["Deep Freeze", "Hits slow meteors 20% more.", { slow: 0.2 }],
      ["Ice Shards", "Hits splash 25% damage around (1.3 m).", { splash: [1.3, 0.25] }],
    ),
    tier(
      ["Brittle", "+10% critical chance.", { crit: 0.1 }],
      ["Glacier Lance", "Shots go through 1 more target.", { pierce: 1 }],
    ),
    tier(
      ["Absolute Zero", "Every 5th volley deals triple damage.", { every: [5, 3] }],
      ["Hailstorm", "30% chance to fire an extra shot.", { extra: 0.3 }],
    ),
  ],
  solar: [
    tier(
      ["Sun Core", "+15% damage.", { dmg: 1.15 }],
      ["Flare", "Hits burn for 20% damage per second (2 s).", { burn: 0.2 }],
    ),
    tier(
      ["Corona", "Hits splash 30% damage around (2 m).", { splash: [2, 0.3] }],
      ["Solar Wind", "Shots fly 25% faster and steer harder.", { speed: 1.25, homing: 1.3 }],
    ),
    tier(
      ["Supernova", "Every 6th volley deals triple damage.", { every: [6, 3] }],
      ["Sunfire", "+12% fire rate.", { rate: 1.12 }],
    ),
  ],
  void: [
    tier(["Void Edge", "+15% damage.", { dmg: 1.15 }], ["Rift", "Shots go through 1 more target.", { pierce: 1 }]),
    tier(
      ["Gravity Well", "Hits slow meteors by 25%.", { slow: 0.25 }],
      ["Entropy", "Hits burn for 15% damage per second (2 s).", { burn: 0.15 }],
    ),
    tier(
      ["Singularity", "+35% damage on bosses and special meteors.", { elite: 1.35 }],
      ["Echo", "Hits jump to 2 more meteors.", { chain: 2 }],
    ),
  ],
  nova: [
    tier(["Starfire", "+12% damage.", { dmg: 1.12 }], ["Quick Nova", "+10% fire rate.", { rate: 1.1 }]),
    tier(
      ["Fragmenting", "Hits splash 30% damage around (1.5 m).", { splash: [1.5, 0.3] }],
      ["Stellar Seekers", "Shots steer much harder.", { homing: 1.6 }],
    ),
    tier(
      ["Big Bang", "Every 5th volley deals triple damage.", { every: [5, 3] }],
      ["Constellation", "Hits jump to 1 more meteor, +8% critical chance.", { chain: 1, crit: 0.08 }],
    ),
  ],
};
