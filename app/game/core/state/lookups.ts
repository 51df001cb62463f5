/** The pilot's choices and levels, turned into the rows and numbers that they stand for. */

import { exposeToConsole } from "../console-names";
import { define, ops } from "../operations";
import {
  BOSS_SECTOR_PROFILES,
  type BossProfile,
  COSMETICS,
  type CosmeticRow,
  calculateWeaponStats,
  GUN_MILESTONES,
  HEROES,
  type HeroRow,
  RUN_MODULES,
  roundTo,
  SHIP_SKILL_NODES,
  WEAPONS,
  type WeaponRow,
  type WeaponStats,
  weaponBasePrice,
  weaponUpgradeCostFor,
} from "../tables";
import { CARRIER_BASE_INTEGRITY, MAX_PLAYER_UPGRADE_LEVEL, MAX_WEAPON_LEVEL } from "../tables/constants";
import { pilotLevelFor } from "./pilot-level";
import { progress } from "./progress";
import type { Modifiers } from "./records";
import { run } from "./run";

declare module "../operations" {
  interface Operations {
    /** The engine look that the pilot wears. */
    getCosmetic(): CosmeticRow;
    /** A weapon at the pilot's level, with the bonuses of ship and run. */
    getWeaponStats(weapon: WeaponRow): WeaponStats;
    /** What a ship's skill nodes give together. Copy it before changing it. */
    getShipSkillBonuses(heroId?: string): Readonly<Modifiers>;
    /** What the run module in force gives. Copy it before changing it. */
    getRunModuleBonuses(): Readonly<Modifiers>;
    /** The carrier's full integrity, by default at the pilot's armour level. */
    getCarrierMaxIntegrity(armorLevel?: number): number;
    /** The boss of a sector (counted from 0), by default of the present one. */
    getBossProfile(sectorIndex?: number): BossProfile;
  }
}

const clampLevel = (level: unknown, most: number) => Math.min(most, Math.max(1, Number(level) || 1));

/** How far a gun's looks have come by its level. */
export function weaponTier(level: number): 0 | 1 | 2 {
  return level >= GUN_MILESTONES.markThree ? 2 : level >= GUN_MILESTONES.markTwo ? 1 : 0;
}

/** A hull or armor level within its bounds; 1 when it is none. */
export function clampUpgradeLevel(level: unknown): number {
  return clampLevel(level, MAX_PLAYER_UPGRADE_LEVEL);
}

const FACTORS = new Set(["autoCooldown", "damageReduction", "carrierDamageReduction", "carrierRepair", "heatPenalty"]);

/** Folds bonuses into a total: factors multiply, all else adds. Fields that are no bonus are passed over. */
export function addBonuses(total: Modifiers, bonuses: object): Modifiers {
  for (const [key, value] of Object.entries(bonuses)) {
    if (typeof value !== "number" || key === "cost" || key === "color") continue;
    const isFactor = key.endsWith("Multiplier") || FACTORS.has(key);
    total[key] = isFactor ? (total[key] ?? 1) * value : (total[key] ?? 0) + value;
  }
  return total;
}

const NO_BONUSES: Readonly<Modifiers> = Object.freeze({});
const moduleBonuses = new Map(RUN_MODULES.map((row) => [row.id, Object.freeze(addBonuses({}, row))]));

/** The row with this id, else the table's first. */
function rowOf<Row extends { id: string }>(table: readonly Row[], id: string): Row {
  return table.find((row) => row.id === id) ?? (table[0] as Row);
}

/** The pilot's ship. */
export function getHero(): HeroRow {
  return rowOf(HEROES, progress.hero);
}
define("getCosmetic", () => rowOf(COSMETICS, progress.cosmetic));
/** The equipped weapon with its live numbers. */
export function getWeapon(): WeaponStats {
  return ops.getWeaponStats(rowOf(WEAPONS, progress.weapon));
}
/** A weapon's level, 1 to 45. */
export function getWeaponLevel(id: string): number {
  return clampLevel(progress.weaponLevels?.[id], MAX_WEAPON_LEVEL);
}

define("getWeaponStats", (weapon) => {
  const stats = calculateWeaponStats(weapon, getWeaponLevel(weapon.id));
  const bonuses = ops.getRunModuleBonuses();
  const factor = (ops.getShipSkillBonuses().damageMultiplier ?? 1) * (bonuses.damageMultiplier ?? 1);
  const fireRate = Math.max(120, Math.round(stats.fireRate / (bonuses.fireRateMultiplier ?? 1)));
  stats.dps = roundTo((stats.damage * factor * 1000 * stats.shots) / fireRate, 1);
  stats.damage = roundTo(stats.damage * factor, 2);
  stats.virizaDamage = roundTo(stats.virizaDamage * factor, 2);
  stats.fireRate = fireRate;
  stats.firePerSecond = roundTo(1000 / fireRate, 1);
  return stats;
});

/** Coins for a weapon's next level; 0 at the last. */
export function getWeaponUpgradeCost(weapon: WeaponRow): number {
  return weaponUpgradeCostFor(getWeaponLevel(weapon.id), weaponBasePrice(weapon));
}
export function getPilotLevel(): number {
  return pilotLevelFor(progress.pilotXp);
}

/** Ids of the skill nodes that the pilot owns for a ship, by default the present one. */
export function getUnlockedShipSkills(heroId: string = getHero().id): readonly string[] {
  const skills = progress.shipSkills?.[heroId];
  return Array.isArray(skills) ? skills : [];
}

/** The sums of the skills that were last asked for: a fight asks some dozen times in a step. */
const skillBonuses = new Map<string, Readonly<Modifiers>>();

define("getShipSkillBonuses", (heroId) => {
  const unlocked = getUnlockedShipSkills(heroId);
  if (unlocked.length === 0) return NO_BONUSES;
  const skills = unlocked.join();
  let total = skillBonuses.get(skills);
  if (!total) {
    const nodes = SHIP_SKILL_NODES.filter((node) => unlocked.includes(node.id));
    total = Object.freeze(nodes.reduce(addBonuses, {}));
    skillBonuses.set(skills, total);
  }
  return total;
});

define("getRunModuleBonuses", () => moduleBonuses.get(run.activeWaveModule) ?? NO_BONUSES);

define("getCarrierMaxIntegrity", (armorLevel = progress.armorLevel) => {
  const past = clampUpgradeLevel(armorLevel) - 1;
  return CARRIER_BASE_INTEGRITY + Math.floor(18 * past + 5.5 * past ** 1.2);
});

/** The radius within which the ship is hit. */
export function getPlayerHitRadius(): number {
  return getHero().radius * 0.85;
}

define("getBossProfile", (sectorIndex = run.levelIndex) => {
  return BOSS_SECTOR_PROFILES[sectorIndex % BOSS_SECTOR_PROFILES.length] ?? (BOSS_SECTOR_PROFILES[0] as BossProfile);
});

exposeToConsole({
  getHero,
  getWeapon,
  getWeaponLevel,
  getWeaponUpgradeCost,
  getPilotLevel,
  getUnlockedShipSkills,
  getPlayerHitRadius,
});
