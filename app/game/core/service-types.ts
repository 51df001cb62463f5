/**
 * Types of the services that rooms read from each other. Each is an interface of
 * its own, so that the room that offers it can add members by declaration merging.
 * A service may be missing: read it as `services.virizaFlight?.…`.
 */
import type { Color, Group, Object3D, Vector3 } from "three";
import type {
  CombatTarget,
  EnemyRecord,
  ScoreboardPlayer,
  ShipAbility,
  UniversalAbilityState,
  VirizaRecord,
  WavePlan,
} from "./records";

// Account and start-up

export interface OnlineProfileService {
  version: string;
  /** This device holds the play lease. */
  canPlay(): boolean;
  /** Starts a run as `startGame` does, the lease claimed first. */
  start(): boolean | Promise<boolean>;
  /** Drops the sign-in and stops any run. */
  stop(message?: string): void;
  /** Renews the lease once; nothing without one. */
  tickLease(): void;
  authenticated(): boolean;
  isGuest(): boolean;
  storedGuest(): { key: string; name: string };
  /** An account load owns the loading screen. */
  loadingAccount(): boolean;
  /** Uploads the profile soon, at most every 10 s. */
  schedule(): void;
  /** Uploads a pending change now. */
  flush(): void;
  /** Uploads now; false when nothing was sent. */
  sync(token?: string): Promise<object | false>;
  hydrate(token: string, user: AccountUser, generation?: number): Promise<unknown>;
  guest(): Promise<boolean>;
  y8(accessToken: string): Promise<boolean>;
  /** Turns the guest into an account; a failure's message is meant for the player. */
  upgradeGuest(username: string, password: string): Promise<AccountUser>;
  /** Signs out and reloads the page. */
  logout(): Promise<void>;
  /** Shows a message on every account card. */
  status(message: string, tone?: "" | "good" | "error"): void;
  /** What proves this play session to the online service. */
  session(): { gameSessionId: string; gameSessionToken: string };
}

export interface AccountUser {
  id: string;
  username: string;
  guest?: boolean;
}

export interface PilotAccountsService {
  version: string;
  login(card: HTMLElement, mode?: "login" | "register"): Promise<unknown>;
  register(card: HTMLElement): Promise<unknown>;
  setAccountMode(card: HTMLElement, mode: string): void;
  openAccountSite(): void;
}

/** The Y8 portal, in its build only. */
export interface Y8Service {
  /** Signs in with Y8; a guest's progress comes along. */
  saveGuestProgress(): void;
}

/** Counts the steps of a newcomer. */
export interface FunnelService {
  step(name: string): void;
}

export interface LoadingScreenService {
  show(message?: string, heading?: string): void;
  /** Percent, and a new message if there is one. */
  update(percent: number, message?: string): void;
  hide(): void;
}

/** The store's rules for the pilot's record. */
export interface ReliabilityCoreService {
  SHIP_COLOR_DEFAULTS: ShipColors;
  SCORE_SEASON: number;
  normalizeShipColors(value: unknown): ShipColors;
  parseObject(text: string): Record<string, unknown>;
  normalizeProgress(record: unknown): Record<string, unknown>;
  retireMeleeProgress<T extends object>(record: T): T;
  /** Changes the record in place. */
  migrateScoreSeason<T extends object>(record: T): T;
  rebaseCoins(local: number, previousServer: number, latestServer: number, migrateLegacy?: boolean): number;
  requestJson(url: string, options?: RequestInit, fetcher?: typeof fetch, timeoutMs?: number): Promise<unknown>;
  players(list: unknown): ScoreboardPlayer[];
}

// Ships

/** The pilot's paint as "#rrggbb". */
export interface ShipColors {
  frame: string;
  wings: string;
  trail: string;
}

