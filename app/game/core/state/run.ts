/**
 * The state of the present run: what begins and ends with it. Times are on the
 * game's clock in milliseconds, 0 meaning "never". A menu pause moves them
 * forward by its length: every field named …At, …Until, …Time or …Since.
 */
import type { Raycaster, Vector2, Vector3 } from "three";
import type { CampaignRoute, RunModule } from "../tables";
import type {
  CoinRecord,
  DangerEventRecord,
  EnemyProjectileRecord,
  EnemyRecord,
  GroundHazardRecord,
  MissionObjective,
  ParticleRecord,
  PlayerProjectileRecord,
  RewardPauseRecord,
  ShipAbilityState,
  SupportPickupRecord,
  VirizaRecord,
} from "./records";

/** Other rooms add the fields that they own, by declaration merging. */
export interface RunState {
  /** What the run is flown as; empty is the campaign. It stays when the run is over. */
  mode: "" | "daily" | "endless";

  // Flags
  gameRunning: boolean;
  /** The command deck is shown. */
  menuOpen: boolean;
  /** The run stands still because the menu is open. */
  menuPauseActive: boolean;
  menuPausedAt: number;
  /** Milliseconds of all menu pauses since the page was opened. */
  pausedMs: number;
  /** This is the training run. */
  tutorialMode: boolean;

  // Sector and wave
  /** Sector, counted from 0. */
  levelIndex: number;
  /** Wave of the sector, 1 to 3. */
  waveIndex: number;
  runStartTime: number;
  /** 0 while the run goes on. */
  runEndTime: number;
  levelStartTime: number;
  /** End of a break; 0 = none, Infinity while a reward pause waits for the pilot. */
  wavePauseUntil: number;
  levelPauseUntil: number;
  waveCompleteMessage: string;
  levelCompleteMessage: string;
  levelClears: number;
  waveTarget: number;
  waveKills: number;
  waveVirizaAirKills: number;
  waveEnemyKills: number;
  waveSpawned: number;
  /** Meteors added to the wave in place of lost ones. */
  waveReplacementSpawns: number;
  waveEnemySpawned: number;
  waveStartedAt: number;
  waveLastProgressAt: number;
  waveLastProgressKey: string;
  waveStragglerSince: number;
  /** The reward pause that waits for the pilot. */
  rewardPause: RewardPauseRecord | null;

  // Spawn clocks
  lastSpawnTime: number;
  lastEnemySpawnTime: number;
  lastGroundHazardTime: number;
  levelMinesSpawned: number;
  /** When the daily challenge was last evaluated. */
  lastRunProgressCheckAt: number;

  // Counters
  score: number;
  levelScore: number;
  /** The run's experience points, in the older small scale. */
  xpScore: number;
  /** The hull was hit in this wave. */
  waveHullHit: boolean;
  /** The wave or sector whose score bonus was paid last. */
  scoreBonusPaid: string;
  runCoins: number;
  levelCoins: number;
  /** The pilot's coins as they were when a sector was given up; what the pilot has is `progress.coins`. */
  totalCoins: number;
  obstaclesDodged: number;
  meteorsDodged: number;
  enemiesDestroyed: number;
  bossesDestroyed: number;
  damageTaken: number;
  carrierDamageTaken: number;
  carrierIntegrityRepaired: number;
  shipAutoCasts: number;
  comboStreak: number;
  bestCombo: number;
  comboExpiresAt: number;

  // Ship, carrier and combat
  playerHealth: number;
  /** The hull has failed, and the ship waits for help: it neither flies nor fights, and nothing hits it. */
  isDown: boolean;
  playerArmor: number;
  carrierIntegrity: number;
  carrierMaxIntegrity: number;
  shieldReady: boolean;
  lastShieldBreakTime: number;
  lastDashTime: number;
  dashInvulnerableUntil: number;
  playerHitGraceUntil: number;
  dashCharges: number;
  /** The ship's velocity, made at start-up. */
  playerVelocity: Vector3;
  lastShotTime: number;
  weaponHeat: number;
  weaponOverheatedUntil: number;
  combatPressure: number;
  lockedCombatTarget: VirizaRecord | EnemyRecord | GroundHazardRecord | null;
  targetLockUntil: number;
  targetRaycaster: Raycaster | null;
  targetMouseNdc: Vector2 | null;
  cameraShake: number;
  combatLightPulse: number;
  /** The smoothed aim point on the deck plane: world x and z. */
  mouse: { x: number; y: number };
  aimTarget: Vector3;
  smoothedAimTarget: Vector3;
  /** Movement keys held down, by lower-case name. */
  keys: Record<string, boolean>;

  // Objectives, events, routes and rewards
  missionObjective: MissionObjective | null;
  missionObjectiveRewarded: boolean;
  currentDangerEvent: DangerEventRecord | null;
  nextDangerEventAt: number;
  shipAbilityState: ShipAbilityState | null;
  activeWaveModule: string;
  activeRoute: CampaignRoute | null;
  nextRouteChoices: CampaignRoute[];
  rewardLootChoices: RunModule[];
  selectedRouteId: string;
  selectedRewardLootId: string;
  currentShopTab: string;
  /** A notice that overrides the status line, and its end. */
  damageNoticeText: string;
  damageNoticeUntil: number;

