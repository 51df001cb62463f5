/**
 * The nine ships. A new row here makes the compiler ask for the ship's hull, handling and abilities. Save files store
 * the ids, so an id never changes.
 */

/** A ship's permanent bonuses. */
export interface HeroAbility {
  name: string;
  /** Describes the passive ability. */
  passive: string;
  /** Describes the ability that the ship uses on its own. The part before the colon is its name. */
  autoCast: string;
  /** Factors. */
  fireRate?: number;
  damage?: number;
  bossDamage?: number;
  speed?: number;
  /** Added to the value of a coin, which is 1. */
  coinBonus?: number;
  /** Radius in which the ship attracts coins. */
  magnet?: number;
  /** Factor on the falling speed of meteors. */
  slow?: number;
  /** Only affects the ship's ratings in the hangar, because deck hazards don't move. */
  hazardSlow?: number;
  /** How many targets a shot passes through. */
  pierce?: number;
  extraShots?: number;
  /** Chance to evade a hit, 0 to 1. */
  evadeChance?: number;
  /** Starts with a shield that absorbs one hit. */
  shield?: boolean;
  /** Milliseconds until a broken shield recharges. */
  shieldRegen?: number;
}

export interface HeroRow<Id extends string = HeroId> {
  id: Id;
  name: string;
  description: string;
  /** The ship's history, shown in the hangar. */
  log: string;
  color: number;
  accent: number;
  theme: string;
  previewSprite: string;
  /** Name of the hull. */
  hdShipName: string;
  /** Animation of the simple hull that replaces a missing model. */
  animationStyle: string;
  ability: HeroAbility;
  /** Factor on the flight speed. */
  speed: number;
  /** Size of the ship. The collision radius is 0.85 of it. */
  radius: number;
}

