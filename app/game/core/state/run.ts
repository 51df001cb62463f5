/**
 * The state of the current run. Starting a run resets it (`freshRun`); everything that outlasts a run is in
 * progress.ts.
 *
 * Times are in milliseconds on the game's clock (loop/clock.ts), and 0 means "never". A menu pause must not use up any
 * time, so when it ends, all fields named …At, …Until, …Time or …Since move forward by its length. Name new ones
 * accordingly.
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

/** Other folders add the fields that they own, by declaration merging. */
export interface RunState {
  /** Empty for the campaign. Keeps its value after the run has ended. */
  mode: "" | "daily" | "endless";
  gameRunning: boolean;
  menuOpen: boolean;
  /** The run is paused because the menu is open. */
  menuPauseActive: boolean;
  menuPausedAt: number;
  /** Total length of all menu pauses since the page was loaded, in ms. */
  pausedMs: number;
  /** This is the training run. */
  tutorialMode: boolean;

  // ---- Sector and wave ----------------------------------------------------------
  /** Current sector, counted from 0. Players count from 1: see `currentSector()`. */
  levelIndex: number;
  /** Current wave of the sector, 1 to 3. */
  waveIndex: number;
  runStartTime: number;
  /** 0 during the run. */
  runEndTime: number;
  levelStartTime: number;
  /** When the countdown to the next wave ends. 0 = there is none, Infinity = a checkpoint is open. */
  wavePauseUntil: number;
  /** The same for the countdown to the next sector. */
  levelPauseUntil: number;
  waveCompleteMessage: string;
  levelCompleteMessage: string;
  /** Sectors cleared in this run. */
  levelClears: number;
  /** Meteors shot down in this wave before they hit the deck. */
  waveVirizaAirKills: number;
  waveEnemyKills: number;
  waveEnemySpawned: number;
  /** Extra meteors that replace those which hit the deck. */
  waveReplacementSpawns: number;
  /** The hull was hit in this wave. */
  waveHullHit: boolean;
  waveStartedAt: number;
  /** When the pilot last made progress in the wave. */
  waveLastProgressAt: number;
  /** The wave's counters at that time, as text. */
  waveLastProgressKey: string;
  /** When all objectives of the wave were met while raiders were still alive. 0 if that has not happened. */
  waveStragglerSince: number;
  /** The open checkpoint. */
  rewardPause: RewardPauseRecord | null;

  // ---- Spawning -----------------------------------------------------------------
  lastSpawnTime: number;
  lastEnemySpawnTime: number;
  lastGroundHazardTime: number;
  levelMinesSpawned: number;

  // ---- Score, coins and counters ------------------------------------------------
  score: number;
  /** Experience won in this run, times ten: the pilot receives a tenth of it. */
  xpScore: number;
  /** The wave or sector that last paid its score bonus, so that none pays twice. */
  scoreBonusPaid: string;
  /** Coins won in this run, and in this sector. What the pilot owns is `progress.coins`. */
  runCoins: number;
  levelCoins: number;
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
  /** When the challenges of the day and the week were last checked. */
  lastRunProgressCheckAt: number;

  // ---- The ship and the carrier ---------------------------------------------------
  playerHealth: number;
  playerArmor: number;
  /** Only in a squad: the ship is down and waits to be revived. It can't fly, shoot or be hit. */
  isDown: boolean;
  carrierIntegrity: number;
  carrierMaxIntegrity: number;
  /** The shield that absorbs one hit. */
  shieldReady: boolean;
  lastShieldBreakTime: number;
  lastDashTime: number;
  dashInvulnerableUntil: number;
  playerHitGraceUntil: number;
  dashCharges: number;
  /** Units per step. Created at start-up. */
  playerVelocity: Vector3;
  shipAbilityState: ShipAbilityState | null;

  // ---- Guns and aiming ------------------------------------------------------------
  lastShotTime: number;
  /** Always 0: guns don't overheat. */
  weaponHeat: number;
  weaponOverheatedUntil: number;
  combatPressure: number;
  lockedCombatTarget: VirizaRecord | EnemyRecord | GroundHazardRecord | null;
  targetLockUntil: number;
  targetRaycaster: Raycaster | null;
  targetMouseNdc: Vector2 | null;
  /** Movement keys that are held down, by lower-case name. */
  keys: Record<string, boolean>;

  // ---- Camera and lights ----------------------------------------------------------
  cameraShake: number;
  combatLightPulse: number;

  // ---- Directives, anomalies, modules and routes ------------------------------------
  missionObjective: MissionObjective | null;
  missionObjectiveRewarded: boolean;
  /** The sector's anomaly. */
  currentDangerEvent: DangerEventRecord | null;
  nextDangerEventAt: number;
  /** Id of the active run module. */
  activeWaveModule: string;
  activeRoute: CampaignRoute | null;
  /** What the open checkpoint offers, and what is selected there. */
  rewardLootChoices: RunModule[];
  nextRouteChoices: CampaignRoute[];
  selectedRewardLootId: string;
  selectedRouteId: string;
  currentShopTab: string;
  /** A message that the status line shows until the time in the next field. */
  damageNoticeText: string;
  damageNoticeUntil: number;

