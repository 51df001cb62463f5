/** How the bot spends its coins: it buys the cheapest upgrade first, but gun upgrades may cost twice as much. */
import { WAR_CARRIER_UPGRADES } from "../../app/game/combat/carrier/upgrades.data.ts";
import { getWarUpgradeCost, getWarUpgradeLevel } from "../../app/game/combat/carrier/upgrades.ts";
import { getWeapon, getWeaponLevel, getWeaponUpgradeCost } from "../../app/game/core/state/lookups.ts";
import { progress } from "../../app/game/core/state/progress.ts";
import { MAX_WEAPON_LEVEL } from "../../app/game/core/tables/constants.ts";
import * as tables from "../../app/game/core/tables/index.ts";
import { getPlayerUpgradeCost } from "../../app/game/progression/balance/ship-strength.ts";
import { buyWarUpgrade } from "../../app/game/ui/menus/carrier-upgrades.ts";
import { buyOrEquipWeapon, upgradePlayerStat, upgradeWeapon } from "../../app/game/ui/menus/purchases.ts";

/** Damage per second against meteors that a gun would have if all coins were spent on it. */
function potentialDamage(gun: tables.WeaponRow): number {
  const isOwned = progress.ownedWeapons.includes(gun.id);
  let left = progress.coins - (isOwned ? 0 : gun.cost);
  // A gun that is too expensive ranks last.
  if (left < 0) return 0;
  let level = isOwned ? getWeaponLevel(gun.id) : 1;
  const price = () => tables.weaponUpgradeCostFor(level, tables.weaponBasePrice(gun));
  // Buys levels on paper only. With 100 coins and prices of 40, 50 and 60, it gains two levels and
  // keeps 10 coins.
  for (; level < MAX_WEAPON_LEVEL && price() <= left; level++) left -= price();
  const { virizaDamage, fireRate, shots, rateCap } = tables.calculateWeaponStats(gun, level);
  // Two shots every 250 ms make 8 per second, unless `rateCap` is lower.
  return virizaDamage * Math.min(rateCap, (1000 * shots) / fireRate);
}

/**
 * The list is sorted by cost divided by worth, so a gun upgrade for 180 counts as 90 and comes
 * before a hull upgrade for 100.
 */
const gunOffer = () => ({
  cost: getWeaponUpgradeCost(getWeapon()),
  worth: 2,
  buy: () => upgradeWeapon(progress.weapon),
});

/** The affordable upgrades, best value first. */
const offers = (onlyGuns: boolean) =>
  (onlyGuns ? [gunOffer()] : [gunOffer(), ...otherOffers()])
    .filter(({ cost }) => cost > 0 && cost <= progress.coins)
    .sort((a, b) => a.cost / a.worth - b.cost / b.worth);

/**
 * Built anew for each list, because a purchase changes levels and prices. Carrier upgrades at
 * their maximum are left out.
 */
const otherOffers = () => [
  { cost: getPlayerUpgradeCost("health"), worth: 1, buy: () => upgradePlayerStat("health") },
  { cost: getPlayerUpgradeCost("armor"), worth: 1, buy: () => upgradePlayerStat("armor") },
  ...WAR_CARRIER_UPGRADES.filter(({ id, max }) => getWarUpgradeLevel(id) < max).map((upgrade) => ({
    cost: getWarUpgradeCost(upgrade),
    worth: 1,
    buy: () => buyWarUpgrade(upgrade.id),
  })),
];

/**
 * The gun is chosen first, since `gunOffer` prices upgrades for whichever gun is equipped.
 */
export function goShopping(onlyGuns: boolean): void {
  // Sorts a copy, so the shared table keeps its order.
  const [best] = tables.WEAPONS.toSorted((a, b) => potentialDamage(b) - potentialDamage(a));
  if (best && best.id !== progress.weapon) buyOrEquipWeapon(best.id);
  for (let remaining = offers(onlyGuns); remaining[0]; ) {
    const { coins } = progress;
    remaining[0].buy();
    // Fewer coins are the proof of a purchase. After one, the offers are worked out again; after a
    // refusal, only that offer is dropped and the next one tried. So a refused offer can't repeat
    // forever, and shopping ends when no offer remains.
    const wasBought = progress.coins < coins;
    remaining = wasBought ? offers(onlyGuns) : remaining.slice(1);
  }
}