const ROWS = [
  {
    id: "scout",
    name: "Nova Scout",
    description: "Balanced light spacecraft with a bright command canopy.",
    log: "Ship log: Flew the mail between our world and its moon. One sack is still behind the seat.",
    color: 0xeaf8ff,
    accent: 0x28d7ff,
    theme: "Explorer",
    previewSprite: "assets/ships-hd/preview-interceptor.png",
    hdShipName: "Nova Interceptor",
    animationStyle: "scanner",
    ability: {
      name: "Command Relay",
      fireRate: 1,
      damage: 1,
      coinBonus: 1,
      passive: "Steady kills repair carrier plating and cool the weapon grid.",
      autoCast: "Relay Sweep: auto-zaps several nearby threats and patches the carrier.",
    },
    speed: 1,
    radius: 0.45,
  },
  {
    id: "knight",
    name: "Orbit Defender",
    description: "Armored patrol ship with heavy shield emitters.",
    log: "Ship log: Harbour police. Its shields were made for drunk freighters, and then for worse.",
    color: 0x3f6f9f,
    accent: 0xffd166,
    theme: "Armored",
    previewSprite: "assets/ships-hd/preview-bulwark.png",
    hdShipName: "Bulwark Gunship",
    animationStyle: "heavy",
    ability: {
      name: "Aegis Protocol",
      shield: true,
      damage: 1.1,
      shieldRegen: 45000,
      passive: "Slowly rebuilds armor when the hull is under pressure.",
      autoCast: "Fortress Shell: restores hull, armor, carrier integrity, and refreshes shield.",
    },
    speed: 0.82,
    radius: 0.54,
  },
  {
    id: "spark",
    name: "Comet Skiff",
    description: "Fast mini starship with a glowing engine trail.",
    log: "Ship log: Two sisters built it for a race. The race was cancelled, and so was the moon.",
    color: 0xffc247,
    accent: 0xff4d2e,
    theme: "Comet",
    previewSprite: "assets/ships-hd/preview-falcon.png",
    hdShipName: "Comet Skiff",
    animationStyle: "dart",
    ability: {
      name: "Afterburn Chain",
      fireRate: 1.25,
      speed: 1.08,
      evadeChance: 0.08,
      passive: "Combos reduce heat and keep the ship moving faster.",
      autoCast: "Comet Rush: temporarily boosts fire rate, damage, and movement.",
    },
    speed: 1.22,
    radius: 0.38,
  },
  {
    id: "lunar",
    name: "Lunar Ranger",
    description: "Moon patrol ship that pulls nearby credits closer.",
    log: "Ship log: The last ship off the moon. It still drifts toward where the moon used to be.",
    color: 0xcfd8e8,
    accent: 0x6fb6ff,
    theme: "Moon",
    previewSprite: "assets/ships-hd/preview-gemini.png",
    hdShipName: "Lunar Ranger",
    animationStyle: "glide",
    ability: {
      name: "Lunar Salvage",
      magnet: 3.1,
      hazardSlow: 0.88,
      passive: "Pulls coins and support capsules from farther away.",
      autoCast: "Moonwell Drop: calls in a repair capsule and restores carrier plating.",
    },
    speed: 1.02,
    radius: 0.43,
  },
  {
    id: "plasma",
    name: "Plasma Ace",
    description: "Experimental pilot with stronger weapon output.",
    log: "Ship log: The reactor is a prototype. So is the fire extinguisher bolted beside it.",
    color: 0x1fd16a,
    accent: 0xf4ff6a,
    theme: "Plasma",
    previewSprite: "assets/ships-hd/preview-scarab.png",
    hdShipName: "Plasma Ace",
    animationStyle: "pulse",
    ability: {
      name: "Reactor Bloom",
      damage: 1.35,
      bossDamage: 1.2,
      passive: "High heat turns into extra weapon power instead of only risk.",
      autoCast: "Plasma Bloom: emits a short damage surge against enemies and meteors.",
    },
    speed: 1.08,
    radius: 0.4,
  },
  {
    id: "miner",
    name: "Astro Miner",
    description: "Heavy mining ship that earns extra coins.",
    log: "Ship log: Dug copper for thirty years. It can tell what a falling rock will do next.",
    color: 0xb86525,
    accent: 0xffe08a,
    theme: "Mining",
    previewSprite: "assets/ships-hd/preview-hammerhead.png",
    hdShipName: "Astro Miner",
    animationStyle: "industrial",
    ability: {
      name: "Salvage Drones",
      coinBonus: 2,
      bossDamage: 1.15,
      passive: "Destroyed threats have a chance to drop extra coins.",
      autoCast: "Drone Sweep: releases salvage coins and repairs the carrier.",
    },
    speed: 0.9,
    radius: 0.5,
  },
  {
    id: "void",
    name: "Void Skimmer",
    description: "Quiet gravity ship that slows falling meteors.",
    log: "Ship log: Found adrift with a warm engine and no door. Meteors slow down to look at it.",
    color: 0x1a2738,
    accent: 0x00e5c8,
    theme: "Void",
    previewSprite: "assets/ships-hd/preview-manta.png",
    hdShipName: "Void Skimmer",
    animationStyle: "phase",
    ability: {
      name: "Gravity Well",
      slow: 0.78,
      hazardSlow: 0.76,
      pierce: 1,
      passive: "Nearby meteors lose speed while the ship stays in control.",
      autoCast: "Stasis Field: slows and damages incoming meteors for a few seconds.",
    },
    speed: 0.96,
    radius: 0.44,
  },
  {
    id: "sentinel",
    name: "Solar Sentinel",
    description: "Defender spacecraft that fires extra side shots.",
    log: "Ship log: Guarded a solar farm alone for nine years. It still checks both sides twice.",
    color: 0xffe066,
    accent: 0xff7a1a,
    theme: "Solar",
    previewSprite: "assets/ships-hd/preview-stiletto.png",
    hdShipName: "Solar Sentinel",
    animationStyle: "shield",
    ability: {
      name: "Guardian Battery",
      extraShots: 1,
      shield: true,
      passive: "Kills feed armor and carrier repairs.",
      autoCast: "Guardian Matrix: adds temporary side shots and hardens the carrier.",
    },
    speed: 0.88,
    radius: 0.52,
  },
  {
    id: "phantom",
    name: "Nebula Phantom",
    description: "Fast stealth craft with very quick targeting.",
    log: "Ship log: Korrin Dask lost it at cards to the captain. Each says they let the other win.",
    color: 0x78ffe1,
    accent: 0x1f8fff,
    theme: "Nebula",
    previewSprite: "assets/ships-hd/preview-discus.png",
    hdShipName: "Phantom Rapier",
    animationStyle: "stealth",
    ability: {
      name: "Phase Lock",
      fireRate: 1.45,
      damage: 0.9,
      evadeChance: 0.22,
      passive: "Low hull activates stealthy evasive targeting.",
      autoCast: "Phase Slip: boosts evasion, fire rate, and speed during danger.",
    },
    speed: 1.28,
    radius: 0.37,
  },
] as const satisfies readonly HeroRow<string>[];

export type HeroId = (typeof ROWS)[number]["id"];

export const HEROES: readonly HeroRow[] = ROWS;

export const HERO_IDS: readonly HeroId[] = ROWS.map(({ id }) => id);

/**
 * The ship with this id, or the first ship for an unknown id: save files, other pilots and the console may send any
 * text.
 */
export const toHeroId = (id: string): HeroId => HERO_IDS.find((known) => known === id) ?? ROWS[0].id;