export interface HdShipsService {
  version: string;
  /** A hull for an enemy or for traffic; null while its model is not there. */
  createHostile(hullId: string, targetSize: number, accent?: number): Group | null;
  /** A teammate's ship; null while no model is there. */
  createRemote(heroId: string): Group | null;
  hasModel(heroId: string): boolean;
  /** Puts the HD hull on the pilot's ship; true when it wears it. */
  upgradePlayer(): boolean;
  dodgeMove(heroId: string): DodgeMove;
  status(): { version: string; loaded: string[]; live: number; playerShip: string | null };
}

/** How a hull throws itself through a dash. */
export interface DodgeMove {
  /** Milliseconds. */
  ms: number;
  bank: number;
  dip: number;
  stretch: number;
  lunge: number;
  boost: number;
  /** The pose at `progress`, 0 to 1; a number as direction stands for a dash to that side. */
  pose(progress: number, direction?: { x: number; z: number } | number): DodgePose;
}

/** What a dash adds to a hull's pose; the lunges are world units along the ship's own axes. */
export interface DodgePose {
  roll: number;
  pitch: number;
  lungeX: number;
  lungeZ: number;
  stretch: number;
  boost: number;
}

export interface ShipColorsService {
  /** Repaints the ship now. */
  apply(): void;
  /** The engine trail's paint. */
  trailColor(): number;
  getColors(): ShipColors;
}

export interface ShipModelsService {
  version: string;
  /** Designs of hulls by ship id. */
  ships: Readonly<Record<string, { name: string }>>;
  mounts: Readonly<Record<string, readonly [number, number, number]>>;
  /** A hull ready to draw; null without a design. */
  shipTemplate(heroId: string): ShipTemplate | null;
  /** 0, 1 or 2 by the weapon's level. */
  turretTier(level: number): 0 | 1 | 2;
}

/** A hull's shared geometry and its measures in model units; +z is forward. */
export interface ShipTemplate {
  heroId: string;
  name: string;
  size: readonly [number, number, number];
  engineColor: number;
  engines: { position: Vector3; radius: number }[];
  /** Seat of the turret. */
  mount: readonly [number, number, number];
}

/** The moving parts of a turret, under `turret` in its model's user data. */
export interface TurretRecord {
  weaponId: string;
  tier: number;
  /** Turns to aim. */
  head: Group;
  /** Slides back on recoil. */
  barrel: Group;
  /** Where shots leave, in the head's frame. */
  muzzles: Vector3[];
  accent: number;
  /** 0 to 1. */
  recoil: number;
  /** Counts the muzzles that have fired. */
  next: number;
}

export interface TurretService {
  /** Place in the world of the barrel whose turn it is; null without a turret. */
  nextMuzzle(): Vector3 | null;
  /** Recoil and muzzle flash of the barrel that fired last. */
  kick(amount?: number): void;
  readonly turret: Group | null;
}

export interface ShipFxService {
  version: string;
  /** Puts the parts of the bought upgrades on a ship. */
  decorate(ship: Group, template: ShipTemplate, owned: readonly string[], accent: number): Group | null;
  /** Upgrades that a ship has. */
  ownedFor(heroId: string): string[];
  /** How long the menus wait for the breakup of the ship, in ms. */
  menuDelay(): number;
}

export interface AbilitiesService {
  /** A ship's ability, ready to use; the scout's for an unknown ship. */
  get(heroId: string): ShipAbility;
  setApi(api: AbilityApi): void;
  list(): string[];
  activeEffects(): number;
}

/** What the ability framework lends to the abilities. */
export interface AbilityApi {
  damageViriza(item: VirizaRecord, amount: number, color: number): void;
  damageArea(radius: number, amount: number, color: number): void;
  /** Guided shots at the nearest threats. */
  volley(count?: number, spread?: number, now?: number): void;
  /** Meteors and enemies, nearest first. */
  targets(): (VirizaRecord | EnemyRecord)[];
  state: UniversalAbilityState;
}

// Controls and flight

