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
import type { BossProfile, EnemyRole, TacticalBehavior } from "../tables";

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
  /** Its impact on the deck was dealt with: it counts once. */
  carrierImpactResolved?: boolean;
}

/** A meteor's look, under `virizaVisual` in its mesh's user data. */
export interface VirizaVisual {
  /** The rock tumbles; the mesh round it never turns. */
  rock: Mesh;
  /** Colour of its fire. */
  trailColor: number;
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
  /** Radians about the flight direction. */
  roll: number;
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

// ---- Rewards on the deck ----------------------------------------------------

export interface CoinRecord {
  mesh: Group;
  /** Pick-up radius, added to the ship's. */
  radius: number;
}

export type SupportPickupType = "repair" | "armor";

/** A capsule that repairs or armours. */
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

// ---- The ship's abilities -----------------------------------------------------

/**
 * Bonuses by name. Names ending in Multiplier and `autoCooldown`, `damageReduction`,
 * `carrierDamageReduction`, `carrierRepair` and `heatPenalty` multiply (missing: 1); all others add (missing: 0).
 */
export interface Modifiers {
  [key: string]: number | undefined;
  fireRateMultiplier?: number;
  damageMultiplier?: number;
  virizaDamageMultiplier?: number;
  bossDamageMultiplier?: number;
  /** Factor on the fall speed of meteors. */
  slowMultiplier?: number;
  /** Changes nothing: what lies on the deck does not move. */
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
  /** Change nothing in the fight: guns never heat up. */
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
}
