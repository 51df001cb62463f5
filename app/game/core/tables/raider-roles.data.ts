/** The roles of enemy ships. A missing field has the same value as for other enemies. */
import type { HeroId } from "./ships.data";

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

/** Shapes that mark a raider's role if its hull doesn't show it. */
export type RoleMarks = "fin" | "lance" | "bubble" | "pods" | "horns" | "relay";

/** A value that rises and falls. `speed` is in radians per ms. */
export type Wave = readonly [min: number, amplitude?: number, speed?: number];

/** Hulls that only raiders have. */
export type RaiderHull = "kamikaze" | "carrierHunter" | "shieldRaider" | "empRaider";

export interface EnemyRoleRow {
  // ---- Looks
  hull: HeroId | RaiderHull;
  /** Colour of its lights. By default the sector's `ring` colour; bosses have their own. */
  accent?: number;
  marks?: RoleMarks;
  /** The hull is distinct enough. The marks are only shown if the hull is missing. */
  hasDistinctHull?: boolean;
  /** A line of light in its flight direction. `turn` makes the line rotate by this angle per step. */
  line?: { opacity: Wave; length: Wave; turn?: number };
  /** Colour of the line and of the name. By default `accent`. */
  nameColor?: number;
  /** Its width pulsates slightly. */
  pulsates?: true;

  // ---- Movement
  move?: "strafe" | "kite" | "guard" | "weave" | "charge" | "support" | "carrier";
  /** By default a random common one. */
  tactic?: TacticalBehavior;
  /** Radians per step around the centre of the deck. */
  orbitSpeed?: number;
  /** It doesn't retreat at low health. */
  isReckless?: boolean;
  /** It constantly drifts towards the player's ship. */
  followsShip?: boolean;

  // ---- Strength
  /** For rare roles: the first sector (from 1) in which it spawns, and its share of all raiders there. */
  spawns?: { from: number; share: number };
  /** Added to the usual health. */
  extraHealth?: number;
  healthFactor?: number;
  /** Factor on the collision radius. */
  radiusFactor?: number;
  /** How much the player's guns prefer it as a target. */
  threat?: number;

  // ---- Shots and actions
  /** Shortest and longest time between two volleys. */
  shotCooldownMs?: readonly [min: number, max: number];
  /** Time until its first volley. */
  firstShotMs?: number;
  /** By default the sector's `accent` colour. */
  shotColor?: number;
  /** One shot for each entry, turned aside by this much along x. */
  spreads?: readonly number[];
  shot?: readonly [speed: number, damage: number, radius: number];
  action?: "layMine" | "repairAllies" | "reinforceAllies" | "jamGuns";
}

export const ENEMY_ROLE_MODELS: Readonly<Record<EnemyRole, EnemyRoleRow>> = {
  fighter: {
    hull: "spark",
    accent: 0x28d7ff,
    marks: "fin",
    hasDistinctHull: true,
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
    shotCooldownMs: [1700, 2300],
    shot: [0.28, 18, 0.18],
    threat: 52,
  },
  shield: {
    hull: "knight",
    accent: 0x49f5ff,
    marks: "bubble",
    line: { opacity: [0.18], length: [0.45], turn: -0.018 },
    pulsates: true,
    move: "guard",
    tactic: "guardAnchor",
    extraHealth: 5,
    threat: 30,
  },
  mineLayer: {
    hull: "plasma",
    accent: 0xff7a1a,
    marks: "pods",
    hasDistinctHull: true,
    move: "weave",
    action: "layMine",
    threat: 38,
  },
  charger: {
    hull: "scout",
    accent: 0xff4d2e,
    marks: "horns",
    hasDistinctHull: true,
    line: { opacity: [0.22, 0.5, 0.012], length: [1], turn: 0.045 },
    move: "charge",
    tactic: "pressureCharge",
    orbitSpeed: 0.02,
    isReckless: true,
    extraHealth: 2,
    shotCooldownMs: [1800, 2600],
    threat: 46,
  },
  support: {
    hull: "lunar",
    accent: 0x34d399,
    marks: "relay",
    line: { opacity: [0.25], length: [0.72], turn: 0.026 },
    pulsates: true,
    move: "support",
    tactic: "allySupport",
    extraHealth: 3,
    action: "repairAllies",
    threat: 34,
  },
  command: { hull: "void", threat: 58 },
  kamikaze: {
    hull: "kamikaze",
    accent: 0xff2d2d,
    shotColor: 0xff2d2d,
    move: "charge",
    orbitSpeed: 0.0231,
    followsShip: true,
    spawns: { from: 4, share: 0.06 },
    healthFactor: 0.72,
    radiusFactor: 0.92,
  },
  carrierHunter: {
    hull: "carrierHunter",
    accent: 0xff7a1a,
    shotColor: 0xff7a1a,
    move: "carrier",
    spawns: { from: 7, share: 0.05 },
    healthFactor: 1.08,
  },
  shieldRaider: {
    hull: "shieldRaider",
    accent: 0x7df9ff,
    shotColor: 0x7df9ff,
    move: "guard",
    spawns: { from: 9, share: 0.05 },
    healthFactor: 1.16,
    action: "reinforceAllies",
  },
  empRaider: {
    hull: "empRaider",
    accent: 0xbd7dff,
    shotColor: 0xbd7dff,
    move: "weave",
    spawns: { from: 12, share: 0.04 },
    firstShotMs: 500,
    action: "jamGuns",
  },
};
