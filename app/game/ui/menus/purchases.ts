/** Everything that the pilot can buy or equip, except for the carrier's upgrades (carrier-upgrades.ts). */

import { createPlayer, refreshPlayerVisualForProgressChange } from "../../combat/ships/player-ship";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { spendOnce } from "../../core/state/earnings";
import {
  clampUpgradeLevel,
  getHero,
  getUnlockedShipSkills,
  getWeaponLevel,
  getWeaponUpgradeCost,
} from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { COSMETICS, calculateWeaponStats, HEROES, SHIP_SKILL_NODES, WEAPONS } from "../../core/tables";
import { MAX_PLAYER_UPGRADE_LEVEL, MAX_WEAPON_LEVEL } from "../../core/tables/constants";
import { playLevelUpSound, playUiSound } from "../../engine/audio/interface-sounds";
import { getPlayerUpgradeCost } from "../../progression/balance/ship-strength";
import { notify } from "./notify";

/** Spends the coins, or shows the refusal and returns false. `key` identifies the purchase, as in `spendOnce`. */
export function spendOrRefuse(key: string, cost: number, refusal: string): boolean {
  if (progress.coins < cost) {
    notify(refusal, "error");
    return false;
  }
  spendOnce(key, cost);
  return true;
}

export function afterPurchase(): void {
  ops.saveProgress();
  ops.renderMenus();
  ops.updateHud();
}

export function chooseShip(id: string): void {
  if (!HEROES.some((row) => row.id === id)) return;
  progress.hero = id;
  ops.saveProgress();
  createPlayer();
  // In a run, the new ship may have a weaker hull than the last one.
  run.playerHealth = Math.min(ops.getMaxHealth(), run.playerHealth);
  run.playerArmor = Math.min(ops.getMaxArmor(), run.playerArmor);
  ops.renderMenus();
  ops.updateHud();
}

/** Buys an upgrade for one ship. The payload is `<ship id>:<upgrade id>`. */
export function unlockShipSkill(payload: string): void {
  const [shipId = "", nodeId = ""] = payload.split(":");
  const ship = HEROES.find((row) => row.id === shipId);
  const node = SHIP_SKILL_NODES.find((row) => row.id === nodeId);
  if (!ship || !node || getUnlockedShipSkills(shipId).includes(nodeId)) return;
  if (!spendOrRefuse(`skill:${shipId}:${nodeId}`, node.cost, "Collect more coins to unlock that ship skill.")) {
    playUiSound("error");
    return;
  }
  progress.shipSkills = { ...progress.shipSkills, [shipId]: [...getUnlockedShipSkills(shipId), nodeId] };
  if (shipId === getHero().id) {
    run.playerHealth = Math.min(ops.getMaxHealth(), run.playerHealth + 8);
    run.playerArmor = Math.min(ops.getMaxArmor(), run.playerArmor + 8);
  }
  notify(`${ship.name} unlocked ${node.name}.`);
  playUiSound("module");
  playLevelUpSound(2);
  afterPurchase();
}

/** Equips an engine trail. Buys it first if necessary. */
export function buyOrEquipCosmetic(id: string): void {
  const row = COSMETICS.find((cosmetic) => cosmetic.id === id);
  if (!row) return;
  if (!progress.ownedCosmetics.includes(id)) {
    if (!spendOrRefuse(`look:${id}`, row.cost, "Collect more coins to buy that cosmetic.")) return;
    progress.ownedCosmetics.push(id);
  }
  progress.cosmetic = id;
  createPlayer();
  afterPurchase();
}

/** Equips a weapon. Buys it first if necessary. */
export function buyOrEquipWeapon(id: string): void {
  const row = WEAPONS.find((weapon) => weapon.id === id);
  if (!row) return;
  if (!progress.ownedWeapons.includes(id)) {
    if (!spendOrRefuse(`gun:${id}`, row.cost, "Collect more coins to buy that weapon.")) return;
    progress.ownedWeapons.push(id);
  }
  progress.weapon = id;
  refreshPlayerVisualForProgressChange();
  afterPurchase();
}

/** Buys the next level of an owned weapon. */
export function upgradeWeapon(id: string): void {
  const row = WEAPONS.find((weapon) => weapon.id === id);
  const level = getWeaponLevel(id);
  if (!row || !progress.ownedWeapons.includes(id) || level >= MAX_WEAPON_LEVEL) return;
  const cost = getWeaponUpgradeCost(row);
  if (!spendOrRefuse(`gun:${id}:${level + 1}`, cost, "Collect more coins to upgrade that weapon.")) return;
  progress.weaponLevels = { ...progress.weaponLevels, [id]: level + 1 };
  const stats = calculateWeaponStats(row, level + 1);
  notify(
    `${row.name} upgraded to level ${level + 1}: ${stats.damage} ship damage, ${stats.virizaDamage} meteor damage, ${stats.firePerSecond}/s fire.`,
  );
  if (progress.weapon === id) refreshPlayerVisualForProgressChange();
  afterPurchase();
}

/** Buys the next level of hull or armor. */
export function upgradePlayerStat(type: "health" | "armor"): void {
  const field = type === "health" ? "healthLevel" : "armorLevel";
  const level = clampUpgradeLevel(progress[field]);
  if (level >= MAX_PLAYER_UPGRADE_LEVEL) return;
  const cost = getPlayerUpgradeCost(type);
  if (!spendOrRefuse(`${type}:${level + 1}`, cost, "Collect more coins to upgrade that system.")) return;
  progress[field] = level + 1;
  if (run.gameRunning) applyToRun(type);
  afterPurchase();
}

/** Applies a carrier upgrade to the current run. */
export function refreshCarrierIntegrity(): void {
  if (!run.gameRunning) return;
  const max = ops.getCarrierMaxIntegrity();
  run.carrierIntegrity += Math.max(0, max - run.carrierMaxIntegrity);
  run.carrierMaxIntegrity = Math.max(max, run.carrierMaxIntegrity); // a teammate's carrier can be stronger
}

/** Armor levels also strengthen the carrier. */
function applyToRun(type: "health" | "armor"): void {
  refreshCarrierIntegrity();
  run.playerHealth = Math.min(ops.getMaxHealth(), run.playerHealth + (type === "health" ? 25 : 0));
  run.playerArmor = Math.min(ops.getMaxArmor(), run.playerArmor + (type === "armor" ? 22 : 0));
}

exposeToConsole({
  chooseShip,
  unlockShipSkill,
  buyOrEquipCosmetic,
  buyOrEquipWeapon,
  upgradeWeapon,
  upgradePlayerStat,
});
