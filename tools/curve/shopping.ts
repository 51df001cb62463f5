/** What the measuring pilot does with coins: the cheapest first, and guns are worth twice their price. */
import { WAR_CARRIER_UPGRADES } from "../../app/game/combat/carrier/upgrades.data.ts";
import { getWarUpgradeCost, getWarUpgradeLevel } from "../../app/game/combat/carrier/upgrades.ts";
import { getWeapon, getWeaponLevel, getWeaponUpgradeCost } from "../../app/game/core/state/lookups.ts";
import { progress } from "../../app/game/core/state/progress.ts";
import { MAX_WEAPON_LEVEL } from "../../app/game/core/tables/constants.ts";
import * as tables from "../../app/game/core/tables/index.ts";
import { getPlayerUpgradeCost } from "../../app/game/progression/balance/ship-strength.ts";
import { buyWarUpgrade } from "../../app/game/ui/menus/carrier-upgrades.ts";
import { buyOrEquipWeapon, upgradePlayerStat, upgradeWeapon } from "../../app/game/ui/menus/purchases.ts";

/** Damage a second to meteors that a gun would do if all coins went into it. */
function promiseOf(gun: tables.WeaponRow): number {
  const isOwned = progress.ownedWeapons.includes(gun.id);
  let left = progress.coins - (isOwned ? 0 : gun.cost);
  if (left < 0) return 0;
  let level = isOwned ? getWeaponLevel(gun.id) : 1;
  const price = () => tables.weaponUpgradeCostFor(level, tables.weaponBasePrice(gun));
  for (; level < MAX_WEAPON_LEVEL && price() <= left; level++) left -= price();
  const { virizaDamage, fireRate, shots, rateCap } = tables.calculateWeaponStats(gun, level);
  return virizaDamage * Math.min(rateCap, (1000 * shots) / fireRate);
}

const gunOffer = () => ({
  cost: getWeaponUpgradeCost(getWeapon()),
  worth: 2,
  buy: () => upgradeWeapon(progress.weapon),
});

/** What could be bought now, by what it is worth waiting for. */
const offers = (onlyGuns: boolean) =>
  (onlyGuns ? [gunOffer()] : [gunOffer(), ...otherOffers()])
    .filter(({ cost }) => cost > 0 && cost <= progress.coins)
    .sort((a, b) => a.cost / a.worth - b.cost / b.worth);

const otherOffers = () => [
  { cost: getPlayerUpgradeCost("health"), worth: 1, buy: () => upgradePlayerStat("health") },
  { cost: getPlayerUpgradeCost("armor"), worth: 1, buy: () => upgradePlayerStat("armor") },
  ...WAR_CARRIER_UPGRADES.filter(({ id, max }) => getWarUpgradeLevel(id) < max).map((upgrade) => ({
    cost: getWarUpgradeCost(upgrade),
    worth: 1,
    buy: () => buyWarUpgrade(upgrade.id),
  })),
];

export function goShopping(onlyGuns: boolean): void {
  const [best] = tables.WEAPONS.toSorted((a, b) => promiseOf(b) - promiseOf(a));
  if (best && best.id !== progress.weapon) buyOrEquipWeapon(best.id);
  for (let wanted = offers(onlyGuns); wanted[0]; ) {
    const { coins } = progress;
    wanted[0].buy();
    // What the shop refuses is passed over.
    wanted = progress.coins < coins ? offers(onlyGuns) : wanted.slice(1);
  }
}