  // Live lists. They are replaced, not emptied: never keep a reference to one.
  obstacles: VirizaRecord[];
  enemies: EnemyRecord[];
  projectiles: PlayerProjectileRecord[];
  enemyProjectiles: EnemyProjectileRecord[];
  coins: CoinRecord[];
  /** Stays empty: support acts at once. What lies on the deck are the `capsules` of combat/power-ups/. */
  pickups: SupportPickupRecord[];
  groundHazards: GroundHazardRecord[];
  particles: ParticleRecord[];
}

/** What every run begins with. */
export function freshRun() {
  return {
    menuPauseActive: false,
    menuPausedAt: 0,
    runEndTime: 0,

    waveIndex: 1,
    wavePauseUntil: 0,
    levelPauseUntil: 0,
    waveCompleteMessage: "",
    levelCompleteMessage: "",
    levelClears: 0,

    lastSpawnTime: 0,
    lastEnemySpawnTime: 0,
    lastGroundHazardTime: 0,
    levelMinesSpawned: 0,
    lastRunProgressCheckAt: 0,

    score: 0,
    levelScore: 0,
    xpScore: 0,
    waveHullHit: false,
    scoreBonusPaid: "",
    runCoins: 0,
    levelCoins: 0,
    levelRewards: [],
    obstaclesDodged: 0,
    meteorsDodged: 0,
    enemiesDestroyed: 0,
    bossesDestroyed: 0,
    damageTaken: 0,
    carrierDamageTaken: 0,
    carrierIntegrityRepaired: 0,
    shipAutoCasts: 0,
    comboStreak: 0,
    bestCombo: 0,
    comboExpiresAt: 0,

    isDown: false,
    lastShieldBreakTime: 0,
    lastDashTime: -9999,
    dashInvulnerableUntil: 0,
    playerHitGraceUntil: 0,
    lastShotTime: 0,
    weaponHeat: 0,
    weaponOverheatedUntil: 0,
    combatPressure: 0,
    lockedCombatTarget: null,
    targetLockUntil: 0,

    missionObjectiveRewarded: false,
    currentDangerEvent: null,
    activeWaveModule: "",
    damageNoticeText: "",
    damageNoticeUntil: 0,
  };
}

export const run = {
  ...freshRun(),

  gameRunning: false,
  menuOpen: false,
  pausedMs: 0,
  tutorialMode: false,

  mode: "",
  levelIndex: 0,
  runStartTime: 0,
  levelStartTime: 0,
  waveTarget: 0,
  waveKills: 0,
  waveVirizaAirKills: 0,
  waveEnemyKills: 0,
  waveSpawned: 0,
  waveReplacementSpawns: 0,
  waveEnemySpawned: 0,
  waveStartedAt: 0,
  waveLastProgressAt: 0,
  waveLastProgressKey: "",
  waveStragglerSince: 0,
  rewardPause: null,

  totalCoins: 0,

  playerHealth: 0,
  playerArmor: 0,
  carrierIntegrity: 0,
  carrierMaxIntegrity: 0,
  shieldReady: false,
  dashCharges: 1,
  targetRaycaster: null,
  targetMouseNdc: null,
  cameraShake: 0,
  combatLightPulse: 0,
  mouse: { x: 0, y: 0 },
  keys: {},

  missionObjective: null,
  nextDangerEventAt: 0,
  shipAbilityState: null,
  activeRoute: null,
  nextRouteChoices: [],
  rewardLootChoices: [],
  selectedRouteId: "",
  selectedRewardLootId: "",
  currentShopTab: "upgrades",

  obstacles: [],
  enemies: [],
  projectiles: [],
  enemyProjectiles: [],
  coins: [],
  pickups: [],
  groundHazards: [],
  particles: [],
} as unknown as RunState;

/** What is left of the carrier, 0 to 1. Before the first run it is whole. */
export const carrierShare = () => (run.carrierMaxIntegrity > 0 ? run.carrierIntegrity / run.carrierMaxIntegrity : 1);

/** The sector that is flown, counted from 1. */
export const presentSector = () => run.levelIndex + 1;

/** Whether a wave is over and the next one has not begun: a countdown goes, or a checkpoint is open. */
export const isBreak = () => run.wavePauseUntil !== 0 || run.levelPauseUntil !== 0;

/** Whether the sector is won and the next one has not begun. */
export const isSectorWon = () => run.levelPauseUntil !== 0;

/** Whether the ship's hull has failed while the carrier still stands. The run ends with it, unless somebody saves it. */
export const isHullLost = () => run.gameRunning && run.playerHealth <= 0 && run.carrierIntegrity > 0;

/** What a run is told that ends behind the last sector. */
export const CAMPAIGN_WON = "All sectors cleared. Final run complete!";

/** Whether a run that was told so has won the campaign. */
export const isCampaignWon = (message = "") => /all sectors cleared|final run complete/i.test(message);

/** The carrier is hurt below 65 % and critical below 35 %: its gauge, its dome and its alarms agree on it. */
export function carrierState(share = carrierShare()): "whole" | "hurt" | "critical" {
  return share < 0.35 ? "critical" : share < 0.65 ? "hurt" : "whole";
}

/** Lets the camera shake at least this much; 0.5 is a great blast. */
export function shakeCamera(least: number): void {
  run.cameraShake = Math.max(run.cameraShake, least);
}
