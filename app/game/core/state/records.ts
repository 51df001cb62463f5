/**
 * The types of everything on the field: meteors, enemies, shots, coins, mines and effects, plus a few smaller records
 * of a run. Other folders add the fields that they own, by declaration merging.
 *
 * Units, unless a field says otherwise: lengths are world units, velocities world units per simulation step, lifetimes
 * (`life`) simulation steps, colours 24-bit numbers, angles radians. Times are milliseconds on the game's clock, in
 * fields named …At or …Until: a menu pause moves exactly those forward.
 *
 * "viriza" is the old name for a meteor. It remains in identifiers that the console and save files use.
 */
import type { Group, Mesh, Object3D, Vector3 } from "three";
import type { BossProfile, EnemyRole, HeroId, TacticalBehavior, WeaponId } from "../tables";

// ---- Targets ----------------------------------------------------------------

/** What meteors, enemies and deck mines have in common. */
interface CombatTargetBase {
  /** Its position is the target's position. */
  mesh: Group;
  /** Collision radius. */
  radius: number;
  /** Can be a fraction. The target is destroyed at 0. */
  health: number;
  maxHealth: number;
  isBoss?: boolean;
  color?: number;
  /** Child of `mesh`. */
  healthBar?: Group;
  healthBarVisibleUntil?: number;

  /** Until then it takes more damage, and the guns prefer it. */
  statusExposedUntil?: number;
  /** Until then it is slowed. */
  statusSuppressedUntil?: number;
  lastStaggerAt?: number;

  /** Where the target was when its velocity was last estimated. Guns aim ahead of moving targets. */
  combatSamplePosition?: Vector3;
  combatSampleAt?: number;
  combatVelocityEstimate?: Vector3;
}

/** Anything that the player's guns can aim at. */
export type CombatTarget = VirizaRecord | EnemyRecord | GroundHazardRecord;

/** A falling meteor. */
export interface VirizaRecord extends CombatTargetBase {
  type: "viriza";
  healthBar: Group;
  /** Ordinary meteors only show their health bar for a moment after a hit. */
  healthBarVisibleUntil: number;
  /** Falling speed. */
  speed: number;
  /** Sideways speed along x. */
  drift: number;
  bornAt: number;
  isBoss: boolean;
  /** Its impact on the deck has been handled. It must count only once. */
  carrierImpactResolved?: boolean;
}

/** The parts of a meteor's mesh that effects need, in `mesh.userData.virizaVisual`. */
export interface VirizaVisual {
  /** Only the rock tumbles. The group around it never rotates. */
  rock: Mesh;
  /** Colour of its fire. */
  trailColor: number;
}

/** A raider or a boss. */
export interface EnemyRecord extends CombatTargetBase {
  /** Never set. This tells enemies from meteors and mines. */
  type?: undefined;
  healthBar: Group;
  isBoss: boolean;
  role: EnemyRole;
  /** Null for a raider. */
  bossProfile: BossProfile | null;
  /** Pattern and look of a boss's shots. Empty for a raider. */
  projectileStyle: BossProfile["projectile"] | "";
  /** A boss's phase, 1 to 3. Always 1 for a raider. */
  phase: number;
  lastRoleActionAt: number;
  /** Enemies orbit the centre of the deck. */
  orbitAngle: number;
  orbitRadius: number;
  /** The radius it returns to after a manoeuvre. */
  baseOrbitRadius: number;
  /** Offset of its swaying movement, so that enemies don't sway in sync. */
  strafePhase: number;
  nextManeuverAt: number;
  /** Offset from its orbit while it manoeuvres. */
  maneuverVector: Vector3;
  /** Knockback from the last hit. */
  reactionVelocity: Vector3;
  hitReactUntil: number;
  hitReactColor: number;
  tacticalBehavior: TacticalBehavior;
  /** The side from which it flanks. */
  tacticalSide: -1 | 1;
  /** Radians per step. The sign is the direction. */
  orbitSpeed: number;
  nextShotAt: number;
  /** Colour of its shots and effects. */
  color: number;
  /** The `nextShotAt` of the volley that was last warned about, so that each volley gets one warning. */
  warningForShotAt?: number;
  userData?: EnemyUserData;
}

interface EnemyUserData {
  /** Scale at rest. */
  virizaBossBaseScale?: Vector3;
}

type GroundHazardType = "plasmaMine" | "gravitySaw" | "radioactiveResidue";

/** A mine or another hazard on the deck. */
export interface GroundHazardRecord extends CombatTargetBase {
  type: GroundHazardType;
  /** Touching it before this time is harmless. */
  armedAt: number;
  /** 2.4 by default. */
  blastRadius?: number;
  color: number;
  bornAt: number;
}

// ---- Shots ------------------------------------------------------------------

