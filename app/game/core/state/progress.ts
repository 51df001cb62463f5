/** The pilot's record: what remains of all runs. One object for the life of the page, changed in place. */

import { safeStorageGet } from "../browser/storage";
import { GRAPHICS_QUALITY_KEY } from "../tables/constants";
import { GRAPHICS_QUALITY_PRESETS } from "../tables/quality-presets.data";
import { random } from "../values/random";

/** The present score season; `bestScore` belongs to it. */
export const SCORE_SEASON = 1;

/** Other rooms add the fields that they own, by declaration merging. */
export interface ProgressRecord {
  /** The pilot's credits. */
  coins: number;
  /** Id of the chosen ship. */
  hero: string;
  cosmetic: string;
  /** Id of the equipped primary weapon. */
  weapon: string;
  playerName: string;
  /** True once the pilot has a name of their own, typed or from the account. */
  usernameChosen: boolean;
  /** First naming, ms since the epoch; 0 = not yet. */
  pilotCreatedAt: number;
  totalRunsStarted: number;
  totalSectorsLaunched: number;
  /** Best run of the season, with its sector (from 1) and wave. */
  bestScore: number;
  scoreSeason: number;
  bestSector: number;
  bestWave: number;
  bestCombo: number;
  /** Last save or score checkpoint, ms since the epoch. */
  lastSeen: number;
  tutorialComplete: boolean;
  /** Carried for older records. */
  dailyChallengeDate: string;
  completedDailyChallenges: string[];
  completedWeeklyChallenges: string[];
  /** Hull upgrade level. */
  healthLevel: number;
  armorLevel: number;
  ownedCosmetics: string[];
  ownedWeapons: string[];
  weaponLevels: Record<string, number>;
  /** Master volume, 0 to 1. */
  volume: number;
  muted: boolean;
  pilotXp: number;
  /** Unlocked skill nodes by ship. */
  shipSkills: Record<string, string[]>;
  completedQuests: string[];
  graphicsQuality: string;
  showFps: boolean;
  autoQuality: boolean;
  accountEmail: string;
  /** Empty when signed out. */
  accountId: string;
  /** Role in a squad. */
  shipRole: string;
}

/** Whether this looks like a phone or tablet, for the first choice of quality. */
function likelyMobile(): boolean {
  if (typeof navigator === "undefined" || typeof window === "undefined") return false;
  if (/android/i.test(navigator.userAgent)) return true;
  return navigator.maxTouchPoints > 0 && Math.min(window.innerWidth, window.innerHeight) < 820;
}

/** The quality chosen on this device, else one for its kind. */
function firstQuality(): string {
  const chosen = safeStorageGet(GRAPHICS_QUALITY_KEY);
  if (chosen && Object.hasOwn(GRAPHICS_QUALITY_PRESETS, chosen)) return chosen;
  return likelyMobile() ? "low" : "medium";
}

/** A new pilot's record. The order of the fields is their order in every stored copy. */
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
    graphicsQuality: firstQuality(),
    showFps: true,
    autoQuality: true,
    accountEmail: "",
    accountId: "",
    shipRole: "vanguard",
  };
}

export const progress: ProgressRecord = createDefaultProgress();
