/** Looks up the table rows and numbers behind the pilot's ship, gun and levels. */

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
    /** The selected engine look. */
    getCosmetic(): CosmeticRow;
    /** A gun's numbers at the pilot's level, with the bonuses of the ship and the run. */
    getWeaponStats(weapon: WeaponRow): WeaponStats;
    /** The sum of a ship's skills, by default the selected one's. Copy it before changing it. */
    getShipSkillBonuses(heroId?: string): Readonly<Modifiers>;
    /** The bonuses of the run and its modules, as a new record: layers add theirs to it. */
    getRunModuleBonuses(): Modifiers;
    /** The carrier's maximum integrity, by default at the pilot's armor level. */
    getCarrierMaxIntegrity(armorLevel?: number): number;
    /** The boss of a sector (counted from 0), by default the current one. */
    getBossProfile(sectorIndex?: number): BossProfile;
  }
}

const clampLevel = (level: unknown, max: number) => Math.min(max, Math.max(1, Number(level) || 1));

/** A gun looks better at higher levels: 0, 1 or 2. */
export function weaponTier(level: number): 0 | 1 | 2 {
  return level >= GUN_MILESTONES.markThree ? 2 : level >= GUN_MILESTONES.markTwo ? 1 : 0;
}

/** A valid hull or armor level. Anything that is not a number becomes 1. */
export function clampUpgradeLevel(level: unknown): number {
  return clampLevel(level, MAX_PLAYER_UPGRADE_LEVEL);
}

/** Bonuses that multiply although their names don't end in Multiplier. */
const FACTORS = new Set(["autoCooldown", "damageReduction", "carrierDamageReduction", "carrierRepair", "heatPenalty"]);

/** Adds bonuses to a total (see `Modifiers`). Skips fields that aren't bonuses, so a whole table row can be passed. */
export function addBonuses(total: Modifiers, bonuses: object): Modifiers {
  for (const key in bonuses) {
    const value: unknown = (bonuses as Modifiers)[key];
    if (typeof value !== "number" || key === "cost" || key === "color") continue;
    const isFactor = key.endsWith("Multiplier") || FACTORS.has(key);
    total[key] = isFactor ? (total[key] ?? 1) * value : (total[key] ?? 0) + value;
  }
  return total;
}

const moduleBonuses = new Map(RUN_MODULES.map((row) => [row.id, addBonuses({}, row)]));

/** The row with this id, or the table's first row if there is none. */
function rowOf<Row extends { id: string }>(table: readonly Row[], id: string): Row {
  return table.find((row) => row.id === id) ?? (table[0] as Row);
}

/** The selected ship. */
export function getHero(): HeroRow {
  return rowOf(HEROES, progress.hero);
}

define("getCosmetic", () => rowOf(COSMETICS, progress.cosmetic));

/** The equipped gun with its current numbers. */
export function getWeapon(): WeaponStats {
  return ops.getWeaponStats(rowOf(WEAPONS, progress.weapon));
}

/** A gun's level, 1 to 45. */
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

/** Coins for a gun's next level. 0 at the highest level. */
export function getWeaponUpgradeCost(weapon: WeaponRow): number {
  return weaponUpgradeCostFor(getWeaponLevel(weapon.id), weaponBasePrice(weapon));
}

export function getPilotLevel(): number {
  return pilotLevelFor(progress.pilotXp);
}

/** Ids of a ship's unlocked skills, by default the selected one's. */
export function getUnlockedShipSkills(heroId: string = getHero().id): readonly string[] {
  const skills = progress.shipSkills?.[heroId];
  return Array.isArray(skills) ? skills : [];
}

define("getShipSkillBonuses", (heroId) => {
  const unlocked = getUnlockedShipSkills(heroId);
  return SHIP_SKILL_NODES.filter(({ id }) => unlocked.includes(id)).reduce(addBonuses, {});
});

define("getRunModuleBonuses", () => ({ ...moduleBonuses.get(run.activeWaveModule) }));

define("getCarrierMaxIntegrity", (armorLevel = progress.armorLevel) => {
  const upgrades = clampUpgradeLevel(armorLevel) - 1;
  return CARRIER_BASE_INTEGRITY + Math.floor(18 * upgrades + 5.5 * upgrades ** 1.2);
});

/** Collision radius of the ship. */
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
