/**
 * The pilot's save data: coins, equipment, levels and statistics. `ops.saveProgress()` saves it to the browser and to
 * the pilot's account.
 *
 * `progress` is always the same object, but another tab or the account can replace what its fields hold. So don't keep
 * `progress.weaponLevels` and the like in a variable.
 */

import { detectRuntimeProfile } from "../browser/runtime-profile";
import { safeStorageGet } from "../browser/storage";
import { GRAPHICS_QUALITY_KEY } from "../tables/constants";
import { GRAPHICS_QUALITY_PRESETS } from "../tables/quality-presets.data";
import { random } from "../values/random";

/** The current season of the high score. A new season resets `bestScore`. */
export const SCORE_SEASON = 1;

/**
 * Other folders add the fields that they own, by declaration merging. Ids are plain strings, since a save file of
 * another version may hold unknown ones: `getHero()` and `getWeapon()` in lookups.ts find the row, or take the first
 * one.
 */
export interface ProgressRecord {
  // ---- The pilot ----------------------------------------------------------------
  playerName: string;
  /** False while the pilot still has a generated name. */
  usernameChosen: boolean;
  /** When the pilot first chose a name, in ms since 1970. 0 = not yet. */
  pilotCreatedAt: number;
  /** When this record was last saved, in ms since 1970. */
  lastSeen: number;
  /** Empty while signed out. */
  accountId: string;
  accountEmail: string;
  /** Experience. It determines the pilot's level (pilot-level.ts). */
  pilotXp: number;
  coins: number;

  // ---- Equipment ----------------------------------------------------------------
  /** Id of the selected ship. */
  hero: string;
  /** Id of the equipped gun. */
  weapon: string;
  /** Id of the selected engine look. */
  cosmetic: string;
  /** Squad role. Its bonuses apply in every run. */
  shipRole: string;
  ownedWeapons: string[];
  ownedCosmetics: string[];
  /** Hull upgrade level. */
  healthLevel: number;
  armorLevel: number;
  weaponLevels: Record<string, number>;
  /** Ids of the skills that were bought for each ship. */
  shipSkills: Record<string, string[]>;

  // ---- Achievements ---------------------------------------------------------------
  totalRunsStarted: number;
  totalSectorsLaunched: number;
  /** The season's best run, with the sector (from 1) and wave it reached. */
  bestScore: number;
  bestSector: number;
  bestWave: number;
  scoreSeason: number;
  bestCombo: number;
  tutorialComplete: boolean;
  completedQuests: string[];
  completedDailyChallenges: string[];
  completedWeeklyChallenges: string[];
  /** Unused, but older save files have it. */
  dailyChallengeDate: string;

  // ---- Settings -------------------------------------------------------------------
  /** Master volume, 0 to 1. */
  volume: number;
  muted: boolean;
  graphicsQuality: string;
  autoQuality: boolean;
  showFps: boolean;
}

/** The quality chosen on this device, or a default for this kind of device. */
function initialQuality(): string {
  const chosen = safeStorageGet(GRAPHICS_QUALITY_KEY);
  if (chosen && Object.hasOwn(GRAPHICS_QUALITY_PRESETS, chosen)) return chosen;
  // Tests of rules run without a window.
  return typeof window !== "undefined" && detectRuntimeProfile().isMobile ? "low" : "medium";
}

/** The record of a new pilot. Save files have their fields in this order. */
export function createDefaultProgress(): ProgressRecord {
  return {
    coins: 0,
    hero: "scout",
    cosmetic: "default",
    weapon: "pulse",
    playerName: `Pilot-${1000 + Math.floor(random() * 9000)}`,
    usernameChosen: false,
    pilotCreatedAt: 0,
    totalRunsStarted: 0,
    totalSectorsLaunched: 0,
    bestScore: 0,
    scoreSeason: SCORE_SEASON,
    bestSector: 1,
    bestWave: 1,
    bestCombo: 0,
    lastSeen: Date.now(),
    tutorialComplete: false,
    dailyChallengeDate: "",
    completedDailyChallenges: [],
    completedWeeklyChallenges: [],
    healthLevel: 1,
    armorLevel: 1,
    ownedCosmetics: ["default"],
    ownedWeapons: ["pulse"],
    weaponLevels: { pulse: 1 },
    volume: 0.75,
    muted: false,
    pilotXp: 0,
    shipSkills: {},
    completedQuests: [],
    graphicsQuality: initialQuality(),
    showFps: true,
    autoQuality: true,
    accountEmail: "",
    accountId: "",
    shipRole: "vanguard",
  };
}

export const progress: ProgressRecord = createDefaultProgress();
