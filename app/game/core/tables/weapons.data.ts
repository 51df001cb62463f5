/**
 * The guns at level 1. A new row here makes the compiler ask for the gun's sounds, looks, bonus and turret. Save
 * files store the ids, so an id never changes.
 */

/** Weapon levels at which a gun's bonus gets stronger, and at which its looks improve. */
export const GUN_MILESTONES = { strongBonus: 5, markTwo: 10, markThree: 25 } as const;

export interface WeaponRow<Id extends string = WeaponId> {
  id: Id;
  name: string;
  /** Purpose, look and bonus, in one or two words. */
  role: string;
  style: string;
  bonus: string;
  /** Describes the bonus, and its stronger form. The numbers are in `combat/weapons/gun-bonuses.data.ts`. */
  bonusText: readonly [string, string];
  description: string;
  /** Coins. Levels of an expensive gun cost more, too. */
  cost: number;
  /** Damage of one shot to ships. */
  damage: number;
  /** Factor on its damage to meteors. */
  virizaDamageMultiplier: number;
  /** Milliseconds between two volleys. */
  fireRate: number;
  /** Maximum shots per second, including all bonuses. */
  rateCap: number;
  /** Units per step. */
  speed: number;
  /** Shots per volley. */
  shots: number;
  /** Sideways offset between the shots of a volley. */
  spread: number;
  color: number;
  accent: number;
  /** Only for the console: the look of its shots, which has the gun's id. */
  shape: Id;
}

