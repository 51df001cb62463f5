/** The upgrade to buy next: the gun in hand, then the hull, turn by turn. */
import { MAX_WEAPON_LEVEL } from "../core/constants";
import { ops } from "../core/operations";
import { progress } from "../core/progress";
import { WEAPONS } from "../core/tables";

export interface UpgradeOffer {
  label: string;
  cost: number;
  buy(): void;
}

/** Nothing when both are at their last level. */
export function nextUpgrade(): UpgradeOffer | undefined {
  const gun = WEAPONS.find(({ id }) => id === progress.weapon) ?? WEAPONS[0];
  const level = gun ? ops.getWeaponLevel(gun.id) : MAX_WEAPON_LEVEL;
  const hullCost = ops.getPlayerUpgradeCost("health");
  const isHullBehind = hullCost > 0 && progress.healthLevel < level;
  if (gun && level < MAX_WEAPON_LEVEL && !isHullBehind) {
    return {
      label: `${gun.name} level ${level + 1}`,
      cost: ops.getWeaponUpgradeCost(gun),
      buy: () => ops.upgradeWeapon(gun.id),
    };
  }
  if (hullCost <= 0) return undefined;
  return {
    label: `Hull level ${progress.healthLevel + 1}`,
    cost: hullCost,
    buy: () => ops.upgradePlayerStat("health"),
  };
}
