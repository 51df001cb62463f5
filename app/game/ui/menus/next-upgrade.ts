/** Suggests the next upgrade: the equipped gun first, then the hull. */

import { getWeaponLevel, getWeaponUpgradeCost } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { WEAPONS } from "../../core/tables";
import { MAX_WEAPON_LEVEL } from "../../core/tables/constants";
import { getPlayerUpgradeCost } from "../../progression/balance/ship-strength";
import { upgradePlayerStat, upgradeWeapon } from "./purchases";

/**
 * `buy` pays through the functions in purchases, so an offer itself changes nothing until it is
 * called.
 */
interface UpgradeOffer {
  label: string;
  cost: number;
  buy(): void;
}

/** Undefined if both have their maximum level. */
export function nextUpgrade(): UpgradeOffer | undefined {
  // An unknown weapon id falls back to the first gun of the table. If the table is empty, the
  // level counts as the maximum and the hull is next.
  const gun = WEAPONS.find(({ id }) => id === progress.weapon) ?? WEAPONS[0];
  const level = gun ? getWeaponLevel(gun.id) : MAX_WEAPON_LEVEL;
  if (gun && level < MAX_WEAPON_LEVEL) {
    return {
      label: `${gun.name} level ${level + 1}`,
      cost: getWeaponUpgradeCost(gun),
      buy: () => upgradeWeapon(gun.id),
    };
  }
  // A cost of 0 or less means that there is no hull upgrade to sell.
  const cost = getPlayerUpgradeCost("health");
  return cost > 0 ? { label: "Hull upgrade", cost, buy: () => upgradePlayerStat("health") } : undefined;
}