/** A shot of the player's guns. The mesh points along its local +z. */
export interface PlayerProjectileRecord {
  mesh: Group;
  velocity: Vector3;
  /** Damage to ships; mines take 1.4 times this. */
  damage: number;
  /** Damage to meteors. */
  virizaDamage: number;
  /** How many more targets it can pass through. */
  pierce: number;
  /** Targets that it has already hit. It ignores them from then on. */
  hitTargets: Set<CombatTarget>;
  life: number;
  radius: number;
  color: number;
  /** What it homes on. */
  target: CombatTarget | null;
  /** How strongly it turns towards the target in each step, 0 to 1. */
  homing: number;
  weaponId: WeaponId;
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
  /** The boss's `projectileStyle`. Empty for a raider's bolt. */
  style: string;
  /** The enemy's phase when it fired. */
  phase: number;
  /** Radians about the flight direction. */
  roll: number;
  /** When a missile last left a puff of smoke. */
  lastSmokeAt?: number;
}

/** Anything that can damage the ship or the carrier. */
export type DamageSource = CombatTarget | EnemyProjectileRecord;

// ---- Pickups ----------------------------------------------------------------

export interface CoinRecord {
  mesh: Group;
  /** Pick-up radius, added to the ship's. */
  radius: number;
}

export type SupportPickupType = "repair" | "armor";

/** A capsule that repairs the hull or the armor. */
export interface SupportPickupRecord {
  mesh: Group;
  type: SupportPickupType;
  /** Pick-up radius, added to the ship's. */
  radius: number;
  color: number;
  life: number;
}

// ---- Effects ----------------------------------------------------------------

/** A short-lived effect with its own mesh. For ordinary particles use the pools in engine/effects/particles.ts. */
export interface ParticleRecord {
  mesh: Object3D;
  velocity?: Vector3;
  life: number;
  /** The opacity fades with `life / initialLife`. */
  initialLife?: number;
  /** Rotation per step around x. Around z it is 0.7 of that. */
  spin?: number;
  /** Added to the scale in each step. */
  scaleGrowth?: number;
  /** Opacity at the start. Set in the first step. */
  baseOpacity?: number;
  /** Removes it in the next step. */
  __dead?: boolean;
}

// ---- The run ----------------------------------------------------------------

/** The active sector anomaly. */
export interface DangerEventRecord {
  id: string;
  name: string;
  description: string;
  color: number;
  /** Milliseconds. */
  duration: number;
  startedAt: number;
  endsAt: number;
  /** When the shield current last repaired the carrier. */
  lastPulseAt?: number;
}

/** A checkpoint: the run is paused, and the player picks rewards. */
export interface RewardPauseRecord {
  /** After a wave or after a sector. */
  type: "wave" | "level";
  /** Not moved by a menu pause. */
  createdAt: number;
}

/** The sector's directive: an optional goal that pays coins. */
export interface MissionObjective {
  id: string;
  name: string;
  description: string;
  reward: number;
  target: number;
  /** The run's counters when the directive began. */
  startCoins: number;
  startEnemies: number;
  startVirizas: number;
  completed: boolean;
}

/** What must be destroyed to clear the wave. */
export interface WavePlan {
  /** Meteors, before they hit the deck. */
  regularTarget: number;
  /** Raiders. */
  enemyTarget: number;
  boss: boolean;
  /** The sum. A boss counts as 1. */
  totalTarget: number;
}

// ---- The ship's abilities -----------------------------------------------------

/**
 * Bonuses by name. Those named …Multiplier are factors, and so are `autoCooldown`, `damageReduction`,
 * `carrierDamageReduction`, `carrierRepair` and `heatPenalty`: several multiply, and a missing one is 1. All others add
 * up, and a missing one is 0. `addBonuses()` in lookups.ts combines them.
 */
export interface Modifiers {
  [key: string]: number | undefined;
  fireRateMultiplier?: number;
  damageMultiplier?: number;
  virizaDamageMultiplier?: number;
  bossDamageMultiplier?: number;
  /** On the falling speed of meteors. */
  slowMultiplier?: number;
  /** Has no effect, because deck hazards don't move. */
  hazardSlowMultiplier?: number;
  /** On the ship's speed. */
  speedMultiplier?: number;
  armorMultiplier?: number;
  hullMultiplier?: number;
  coinMultiplier?: number;
  scoreMultiplier?: number;
  carrierRepair?: number;
  damageReduction?: number;
  autoCooldown?: number;
  /** Have no effect in the fight, because guns don't overheat. */
  heatPenalty?: number;
  heatCooling?: number;
  extraShots?: number;
  pierceBonus?: number;
  coinBonus?: number;
  /** Chance to evade a hit, 0 to 1. */
  evadeChance?: number;
  magnetBonus?: number;
}

/** Timers of a ship's passive abilities and its auto-cast. Another ship starts with new ones. */
export interface ShipAbilityState {
  heroId: HeroId;
  lastAutoCastAt: number;
  lastPassiveTickAt: number;
  /** End of the active boost. */
  activeUntil: number;
  activeName: string;
  activeBoost: Modifiers;
}
