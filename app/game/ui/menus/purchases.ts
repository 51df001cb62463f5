/** What the pilot buys: hull, armour, weapons and their levels, engine looks and ship upgrades. */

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
import { tellPilot } from "./tell-pilot";

/** Takes the coins for what `key` names; without enough of them nothing changes and the pilot is told. */
export function pay(key: string, cost: number, refusal: string): boolean {
  if (progress.coins < cost) {
    tellPilot(refusal, "error");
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

/** Makes a ship the pilot's. */
export function chooseShip(id: string): void {
  if (!HEROES.some((row) => row.id === id)) return;
  progress.hero = id;
  ops.saveProgress();
  createPlayer();
  ops.renderMenus();
  ops.updateHud();
}

/** Buys an upgrade of one ship: ship id, colon, node id. */
export function unlockShipSkill(payload: string): void {
  const [shipId = "", nodeId = ""] = payload.split(":");
  const ship = HEROES.find((row) => row.id === shipId);
  const node = SHIP_SKILL_NODES.find((row) => row.id === nodeId);
  if (!ship || !node || getUnlockedShipSkills(shipId).includes(nodeId)) return;
  if (!pay(`skill:${shipId}:${nodeId}`, node.cost, "Collect more coins to unlock that ship skill.")) {
    playUiSound("error");
    return;
  }
  progress.shipSkills = { ...progress.shipSkills, [shipId]: [...getUnlockedShipSkills(shipId), nodeId] };
  if (shipId === getHero().id) {
    run.playerHealth = Math.min(ops.getMaxHealth(), run.playerHealth + 8);
    run.playerArmor = Math.min(ops.getMaxArmor(), run.playerArmor + 8);
  }
  tellPilot(`${ship.name} unlocked ${node.name}.`);
  playUiSound("module");
  playLevelUpSound(2);
  afterPurchase();
}

/** Buys an engine look if needed and wears it. */
export function buyOrEquipCosmetic(id: string): void {
  const row = COSMETICS.find((cosmetic) => cosmetic.id === id);
  if (!row) return;
  if (!progress.ownedCosmetics.includes(id)) {
    if (!pay(`look:${id}`, row.cost, "Collect more coins to buy that cosmetic.")) return;
    progress.ownedCosmetics.push(id);
  }
  progress.cosmetic = id;
  refreshPlayerVisualForProgressChange();
  afterPurchase();
}

/** Buys a weapon if needed and mounts it. */
export function buyOrEquipWeapon(id: string): void {
  const row = WEAPONS.find((weapon) => weapon.id === id);
  if (!row) return;
  if (!progress.ownedWeapons.includes(id)) {
    if (!pay(`gun:${id}`, row.cost, "Collect more coins to buy that weapon.")) return;
    progress.ownedWeapons.push(id);
  }
  progress.weapon = id;
  refreshPlayerVisualForProgressChange();
  afterPurchase();
}

/** Raises an owned weapon by one level. */
export function upgradeWeapon(id: string): void {
  const row = WEAPONS.find((weapon) => weapon.id === id);
  const level = getWeaponLevel(id);
  if (!row || !progress.ownedWeapons.includes(id) || level >= MAX_WEAPON_LEVEL) return;
  const cost = getWeaponUpgradeCost(row);
  if (!pay(`gun:${id}:${level + 1}`, cost, "Collect more coins to upgrade that weapon.")) return;
  progress.weaponLevels = { ...progress.weaponLevels, [id]: level + 1 };
  const stats = calculateWeaponStats(row, level + 1);
  tellPilot(
    `${row.name} upgraded to level ${level + 1}: ${stats.damage} ship damage, ${stats.virizaDamage} meteor damage, ${stats.firePerSecond}/s fire.`,
  );
  if (progress.weapon === id) refreshPlayerVisualForProgressChange();
  afterPurchase();
}

/** Raises hull or armour by one level. */
export function upgradePlayerStat(type: "health" | "armor"): void {
  const field = type === "health" ? "healthLevel" : "armorLevel";
  const level = clampUpgradeLevel(progress[field]);
  if (level >= MAX_PLAYER_UPGRADE_LEVEL) return;
  const cost = getPlayerUpgradeCost(type);
  if (!pay(`${type}:${level + 1}`, cost, "Collect more coins to upgrade that system.")) return;
  progress[field] = level + 1;
  if (run.gameRunning) strengthenRun(type);
  afterPurchase();
}

/** In the middle of a run the carrier's new plating counts at once. */
export function strengthenCarrier(): void {
  if (!run.gameRunning) return;
  const carrierMax = ops.getCarrierMaxIntegrity();
  run.carrierIntegrity += Math.max(0, carrierMax - run.carrierMaxIntegrity);
  run.carrierMaxIntegrity = Math.max(carrierMax, run.carrierMaxIntegrity); // it may be a squad mate's, and stronger
}

function strengthenRun(type: "health" | "armor"): void {
  strengthenCarrier();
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
