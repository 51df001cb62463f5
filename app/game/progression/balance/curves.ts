/**
 * How hard each sector is: a growth curve, and all figures that follow from it. Sectors and waves count from 1. Speeds
 * are in units per simulation step, times in ms.
 */
import type { WavePlan } from "../../core/state/records";
import { roundUp } from "../../core/values/math";

/** Help after failed attempts at a sector. */
export interface Assist {
  level: 0 | 1 | 2;
  /** Factors on enemy health and on the damage that the ship takes. */
  health: number;
  damage: number;
}

/** What a special meteor's class changes. A missing factor, or 0, counts as 1. */
interface SpecialFactors {
  hp?: number;
  speed?: number;
}

/** From this sector on, the curve rises more slowly. */
const KNEE = 15;
/** The growth at that sector, before it is bent. */
const KNEE_GROWTH = 1 + 0.16 * (KNEE - 1);

const clamp = (value: number, low: number, high: number) => Math.min(high, Math.max(low, Number(value) || 0));

/** Turns any input into a valid sector: a whole number, at least 1. */
export function safeSectorOf(sector: unknown): number {
  return Math.max(1, Math.floor(Number(sector) || 1));
}

function growthOf(sector: number): number {
  const raw = 1 + 0.16 * (sector - 1);
  return sector <= KNEE ? raw ** 1.15 : KNEE_GROWTH ** 1.15 * (raw / KNEE_GROWTH) ** 0.55;
}

export function assistFor(failures: number): Assist {
  if (failures >= 4) return STRONG_HELP;
  return failures >= 2 ? HELP : NO_HELP;
}
export const NO_HELP: Assist = { level: 0, health: 1, damage: 1 };
const HELP: Assist = { level: 1, health: 0.85, damage: 0.8 };
const STRONG_HELP: Assist = { level: 2, health: 0.75, damage: 0.65 };

/** Factors on the number of meteors in the first three sectors. */
const SOFT_START = [0.55, 0.72, 0.88];
/** The same for the three waves of a sector. */
const WAVE_SIZE = [1, 1.18, 1.36];

/** How many meteors must be shot down in a wave. */
export function regularVirizasFor(sector: number, wave: number): number {
  const index = safeSectorOf(sector) - 1;
  const base = 30 + 2.2 * Math.min(index, 19) + 1.4 * Math.max(0, index - 19);
  const size = WAVE_SIZE[clamp(wave, 1, 3) - 1] ?? 1;
  return Math.min(160, Math.round(base * (SOFT_START[index] ?? 1) * size));
}

export function wavePlanFor(sector: number, wave: number, isTutorial = false, eliteRoute = false): WavePlan {
  const index = safeSectorOf(sector) - 1;
  const safeWave = clamp(wave, 1, 3);
  const laterWave = safeWave > 1 ? 1 : 0;
  const raiders = 1 + laterWave + Math.floor(index / 10) + (eliteRoute ? 1 : 0);
  const regularTarget = isTutorial ? 3 + safeWave : regularVirizasFor(sector, wave);
  const enemyTarget = isTutorial ? laterWave : Math.min(eliteRoute ? 5 : 4, raiders);
  const boss = safeWave === 3;
  return { regularTarget, enemyTarget, boss, totalTarget: regularTarget + enemyTarget + (boss ? 1 : 0) };
}

/** A class's health factor, phased in: none of it in sector 1, all of it from sector 16 on. */
export function specialHealthFor(sector: number, factor = 1): number {
  return 1 + (factor - 1) * clamp((safeSectorOf(sector) - 1) / 15, 0, 1);
}

/** A meteor's health (a whole number) and its fall speed. */
export function virizaStatsFor(
  sector: number,
  wave = 1,
  isTutorial = false,
  special: SpecialFactors | null = null,
  assist: Assist = NO_HELP,
): { health: number; speed: number } {
  const safeSector = safeSectorOf(sector);
  const safeWave = clamp(wave, 1, 3);
  const health = isTutorial ? 2 + safeWave : 5 * growthOf(safeSector) * (1 + 0.1 * (safeWave - 1));
  const pace = Math.min(1.9, 1 + 0.05 * Math.min(safeSector - 1, 9) + 0.005 * Math.max(0, safeSector - 10));
  return {
    health: Math.max(1, roundUp(health * specialHealthFor(safeSector, special?.hp || 1) * assist.health)),
    speed: 0.026 * pace * (special?.speed || 1),
  };
}

/** The chance that a meteor is special, 0 to 1. */
export function specialVirizaChanceFor(sector: number): number {
  const safeSector = safeSectorOf(sector);
  return safeSector < 4 ? 0 : Math.min(0.3, 0.06 + 0.012 * (safeSector - 4));
}

export function enemyHealthFor(sector: number, assist: Assist = NO_HELP): number {
  return 8 * growthOf(safeSectorOf(sector)) ** 0.75 * assist.health;
}

export function bossHealthFor(sector: number, assist: Assist = NO_HELP): number {
  return 110 * growthOf(safeSectorOf(sector)) ** 0.7 * assist.health;
}

/** Factor on all damage that the ship takes. */
export function damageScaleFor(sector: number, assist: Assist = NO_HELP): number {
  const safeSector = safeSectorOf(sector);
  const scale = safeSector <= 8 ? 0.6 + (0.4 * (safeSector - 1)) / 7 : Math.min(1.5, 1 + 0.012 * (safeSector - 8));
  return scale * assist.damage;
}

const BOSS_COOLDOWNS = [
  { min: 1200, max: 1500 },
  { min: 950, max: 1250 },
  { min: 760, max: 1000 },
] as const;

/** Time between two volleys of a boss in ms, by its phase (1 to 3). */
export function bossCooldownRange(phase: number): { min: number; max: number } {
  return BOSS_COOLDOWNS[clamp(Math.floor(phase), 1, 3) - 1] ?? BOSS_COOLDOWNS[0];
}