  // ---- What is on the field ---------------------------------------------------------
  // The game replaces these lists instead of emptying them, so never keep a reference to one.
  /** The meteors. */
  obstacles: VirizaRecord[];
  /** Raiders and bosses. */
  enemies: EnemyRecord[];
  projectiles: PlayerProjectileRecord[];
  enemyProjectiles: EnemyProjectileRecord[];
  coins: CoinRecord[];
  /** Always empty, because support takes effect at once. The capsules on the deck are in combat/threats/power-ups/. */
  pickups: SupportPickupRecord[];
  /** Deck mines. */
  groundHazards: GroundHazardRecord[];
  particles: ParticleRecord[];

  // ---- For the console --------------------------------------------------------------
  // The game keeps these up to date but doesn't use them.
  waveTarget: number;
  waveKills: number;
  waveSpawned: number;
  levelScore: number;
  totalCoins: number;
  /** The pointer on the canvas, -1 to 1 in x and z; a smoothed copy; and the copy's x and z as x and y. */
  aimTarget: Vector3;
  smoothedAimTarget: Vector3;
  mouse: { x: number; y: number };
}

/** The values that every run starts with. The start of a run sets the others itself. */
export function freshRun() {
  return {
    menuPauseActive: false,
    menuPausedAt: 0,

    waveIndex: 1,
    runEndTime: 0,
    wavePauseUntil: 0,
    levelPauseUntil: 0,
    waveCompleteMessage: "",
    levelCompleteMessage: "",
    levelClears: 0,
    waveHullHit: false,

    lastSpawnTime: 0,
    lastEnemySpawnTime: 0,
    lastGroundHazardTime: 0,
    levelMinesSpawned: 0,

    score: 0,
    levelScore: 0,
    xpScore: 0,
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
    lastRunProgressCheckAt: 0,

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
  } satisfies Partial<RunState>;
}

/** The vectors are added at start-up, and the fields of other folders by those. */
export const run = {
  ...freshRun(),

  mode: "",
  gameRunning: false,
  menuOpen: false,
  pausedMs: 0,
  tutorialMode: false,

  levelIndex: 0,
  runStartTime: 0,
  levelStartTime: 0,
  waveVirizaAirKills: 0,
  waveEnemyKills: 0,
  waveEnemySpawned: 0,
  waveReplacementSpawns: 0,
  waveStartedAt: 0,
  waveLastProgressAt: 0,
  waveLastProgressKey: "",
  waveStragglerSince: 0,
  rewardPause: null,

  playerHealth: 0,
  playerArmor: 0,
  carrierIntegrity: 0,
  carrierMaxIntegrity: 0,
  shieldReady: false,
  dashCharges: 1,
  shipAbilityState: null,

  targetRaycaster: null,
  targetMouseNdc: null,
  keys: {},

  cameraShake: 0,
  combatLightPulse: 0,

  missionObjective: null,
  nextDangerEventAt: 0,
  activeRoute: null,
  rewardLootChoices: [],
  nextRouteChoices: [],
  selectedRewardLootId: "",
  selectedRouteId: "",
  currentShopTab: "upgrades",

  obstacles: [],
  enemies: [],
  projectiles: [],
  enemyProjectiles: [],
  coins: [],
  pickups: [],
  groundHazards: [],
  particles: [],

  waveTarget: 0,
  waveKills: 0,
  waveSpawned: 0,
  totalCoins: 0,
  mouse: { x: 0, y: 0 },
} satisfies Partial<RunState> as unknown as RunState;

/** The current sector as players count it, from 1. */
export const currentSector = () => run.levelIndex + 1;

/** Whether a wave has ended and the next one has not begun: a countdown is running, or a checkpoint is open. */
export const isBetweenWaves = () => run.wavePauseUntil !== 0 || run.levelPauseUntil !== 0;

/** Whether the sector is cleared and the next one has not begun. */
export const isSectorCleared = () => run.levelPauseUntil !== 0;

/**
 * Whether the ship has lost its hull while the carrier still stands. This ends the run unless something revives the
 * ship.
 */
export const isHullLost = () => run.gameRunning && run.playerHealth <= 0 && run.carrierIntegrity > 0;

/** The message of a run that ends after the last sector. */
export const CAMPAIGN_WON = "All sectors cleared. Final run complete!";

/** Whether a run that ended with this message won the campaign. */
export const isCampaignWon = (message = "") => /all sectors cleared|final run complete/i.test(message);

/** The carrier's remaining integrity, 0 to 1. It is 1 before the first run. */
export const carrierIntegrityRatio = () =>
  run.carrierMaxIntegrity > 0 ? run.carrierIntegrity / run.carrierMaxIntegrity : 1;

/** The damage level that the carrier's gauge, dome and alarms show: "hurt" below 65 %, "critical" below 35 %. */
export function carrierState(ratio = carrierIntegrityRatio()): "whole" | "hurt" | "critical" {
  return ratio < 0.35 ? "critical" : ratio < 0.65 ? "hurt" : "whole";
}

/** Shakes the camera by at least this much. 0.5 suits a large explosion. */
export function shakeCamera(amount: number): void {
  run.cameraShake = Math.max(run.cameraShake, amount);
}