/** Tips that are shown once. */
export interface HintsService {
  show(id: string): void;
}

/** The pilot's comfort settings. */
export interface ComfortService {
  version: string;
  prefs: {
    shake: "on" | "reduced" | "off";
    flashes: "on" | "reduced" | "off";
    colorblind: boolean;
    effects: "auto" | "full" | "low";
    /** 0 to 100. */
    weaponVol: number;
  };
  /** Factors on screen flashes and on glows. */
  readonly flashScale: number;
  readonly glowScale: number;
  save(): void;
}

// Effects and drawing

export interface ImpactFxService {
  version: string;
  hitStop(ms: number, major?: boolean): void;
  /** `color` as "255,236,200". */
  screenFlash(color?: string, strength?: number, ms?: number): void;
  /** Leaves a mark on the deck. */
  scorch(x: number, z: number, size?: number): void;
  readonly marks: readonly unknown[];
}

/**
 * One particle of the pools; velocities, spin, growth and life go by steps. What
 * grows (smoke, fire, light) floats, all else falls.
 */
export interface PuffRequest {
  x: number;
  y: number;
  z: number;
  vx?: number;
  vy?: number;
  vz?: number;
  rx?: number;
  ry?: number;
  rz?: number;
  /** Extent on all axes, or on each. */
  size?: number;
  sx?: number;
  sy?: number;
  sz?: number;
  scale?: number;
  growth?: number;
  spin?: number;
  life?: number;
  opacity?: number;
  color?: number | Color;
  /** Light that adds to what is behind it; glows, rings and disks always do. */
  additive?: boolean;
  /** A glow faces the camera; a ring and a disk lie flat, their `size` being the radius. */
  shape?: "sphere" | "box" | "tetra" | "glow" | "ring" | "disk";
}

export interface ParticleBatchService {
  live(): number;
  clear(): void;
  /** False when the pools are full. */
  emitPuff(request: PuffRequest): boolean;
  hasRoom(): boolean;
}

export interface ProjectileBatchService {
  stats(): { pools: number; drawCalls: number; parts: number; projectiles: number };
  adopt(group: Object3D): void;
}

export interface PostFxService {
  /** Bloom would run for the next picture. */
  isActive(): boolean;
  disable(): void;
  enable(): void;
}

export interface PerfGuardService {
  version: string;
  /** Effects: 2 full, 1 fewer, 0 minimal. Without this service they are full. */
  readonly level: 0 | 1 | 2;
  /** Whether the present run has at any time gone without full effects. */
  readonly wasReduced: boolean;
  set(level: number): void;
  readonly fps: number;
  toast(message: string): void;
}

// Rules

export interface RuleSettings {
  damageNumbers: boolean;
  bossTelegraphs: boolean;
  enemyRoleVfx: boolean;
  campaignMap: boolean;
  colorblindWarnings: boolean;
  /** 0 to 1. */
  screenShake: number;
  /** 0.25 to 1.5. */
  particleScale: number;
  /** 0.75 to 1.3. */
  hudScale: number;
}

export interface RuleLayerService {
  version: string;
  settings(): RuleSettings;
  saveSettings(settings: Partial<RuleSettings>): RuleSettings;
}

/** Help after lost attempts at a sector. */
export interface Assist {
  level: 0 | 1 | 2;
  /** Factors on enemy health and on damage taken. */
  health: number;
  damage: number;
}

/** The curves of difficulty and economy; sectors count from 1. */
export interface BalanceService {
  version: string;
  regularVirizasFor(sector: number, wave: number): number;
  wavePlanFor(sector: number, wave: number, isTutorial?: boolean, eliteRoute?: boolean): WavePlan;
  virizaStatsFor(
    sector: number,
    wave?: number,
    isTutorial?: boolean,
    special?: object | null,
    assist?: Assist,
  ): { health: number; speed: number };
  enemyHealthFor(sector: number, assist?: Assist): number;
  bossHealthFor(sector: number, assist?: Assist): number;
  damageScaleFor(sector: number, assist?: Assist): number;
  specialVirizaChanceFor(sector: number): number;
  specialHealthFor(sector: number, factor?: number): number;
  bossCooldownRange(phase: number): { min: number; max: number };
  weaponUpgradeCostFor(level: number, basePrice?: number): number;
  playerUpgradeCostFor(level: number, type: string): number;
  assistFor(failures: number): Assist;
  sectorFailures(sector: number): number;
}

