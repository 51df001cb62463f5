/** The ship's maximum hull and armour by level, and the price of the next level. */

import { exposeToConsole } from "../../core/console-names";
import { define, ops } from "../../core/operations";
import { clampUpgradeLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { MAX_PLAYER_UPGRADE_LEVEL, UPGRADE_PRICE_SCALE } from "../../core/tables/constants";

declare module "../../core/operations" {
  interface Operations {
    /** The ship's maximum hull, by default at the pilot's hull level. */
    getMaxHealth(level?: number): number;
    /** The ship's maximum armour, by default at the pilot's armour level. */
    getMaxArmor(level?: number): number;
  }
}

define("getMaxHealth", (level = progress.healthLevel) => {
  const upgrades = clampUpgradeLevel(level) - 1;
  const hull = 100 + 18 * upgrades + Math.floor(3.5 * upgrades ** 1.35);
  const factor = ops.getShipSkillBonuses().hullMultiplier ?? 1;
  return Math.round(hull * factor * (ops.getRunModuleBonuses().hullMultiplier ?? 1));
});

define("getMaxArmor", (level = progress.armorLevel) => {
  const upgrades = clampUpgradeLevel(level) - 1;
  const armor = 40 + 16 * upgrades + Math.floor(3 * upgrades ** 1.35);
  const factor = ops.getShipSkillBonuses().armorMultiplier ?? 1;
  return Math.round(armor * factor * (ops.getRunModuleBonuses().armorMultiplier ?? 1));
});

/** Price from this level to the next, in coins; 0 at the last level. */
export function playerUpgradeCostFor(level: number, type: string): number {
  if (level >= MAX_PLAYER_UPGRADE_LEVEL) return 0;
  const price = type === "health" ? 28 + 7 * level + 3.8 * level ** 1.38 : 25 + 6.5 * level + 3.5 * level ** 1.38;
  return Math.round(price * UPGRADE_PRICE_SCALE);
}

/** Price of the pilot's next hull or armour level; 0 at the last level. */
export function getPlayerUpgradeCost(type: "health" | "armor"): number {
  return playerUpgradeCostFor(clampUpgradeLevel(type === "health" ? progress.healthLevel : progress.armorLevel), type);
}

exposeToConsole({ getPlayerUpgradeCost });
