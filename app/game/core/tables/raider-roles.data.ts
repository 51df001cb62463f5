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
  /** The hull that it wears: a ship's, or one of the raiders' own. */
  hull: string;
  /** Colour of its lights. A role without one takes the sector's ring colour, a boss its own. */
  accent?: number;
  marks?: RoleMarks;
  /** The hull says enough by itself; only a plain one wears the marks. */
  hasTellingHull?: boolean;
  /** The line of light that shows where it is heading; it turns round itself by so many radians a step. */
  line?: { opacity: Swing; length: Swing; turn?: number };
  /** Colour of that line and of its name, where they are not as its lights. */
  nameColor?: number;
  /** It grows a little wider and narrower all the time. */
  breathes?: true;

  /** Way of moving. */
  move?: "strafe" | "kite" | "guard" | "weave" | "charge" | "support" | "carrier";
  /** A role without one takes a common one by chance. */
  tactic?: TacticalBehavior;
  /** Radians round the deck per move. */
  orbitSpeed?: number;
  /** It stays in the fight, however hurt. */
  isReckless?: boolean;
  /** It keeps drifting to the pilot's ship, wherever its course leads. */
  isDrawnToShip?: boolean;

  /** The first sector, from 1, in which it comes by chance, and its share of all raiders there. Others share the rest. */
  comes?: readonly [sector: number, share: number];

  /** Health on top of every raider's. */
  extraHealth?: number;
  /** Factors on its health and on the radius within which it is hit. */
  toughness?: number;
  bulk?: number;
  /** Milliseconds between two volleys, least and most. */
  shotCooldown?: readonly [number, number];
  /** Milliseconds to its first volley. */
  firstShot?: number;
  /** Colour of its shots; others wear the sector's. */
  shotColor?: number;
  /** How far each shot of a volley is turned aside, along the world's x. */
  spreads?: readonly number[];
  /** Speed per step, damage and hit radius. */
  shot?: readonly [speed: number, damage: number, radius: number];
  /** What it does from time to time. */
  action?: "layMine" | "mendAllies" | "hardenAllies" | "jamGuns";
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
    nameColor: 0xffcf4a,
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
    line: { opacity: [0.18], length: [0.45], turn: -0.018 },
    breathes: true,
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
    line: { opacity: [0.22, 0.5, 0.012], length: [1], turn: 0.045 },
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
    line: { opacity: [0.25], length: [0.72], turn: 0.026 },
    breathes: true,
    move: "support",
    tactic: "allySupport",
    extraHealth: 3,
    action: "mendAllies",
    threat: 34,
  },
  command: { hull: "void", threat: 58 },
  kamikaze: {
    hull: "kamikaze",
    accent: 0xff2d2d,
    shotColor: 0xff2d2d,
    move: "charge",
    orbitSpeed: 0.0231,
    isDrawnToShip: true,
    comes: [4, 0.06],
    toughness: 0.72,
    bulk: 0.92,
  },
  carrierHunter: {
    hull: "carrierHunter",
    accent: 0xff7a1a,
    shotColor: 0xff7a1a,
    move: "carrier",
    comes: [7, 0.05],
    toughness: 1.08,
  },
  shieldRaider: {
    hull: "shieldRaider",
    accent: 0x7df9ff,
    shotColor: 0x7df9ff,
    move: "guard",
    comes: [9, 0.05],
    toughness: 1.16,
    action: "hardenAllies",
  },
  empRaider: {
    hull: "empRaider",
    accent: 0xbd7dff,
    shotColor: 0xbd7dff,
    move: "weave",
    comes: [12, 0.04],
    firstShot: 500,
    action: "jamGuns",
  },
};
