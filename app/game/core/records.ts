/**
 * The records of everything that lives in a run: meteors, ships, shots, coins,
 * mines, effects and the small records that several rooms share. Rooms add the
 * fields that they own by declaration merging.
 *
 * Lengths are world units, speeds and velocities world units per simulation
 * step, lives simulation steps, colours 24-bit numbers, times milliseconds on
 * the game's clock. A time field ends in At or Until: a menu pause moves
 * exactly those forward.
 */
import type { Group, Mesh, Object3D, Vector3 } from "three";
import type { BossProfile, EnemyRole, TacticalBehavior, VirizaSkinRow } from "./tables";

// ---- What can be shot -------------------------------------------------------

/** What a meteor, an enemy ship and a deck mine have in common as a target. */
export interface CombatTargetBase {
  /** The look; its position is the target's position. */
  mesh: Group;
  /** Collision radius. */
  radius: number;
  /** May be fractional; 0 or less means destroyed. */
  health: number;
  maxHealth: number;
  isBoss?: boolean;
  color?: number;
  /** Child of `mesh`. */
  healthBar?: Group;
  healthBarVisibleUntil?: number;

  /** More damage taken and preferred by the targeting until then. */
  statusExposedUntil?: number;
  /** Slowed until then. */
  statusSuppressedUntil?: number;
  lastStaggerAt?: number;

  /** Last sample of the velocity estimate that shots lead by. */
  combatSamplePosition?: Vector3;
  combatSampleAt?: number;
  combatVelocityEstimate?: Vector3;
}

/** What the pilot's guns may aim at. */
export type CombatTarget = VirizaRecord | EnemyRecord | GroundHazardRecord;

/** A falling meteor. */
export interface VirizaRecord extends CombatTargetBase {
  type: "viriza";
  healthBar: Group;
  /** An ordinary meteor shows its bar only for a while after a hit. */
  healthBarVisibleUntil: number;
  /** Downward movement. */
  speed: number;
  /** Movement along x. */
  drift: number;
  bornAt: number;
  isBoss: boolean;
  /** Last spark of the trail; Infinity stops the sparks. */
  lastVisualSparkAt?: number;
  /** Its impact on the deck was dealt with: it counts once. */
  carrierImpactResolved?: boolean;
}

/** A meteor's look, under `virizaVisual` in its mesh's user data. Whoever gives it other colours writes them here. */
export interface VirizaVisual {
  /** The rock tumbles; the mesh round it never turns. */
  rock: Mesh;
  skin: VirizaSkinRow;
  /** Colour of its flames, and of their hottest part. */
  trailColor: number;
  secondaryColor: number;
  /** Sets this meteor's flicker off from the others'. */
  phase: number;
}

/** A raider or the sector boss. */
export interface EnemyRecord extends CombatTargetBase {
  /** Ships carry none; it tells them from meteors and mines. */
  type?: undefined;
  healthBar: Group;
  isBoss: boolean;
  role: EnemyRole;
  /** Null for a raider. */
  bossProfile: BossProfile | null;
  /** A boss's volley and shot look; empty for a raider. */
  projectileStyle: BossProfile["projectile"] | "";
  /** A boss's phase, 1 to 3; raiders stay at 1. */
  phase: number;
  lastRoleActionAt: number;
  /** Radians round the deck's centre. */
  orbitAngle: number;
  orbitRadius: number;
  /** The orbit it returns to. */
  baseOrbitRadius: number;
  /** Offsets its movement waves, in radians. */
  strafePhase: number;
  nextManeuverAt: number;
  /** Added to the point it flies to. */
  maneuverVector: Vector3;
  /** Knock-back of the last hit. */
  reactionVelocity: Vector3;
  hitReactUntil: number;
  hitReactColor: number;
  tacticalBehavior: TacticalBehavior;
  /** Flank side. */
  tacticalSide: -1 | 1;
  /** Radians per step; the sign is the direction. */
  orbitSpeed: number;
  nextShotAt: number;
  /** Colour of its shots, particles and rings. */
  color: number;
  /** The `nextShotAt` that the boss warning was last given for. */
  warningForShotAt?: number;
  /** Its affinity notice is quiet until then. */
  affinityNoticeUntil?: number;
  userData?: EnemyUserData;
}

export interface EnemyUserData {
  /** Scale at rest. */
  virizaBossBaseScale?: Vector3;
}

export type GroundHazardType = "plasmaMine" | "gravitySaw" | "radioactiveResidue";