/** Sees to it that every sector has its boss. Sectors are keyed by their index as text. */
export interface BossGateService {
  /** Whose boss has died in this run. */
  defeatedSectors: Record<string, boolean>;
  /** How many bosses have come to each. */
  bossSpawnAttemptsBySector: Record<string, number>;
  lastBossSpawnAttemptAt: number;
  lastBossNoticeAt: number;
}

export interface UnlocksService {
  version: string;
  /** Whether a milestone is reached; an unknown one counts as reached. */
  has(id: string): boolean;
  /** The deepest sector reached, from 1. */
  reached(): number;
  show(id: string): void;
}

/** The pilot's counters over all runs. */
export interface LiveCountersService {
  count(key: string, amount?: number): void;
}

export interface DropsService {
  /** Items in flight. */
  falling(): number;
  /** One meteor's drop from its place. */
  dropFrom(position: Vector3, isBoss?: boolean): void;
  coinsFrom(position: Vector3, count?: number): void;
}

// Weapons

export interface ArsenalService {
  version: string;
  /** The weapons' rows by id. */
  data: Readonly<Record<string, object>>;
  /** What the guns remember of the fight. */
  state: object;
}

export interface TargetingService {
  version: string;
  prefs: { aim: "auto" | "manual"; vibrate: boolean };
  /** Damage on its way to each target. */
  incomingMap(): Map<CombatTarget, number>;
  setAim(mode: string): void;
  priorityBonus(target: CombatTarget): number;
}

export interface SalvoService {
  version: string;
  /** True when a salvo left. */
  launch(): boolean;
  ready(): boolean;
  mods: { count: number; cooldown: number; damage: number; radius: number };
  state: { readyAt: number };
}

declare module "./services" {
  interface Services {
    virizaOnlineProfile: OnlineProfileService;
    virizaPilotAccountsV49: PilotAccountsService;
    virizaY8: Y8Service;
    virizaFunnel: FunnelService;
    VirizaLoadingScreen: LoadingScreenService;
    VirizaReliabilityCore: ReliabilityCoreService;

    virizaHdShips: HdShipsService;
    VirizaShipColors: ShipColorsService;
    VirizaShipModels: ShipModelsService;
    VirizaTurret: TurretService;
    virizaShipFx: ShipFxService;
    VirizaAbilitiesV2: AbilitiesService;
    __virizaUniversalAbilityState: UniversalAbilityState;

    virizaHints: HintsService;
    __virizaA11y: ComfortService;

    virizaImpactFx: ImpactFxService;
    VirizaParticleBatch: ParticleBatchService;
    VirizaProjectileBatch: ProjectileBatchService;
    virizaPostFx: PostFxService;
    virizaPerfGuard: PerfGuardService;

    VirizaCoreV32: RuleLayerService;
    VirizaBalanceV105: BalanceService;
    VirizaBossGateV38: BossGateService;
    virizaUnlocks: UnlocksService;
    virizaLive: LiveCountersService;
    virizaDrops: DropsService;

    virizaArsenal: ArsenalService;
    virizaTargetingV2: TargetingService;
    virizaSalvo: SalvoService;
    /** A target's health with its shields counted in. */
    __virizaEffectiveHealth: (target: CombatTarget) => number;
    /** Added to a target's score by its kind. */
    __virizaTypePriority: (target: CombatTarget) => number;
  }
}
