/** The carrier's permanent upgrades: their levels, their prices, and the effect of the hull plating. */
import { wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { type CarrierUpgrade, type CarrierUpgradeId, WAR_CARRIER_UPGRADES } from "./upgrades.data";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Level of each carrier upgrade by id. Missing means 0. */
    carrierBaseUpgrades?: Record<string, number>;
  }
}

const PRICE_GROWTH = 1.68;
const INTEGRITY_PER_LEVEL = 180;

const maxLevels = Object.fromEntries(WAR_CARRIER_UPGRADES.map(({ id, max }) => [id, max])) as Record<
  CarrierUpgradeId,
  number
>;

/** An upgrade's level. Invalid values in the save data are clamped. */
export function getWarUpgradeLevel(id: CarrierUpgradeId): number {
  const level = Math.floor(Number(progress.carrierBaseUpgrades?.[id]) || 0);
  return Math.min(maxLevels[id], Math.max(0, level));
}

/** Price of the next level, in coins. */
export function getWarUpgradeCost({ id, baseCost }: CarrierUpgrade): number {
  return Math.ceil(baseCost * PRICE_GROWTH ** getWarUpgradeLevel(id));
}

/** The sum of all levels, shown as "Carrier Power". */
export function getWarTotalLevel(): number {
  return WAR_CARRIER_UPGRADES.reduce((sum, { id }) => sum + getWarUpgradeLevel(id), 0);
}

export function raiseWarUpgrade(id: CarrierUpgradeId): void {
  progress.carrierBaseUpgrades = { ...progress.carrierBaseUpgrades, [id]: getWarUpgradeLevel(id) + 1 };
}

wrap("getCarrierMaxIntegrity", "carrier-upgrades", (next) => (armorLevel) => {
  return next(armorLevel) + INTEGRITY_PER_LEVEL * getWarUpgradeLevel("hull");
});

wrap("getMenuHeader", "carrier-upgrades", (next) => () => {
  const header = next();
  return { ...header, loadout: `${header.loadout} | Carrier Power ${getWarTotalLevel()}` };
});