/** A mine or another hazard lying on the deck. */
export interface GroundHazardRecord extends CombatTargetBase {
  type: GroundHazardType;
  /** It cannot go off by contact before this time. */
  armedAt: number;
  /** 2.4 when absent. */
  blastRadius?: number;
  color: number;
  bornAt: number;
}

// ---- Shots ------------------------------------------------------------------

/** A weapon's role and its bonus numbers; a missing number does not apply. */
export interface WeaponIdentity {
  role: string;
  /** Added share of the damage to bosses. */
  bonusBossDamage?: number;
  pierceBonus?: number;
  /** Strength of the splash round a hit. */
  splash?: number;
}

export type ProjectileTargetKind = "enemy" | "viriza" | "mine";

/** Where a shot's way first meets a target. */
export interface ProjectileCollision {
  target: CombatTarget | null;
  kind: ProjectileTargetKind;
  /** Share of the step's way, 0 to 1; Infinity without a hit. */
  time: number;
}

/** One shot of the pilot's guns. Its mesh flies along its local +z. */
export interface PlayerProjectileRecord {
  mesh: Group;
  velocity: Vector3;
  /** Damage to ships; mines take 1.4 times this. */
  damage: number;
  /** Damage to meteors. */
  virizaDamage: number;
  /** How many more targets it may pass through. */
  pierce: number;
  /** What it has hit already; it never hits or follows these again. */
  hitTargets: Set<CombatTarget>;
  life: number;
  radius: number;
  color: number;
  /** What it homes on. */
  target: CombatTarget | null;
  /** Share of the wanted direction taken over each step. */
  homing: number;
  weaponId: string;
  identity: WeaponIdentity;
  /** Radians about the flight direction. */
  roll: number;
  /** Start and end of the present step's way. */
  previousPosition: Vector3;
  segmentEndPosition: Vector3;
  collisionResult: ProjectileCollision;
}

/** What a hit came from, as far as the damage rules ask: a weapon by id, or a shot. */
export interface WeaponSource {
  weaponId?: string;
  weapon?: { id: string };
}

/** A raider's bolt or a boss's shot. */
export interface EnemyProjectileRecord {
  mesh: Group;
  velocity: Vector3;
  damage: number;
  radius: number;
  life: number;
  color: number;
  /** The boss's shot style; empty for a raider's bolt. */
  style: string;
  /** Phase of the enemy when it fired. */
  phase: number;
  /** Radians about the flight direction. */
  roll: number;
  /** Last puff of a missile. */
  lastSmokeAt?: number;
}

/** What hurt the ship or the carrier. */
export type DamageSource = CombatTarget | EnemyProjectileRecord;

/** What a hit does once criticals, affinity and states are counted in. */
export interface CombatDamage {
  /** To the nearest hundredth. */
  damage: number;
  critical: boolean;
  /** Colour of the feedback. */
  color: number;
  affinity: "weakness" | "resistance" | "neutral" | "shield";
}

/** The target that the guns take, and how urgent it is. */
export interface TargetChoice {
  item: CombatTarget;
  /** May be -Infinity for a locked target out of range. */
  priority: number;
}

// ---- Rewards on the deck ----------------------------------------------------

export interface CoinRecord {
  mesh: Group;
  /** Pick-up radius, added to the ship's. */
  radius: number;
}

export type SupportPickupType = "repair" | "armor" | "coolant";

/** A capsule that repairs, armours or cools. */
export interface SupportPickupRecord {
  mesh: Group;
  type: SupportPickupType;
  /** Pick-up radius, added to the ship's. */
  radius: number;
  color: number;
  life: number;
}

// ---- Effects ----------------------------------------------------------------

/** One short-lived effect with a mesh of its own, stepped with the simulation. Plain ones belong into the particle pools. */
export interface ParticleRecord {
  mesh: Object3D;
  velocity?: Vector3;
  life: number;
  /** Opacity fades with `life` / `initialLife`. */
  initialLife?: number;
  /** Radians per step about x; 0.7 of it about z. */
  spin?: number;
  /** Added to the scale each step. */
  scaleGrowth?: number;
  /** Opacity at full life; filled on the first step. */
  baseOpacity?: number;
  /** Drop it at the next step. */
  __dead?: boolean;
}

// ---- The run ----------------------------------------------------------------

/** The running sector anomaly. */
export interface DangerEventRecord {
  id: string;
  name: string;
  description: string;
  color: number;
  /** Milliseconds. */
  duration: number;
  startedAt: number;
  endsAt: number;
  /** Last repair pulse of the shield current. */
  lastPulseAt?: number;
}

