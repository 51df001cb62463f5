/** The game's fixed numbers that more than one room reads. Lengths are world units, times milliseconds. */

// ---- Stored on the device ---------------------------------------------------

/** The pilot's record. */
export const STORAGE_KEY = "drovanneProgressV1";
/** A second copy of the record as it was at the last save; it wins over the main copy unless it is older. */
export const SESSION_KEY = "drovanneOnlineSessionV1";
/** The account that the record belongs to, also after its sign-in has ended. */
export const LAST_ACCOUNT_KEY = "drovanneLastAccountIdV1";
/** At most one throttled save of the record in this time. */
export const PROGRESS_SAVE_THROTTLE_MS = 2000;
/** The chosen graphics quality, by name. */
export const GRAPHICS_QUALITY_KEY = "drovanneGraphicsQuality";
export const ANDROID_PERF_TIER_KEY = "drovanneAndroidPerfTier";
/** "1" once a desktop has been given its first quality. */
export const QUALITY_DEFAULT_KEY = "drovanneQualityDefaultV41";

// ---- The deck; its centre is the origin -------------------------------------

/** The play area over the carrier's deck. */
export const ARENA_RADIUS = 9.25;
/** Mines are laid within this radius less 0.9. */
export const GROUND_HAZARD_SPAWN_RADIUS = 8.1;
/** The lowest height at which a meteor strikes the deck. */
export const VIRIZA_PLATFORM_IMPACT_Y = 0.18;
/** A meteor strikes the deck at this share of its radius, if that is higher. */
export const VIRIZA_PLATFORM_IMPACT_RADIUS_FACTOR = 0.58;

// ---- A run --------------------------------------------------------------------

/** The last wave of a sector is the boss's. */
export const WAVES_PER_LEVEL = 3;
export const MAX_MINES_PER_LEVEL = 7;
/** Raiders that alone keep a wave open retreat after this time. */
export const WAVE_STRAGGLER_TIMEOUT_MS = 25000;
/** Coins for a full hull and armor repair between waves. */
export const FULL_REPAIR_COST = 140;
/** The carrier's integrity before upgrades. */
export const CARRIER_BASE_INTEGRITY = 2200;
/** Integrity repaired after each wave, before bonuses. */
export const CARRIER_REPAIR_PER_WAVE = 45;

// ---- The ship -----------------------------------------------------------------

/** The pilot's hull is seen this high over its place on the deck. */
export const SHIP_SEEN_HEIGHT = 2.3;
/** Units per step that a hull with speed 1 flies. */
export const SHIP_BASE_SPEED = 0.2;
export const MAX_WEAPON_LEVEL = 45;
/** Highest hull and armor upgrade level. */
export const MAX_PLAYER_UPGRADE_LEVEL = 45;
/** Levels of guns, hull and armor cost this many times their base price. What the tables sell costs what its row says. */
export const UPGRADE_PRICE_SCALE = 3;
/** Between two ticks of the ship's passives. */
export const SHIP_AUTOPASSIVE_TICK = 1000;
/** Between two auto-casts, by ship and before bonuses; a ship without an entry takes 16000. */
export const SHIP_AUTOCAST_COOLDOWNS: Readonly<Record<string, number>> = {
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
/** Most simulation steps that aiming looks ahead of a target. */
export const COMBAT_INTERCEPT_FRAMES_CAP = 110;
/** Added share of the damage to an exposed target. */
export const COMBAT_EXPOSED_DAMAGE_BONUS = 0.36;
/** Least time between two staggers of one target. */
export const COMBAT_STAGGER_COOLDOWN_MS = 1700;
export const COMBAT_SUPPRESSION_DURATION_MS = 1050;
/** Live shots of the pilot above which volleys are thinned. */
export const COMBAT_PROJECTILE_SOFT_CAP = 48;
/** Most live shots of the pilot. */
export const COMBAT_PROJECTILE_HARD_CAP = 80;