const ROWS = [
  {
    id: "pulse",
    name: "Pulse Blaster",
    role: "Starter",
    style: "Twin barrels, alternating",
    bonus: "Momentum",
    bonusText: [
      "Each kill gives +4% fire rate for 3 s (stacks 5 times).",
      "Each kill gives +6% fire rate for 3 s (stacks 6 times).",
    ],
    description: "Two short barrels firing cyan bolts in turn. Reliable and fast.",
    cost: 0,
    damage: 0.58,
    virizaDamageMultiplier: 1.35,
    fireRate: 378,
    rateCap: 5,
    speed: 0.19,
    shots: 1,
    spread: 0,
    color: 0x49f5ff,
    accent: 0xffffff,
  },
  {
    id: "spark",
    name: "Spark Gatling",
    role: "Spin-up",
    style: "Rotating barrels",
    bonus: "Spin-up",
    bonusText: [
      "Keep firing to spin the barrels: up to +120% fire rate.",
      "Keep firing to spin the barrels: up to +150% fire rate.",
    ],
    description: "Six rotating barrels. Slow to start, a storm of sparks once spun up.",
    cost: 480,
    damage: 0.484,
    virizaDamageMultiplier: 1.24,
    fireRate: 440,
    rateCap: 6.25,
    speed: 0.2,
    shots: 1,
    spread: 0,
    color: 0xfff27a,
    accent: 0xff9b42,
  },
  {
    id: "rail",
    name: "Rail Lance",
    role: "Piercer",
    style: "Near-instant streaks",
    bonus: "Overpenetration",
    bonusText: [
      "Shots pierce every meteor in their path. +35% damage to bosses.",
      "Shots pierce every meteor in their path. +50% damage to bosses.",
    ],
    description: "Magnetic rails launch razor-thin streaks that go straight through.",
    cost: 960,
    damage: 1.761,
    virizaDamageMultiplier: 1.2,
    fireRate: 757,
    rateCap: 2.5,
    speed: 0.34,
    shots: 1,
    spread: 0,
    color: 0xbfd6ff,
    accent: 0x49f5ff,
  },
  {
    id: "tri",
    name: "Tri-Burst",
    role: "Burst",
    style: "3-round chevron bursts",
    bonus: "Finisher",
    bonusText: ["The 3rd shot of every burst deals double damage.", "The 3rd shot of every burst deals triple damage."],
    description: "Three barrels fire fan-shaped bursts. Great against crowded skies.",
    cost: 1560,
    damage: 1.055,
    virizaDamageMultiplier: 1.22,
    fireRate: 1514,
    rateCap: 3.75,
    speed: 0.2,
    shots: 3,
    spread: 0.11,
    color: 0xffa31a,
    accent: 0xfff2a8,
  },
  {
    id: "plasma",
    name: "Plasma Repeater",
    role: "Splash",
    style: "Glowing plasma orbs",
    bonus: "Splash",
    bonusText: [
      "Orbs burst on impact and hit nearby meteors (medium radius).",
      "Orbs burst on impact and hit nearby meteors (large radius).",
    ],
    description: "A pressurised chamber spits green plasma that splashes on impact.",
    cost: 2340,
    damage: 1.085,
    virizaDamageMultiplier: 1.3,
    fireRate: 505,
    rateCap: 3.75,
    speed: 0.17,
    shots: 1,
    spread: 0,
    color: 0x3dff8a,
    accent: 0xb6ffd2,
  },
  {
    id: "laser",
    name: "Laser Needle",
    role: "Focus",
    style: "Continuous beam",
    bonus: "Focus",
    bonusText: [
      "Damage ramps up to +60% while you stay on the same target.",
      "Damage ramps up to +90% while you stay on the same target.",
    ],
    description: "A focusing lens fires a near-continuous red beam.",
    cost: 3300,
    damage: 0.692,
    virizaDamageMultiplier: 1.35,
    fireRate: 303,
    rateCap: 6.25,
    speed: 0.44,
    shots: 1,
    spread: 0,
    color: 0xff4d4d,
    accent: 0xfff2a8,
  },
  {
    id: "frost",
    name: "Cryo Spray",
    role: "Control",
    style: "Ice shard spray",
    bonus: "Shatter",
    bonusText: [
      "Slows meteors. Every 3rd hit shatters them for 90% bonus damage.",
      "Slows meteors. Every 3rd hit shatters them for 130% bonus damage.",
    ],
    description: "Sprays sharp ice crystals that slow and shatter meteors.",
    cost: 4500,
    // biome-ignore lint/suspicious/noApproximativeNumericConstant: a damage value, not 1/√2
    damage: 0.707,
    virizaDamageMultiplier: 1.2,
    fireRate: 378,
    rateCap: 5,
    speed: 0.22,
    shots: 1,
    spread: 0,
    color: 0x9ee7ff,
    accent: 0xffffff,
  },
  {
    id: "solar",
    name: "Solar Twin",
    role: "Blast",
    style: "Twin golden bolts",
    bonus: "Sunfire",
    bonusText: [
      "Fiery blasts on impact. Every kill repairs the carrier (+1).",
      "Fiery blasts on impact. Every kill repairs the carrier (+2).",
    ],
    description: "Two golden barrels charged by a solar disc. Burns and repairs.",
    cost: 6000,
    damage: 1.192,
    virizaDamageMultiplier: 1.24,
    fireRate: 378,
    rateCap: 5,
    speed: 0.2,
    shots: 1,
    spread: 0,
    color: 0xff9b42,
    accent: 0xfff27a,
  },
  {
    id: "void",
    name: "Void Splitter",
    role: "Chain",
    style: "Dark prisms",
    bonus: "Split",
    bonusText: [
      "Each hit splits into 3 shards that strike nearby meteors (30% damage).",
      "Each hit splits into 3 shards that strike nearby meteors (45% damage).",
    ],
    description: "A dark prism fires shots that split when they hit.",
    cost: 8100,
    damage: 1.534,
    virizaDamageMultiplier: 1.18,
    fireRate: 605,
    rateCap: 3.125,
    speed: 0.23,
    shots: 1,
    spread: 0,
    color: 0x8c7dff,
    accent: 0xff8bd1,
  },
  {
    id: "nova",
    name: "Nova Storm",
    role: "Endgame",
    style: "Triple storm barrels",
    bonus: "Nova",
    bonusText: [
      "Every 10 volleys a shockwave sweeps the sky around the target.",
      "Every 8 volleys a shockwave sweeps the sky around the target.",
    ],
    description: "Three barrels around a nova core. The final word of the arsenal.",
    cost: 10800,
    damage: 1.457,
    virizaDamageMultiplier: 1.2,
    fireRate: 1514,
    rateCap: 3.75,
    speed: 0.25,
    shots: 3,
    spread: 0.035,
    color: 0xffffff,
    accent: 0xffd34f,
  },
] as const satisfies readonly Omit<WeaponRow<string>, "shape">[];

export type WeaponId = (typeof ROWS)[number]["id"];

export const WEAPONS: readonly WeaponRow[] = ROWS.map((row) => ({ ...row, shape: row.id }));

export const WEAPON_IDS: readonly WeaponId[] = ROWS.map(({ id }) => id);

/**
 * The gun with this id, or the first gun for an unknown id: save files, other pilots and the console may send any text.
 */
export const toWeaponId = (id: string): WeaponId => WEAPON_IDS.find((known) => known === id) ?? ROWS[0].id;
