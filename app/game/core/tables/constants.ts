/** Constants that several folders need. Lengths are in world units, times in milliseconds. */
import type { HeroId } from "./ships.data";

// ---- Browser storage --------------------------------------------------------

/** The save data (state/progress.ts). */
export const STORAGE_KEY = "drovanneProgressV1";
/** A backup of the save data. It is used instead of the main copy unless it is older. */
export const SESSION_KEY = "drovanneOnlineSessionV1";
/** The account that the save data belongs to. Kept after signing out. */
export const LAST_ACCOUNT_KEY = "drovanneLastAccountIdV1";
/** `ops.requestProgressSave()` saves at most once in this time. */
export const PROGRESS_SAVE_THROTTLE_MS = 2000;
export const GRAPHICS_QUALITY_KEY = "drovanneGraphicsQuality";
export const ANDROID_PERF_TIER_KEY = "drovanneAndroidPerfTier";
/** "1" once a desktop computer has received its default quality. */
export const QUALITY_DEFAULT_KEY = "drovanneQualityDefaultV41";

// ---- The deck (its centre is the origin) --------------------------------------

/** Radius of the play area. */
export const ARENA_RADIUS = 9.25;
/** Mines spawn within this radius minus 0.9. */
export const GROUND_HAZARD_SPAWN_RADIUS = 8.1;
/** The lowest height at which a meteor hits the deck. */
export const VIRIZA_PLATFORM_IMPACT_Y = 0.18;
/** Larger meteors hit the deck at this fraction of their radius. */
export const VIRIZA_PLATFORM_IMPACT_RADIUS_FACTOR = 0.58;

// ---- A run --------------------------------------------------------------------

/** The last wave of a sector is the boss wave. */
export const WAVES_PER_LEVEL = 3;
export const MAX_MINES_PER_LEVEL = 7;
/** If only raiders keep a wave from ending, they retreat after this time. */
export const WAVE_STRAGGLER_TIMEOUT_MS = 25000;
/** Coins for a full repair of hull and armor at a checkpoint. */
export const FULL_REPAIR_COST = 140;
/** The carrier's integrity before upgrades. */
export const CARRIER_BASE_INTEGRITY = 2200;
/** Integrity that is repaired after each wave, before bonuses. */
export const CARRIER_REPAIR_PER_WAVE = 45;

// ---- The ship -----------------------------------------------------------------

/** The hull hovers this high above `stage.player.position`. */
export const SHIP_SEEN_HEIGHT = 2.3;
/** Units per step, for a ship with `speed` 1. */
export const SHIP_BASE_SPEED = 0.2;
export const MAX_WEAPON_LEVEL = 45;
/** For hull and armor upgrades. */
export const MAX_PLAYER_UPGRADE_LEVEL = 45;
/** Factor on the prices of gun, hull and armor levels. Prices in tables already include it. */
export const UPGRADE_PRICE_SCALE = 3;
/** Interval of the ship's passive abilities. */
export const SHIP_AUTOPASSIVE_TICK = 1000;
/** Time between two auto-casts, before bonuses. */
export const SHIP_AUTOCAST_COOLDOWNS: Readonly<Record<HeroId, number>> = {
  scout: 11500,
  knight: 18000,
  spark: 15000,
  lunar: 17000,
  plasma: 16500,
  miner: 19000,
  void: 17500,
  sentinel: 16000,
  phantom: 14500,
};

// ---- Combat -------------------------------------------------------------------

export const COMBAT_CRITICAL_CHANCE = 0.08;
export const COMBAT_CRITICAL_MULTIPLIER = 1.65;
export const COMBAT_TARGET_LOCK_MS = 520;
export const COMBAT_TARGET_MAX_RANGE = 16;
/** How many simulation steps the guns can aim ahead of a moving target. */
export const COMBAT_INTERCEPT_FRAMES_CAP = 110;
/** Additional damage to an exposed target, as a fraction. */
export const COMBAT_EXPOSED_DAMAGE_BONUS = 0.36;
/** Minimum time between two staggers of the same target. */
export const COMBAT_STAGGER_COOLDOWN_MS = 1700;
export const COMBAT_SUPPRESSION_DURATION_MS = 1050;
/** With more of the player's shots than this in flight, the guns fire more slowly. */
export const COMBAT_PROJECTILE_SOFT_CAP = 48;
/** With this many of the player's shots in flight, the guns stop firing. */
export const COMBAT_PROJECTILE_HARD_CAP = 80;
