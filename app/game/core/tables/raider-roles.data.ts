/** The roles of enemy ships: what sets each apart in hull, light, flight and fire. A missing field is as for all others. */

export type EnemyRole =
  | "fighter"
  | "sniper"
  | "shield"
  | "mineLayer"
  | "charger"
  | "support"
  | "kamikaze"
  | "carrierHunter"
  | "shieldRaider"
  | "empRaider"
  /** The sector boss. */
  | "command";

export type TacticalBehavior =
  | "commandPressure"
  | "retreatingSniper"
  | "pressureCharge"
  | "allySupport"
  | "guardAnchor"
  | "flanker"
  | "crossfire"
  | "retreatOnLowHull";

/** The lights round a raider's hull. */
export type RoleMarks = "fin" | "lance" | "bubble" | "pods" | "horns" | "relay";

/** A value that swings: its least, what it gains at most, and how fast, in radians per ms. */
export type Swing = readonly [least: number, gain?: number, pace?: number];

export interface EnemyRoleRow {
  /** The ship whose hull it wears. */
  hull: string;
  /** Colour of its lights. A role without one takes the sector's ring colour, a boss its own. */
  accent?: number;
  marks?: RoleMarks;
  /** The hull says enough by itself; only a plain one wears the marks. */
  hasTellingHull?: boolean;
  /** The line of light that shows where it is heading. */
  line?: { opacity: Swing; length: Swing };

  /** Way of moving. */
  move?: "strafe" | "kite" | "guard" | "weave" | "charge" | "support" | "carrier";
  /** A role without one takes a common one by chance. */
  tactic?: TacticalBehavior;
  /** Radians round the deck per move. */
  orbitSpeed?: number;
  /** It stays in the fight, however hurt. */
  isReckless?: boolean;

  /** Health on top of every raider's. */
  extraHealth?: number;
  /** Milliseconds between two volleys, least and most. */
  shotCooldown?: readonly [number, number];
  /** How far each shot of a volley is turned aside, along the world's x. */
  spreads?: readonly number[];
  /** Speed per step, damage and hit radius. */
  shot?: readonly [speed: number, damage: number, radius: number];
  /** What it does from time to time. */
  action?: "layMine" | "mendAllies";
  /** Weight for the targeting. */
  threat?: number;
}

export const ENEMY_ROLE_MODELS: Readonly<Record<EnemyRole, EnemyRoleRow>> = {
  fighter: {
    hull: "spark",
    accent: 0x28d7ff,
    marks: "fin",
    hasTellingHull: true,
    move: "strafe",
    spreads: [-0.1, 0.1],
    threat: 22,
  },
  sniper: {
    hull: "sentinel",
    accent: 0xffd166,
    marks: "lance",
    line: { opacity: [0.18, 0.35, 0.006], length: [1, 0.45, 0.004] },
    move: "kite",
    tactic: "retreatingSniper",
    shotCooldown: [1700, 2300],
    shot: [0.28, 18, 0.18],
    threat: 52,
  },
  shield: {
    hull: "knight",
    accent: 0x49f5ff,
    marks: "bubble",
    line: { opacity: [0.18], length: [0.45] },
    move: "guard",
    tactic: "guardAnchor",
    extraHealth: 5,
    threat: 30,
  },
  mineLayer: {
    hull: "plasma",
    accent: 0xff7a1a,
    marks: "pods",
    hasTellingHull: true,
    move: "weave",
    action: "layMine",
    threat: 38,
  },
  charger: {
    hull: "scout",
    accent: 0xff4d2e,
    marks: "horns",
    hasTellingHull: true,
    line: { opacity: [0.22, 0.5, 0.012], length: [1] },
    move: "charge",
    tactic: "pressureCharge",
    orbitSpeed: 0.02,
    isReckless: true,
    extraHealth: 2,
    shotCooldown: [1800, 2600],
    threat: 46,
  },
  support: {
    hull: "lunar",
    accent: 0x34d399,
    marks: "relay",
    line: { opacity: [0.25], length: [0.72] },
    move: "support",
    tactic: "allySupport",
    extraHealth: 3,
    action: "mendAllies",
    threat: 34,
  },
  command: { hull: "void", threat: 58 },
  kamikaze: { hull: "phantom", move: "charge" },
  carrierHunter: { hull: "miner", move: "carrier" },
  shieldRaider: { hull: "knight", move: "guard" },
  empRaider: { hull: "void", move: "weave" },
};