/** The pause behind the reward overlay. */
export interface RewardPauseRecord {
  /** After a wave or after a sector. */
  type: "wave" | "level";
  /** A menu pause leaves it alone. */
  createdAt: number;
}

/** The sector's directive: a side goal that pays coins. */
export interface MissionObjective {
  id: string;
  name: string;
  description: string;
  reward: number;
  target: number;
  /** Run counters when it was given. */
  startCoins: number;
  startEnemies: number;
  startVirizas: number;
  completed: boolean;
}

/** What the present wave asks for. */
export interface WavePlan {
  /** Meteors to shoot down in the air. */
  regularTarget: number;
  /** Raiders to destroy. */
  enemyTarget: number;
  boss: boolean;
  /** All of it, the boss as 1. */
  totalTarget: number;
}

/** How far the present wave is. */
export interface WaveProgress {
  virizaTarget: number;
  enemyTarget: number;
  bossRequired: boolean;
  /** Enemy ships alive. */
  remainingEnemies: number;
  virizaKills: number;
  regularEnemyKills: number;
  bossKillsNeeded: number;
  bossKilled: boolean;
  totalRequired: number;
  totalDone: number;
  meteorsComplete: boolean;
  enemiesComplete: boolean;
  /** Also true without a boss. */
  bossComplete: boolean;
  objectivesComplete: boolean;
  /** Every goal met and no enemy left. */
  complete: boolean;
}

/** The sector as the health and speed formulas see it. */
export interface SectorDifficulty {
  /** Counted from 1. */
  sector: number;
  postSectorSix: number;
  rawLateIndex: number;
  /** 0 to 5. */
  earlyIndex: number;
  /** Grows ever more slowly from sector 7 on. */
  lateIndex: number;
}

/** One row of the online scoreboard, checked. */
export interface ScoreboardPlayer {
  name: string;
  score: number;
  /** Counted from 1. */
  sector: number;
  wave: number;
  weapon: string;
  combo: number;
  pilotLevel: number;
  daily: string;
  status: "online" | "away" | "offline";
}

// ---- The ship's abilities -----------------------------------------------------

/**
 * Bonuses by name. Names ending in Multiplier and `autoCooldown`, `damageReduction`,
 * `carrierRepair` and `heatPenalty` multiply (missing: 1); all others add (missing: 0).
 */
export interface Modifiers {
  [key: string]: number | undefined;
  fireRateMultiplier?: number;
  damageMultiplier?: number;
  virizaDamageMultiplier?: number;
  bossDamageMultiplier?: number;
  /** Factor on the fall speed of meteors. */
  slowMultiplier?: number;
  hazardSlowMultiplier?: number;
  /** Factor on the ship's speed. */
  speedMultiplier?: number;
  armorMultiplier?: number;
  hullMultiplier?: number;
  coinMultiplier?: number;
  scoreMultiplier?: number;
  carrierRepair?: number;
  damageReduction?: number;
  autoCooldown?: number;
  heatPenalty?: number;
  heatCooling?: number;
  extraShots?: number;
  pierceBonus?: number;
  coinBonus?: number;
  /** Share of hits evaded, 0 to 1. */
  evadeChance?: number;
  magnetBonus?: number;
}

/** The ship's passives and its auto-cast boost; it belongs to one ship. */
export interface ShipAbilityState {
  heroId: string;
  lastAutoCastAt: number;
  lastPassiveTickAt: number;
  /** End of the running boost; 0 = none. */
  activeUntil: number;
  activeName: string;
  activeBoost: Modifiers;
  lastNoticeAt: number;
}

/** The ability that the pilot fires (key 1). One record for the life of the page. */
export interface UniversalAbilityState {
  activeUntil: number;
  /** Ready from then on; 0 = ready. */
  cooldownUntil: number;
  /** Last activation; 0 before the first. */
  startedAt: number;
  heroId: string;
  currentAbilityId: string;
  /** Last tick of a built-in ability. */
  tickAt: number;
}

/** A ship's ability, ready to use. */
export interface ShipAbility {
  id: string;
  name: string;
  description: string;
  /** Milliseconds from one activation to the next, the active window included. */
  cooldown: number;
  /** Milliseconds of the active window. */
  duration: number;
  color?: number;
  /** Name of the button's icon. */
  icon?: string;
  /** Holds during the active window. */
  boost?: Modifiers;
  activate?(now: number): void;
  /** Runs on every step of the active window. */
  tick?(now: number): void;
}
