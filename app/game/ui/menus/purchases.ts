/** What the pilot buys: hull, armour, weapons and their levels, engine looks and ship upgrades. */

import { define, ops } from "../../core/operations";
import { spendOnce } from "../../core/state/earnings";
import { clampUpgradeLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { COSMETICS, calculateWeaponStats, HEROES, SHIP_SKILL_NODES, WEAPONS } from "../../core/tables";
import { MAX_PLAYER_UPGRADE_LEVEL, MAX_WEAPON_LEVEL } from "../../core/tables/constants";
import { tellPilot } from "./tell-pilot";

declare module "../../core/operations" {
  interface Operations {
    /** Makes a ship the pilot's. */
    chooseShip(id: string): void;
    /** Buys an upgrade of one ship: ship id, colon, node id. */
    unlockShipSkill(payload: string): void;
    /** Buys an engine look if needed and wears it. */
    buyOrEquipCosmetic(id: string): void;
    /** Buys a weapon if needed and mounts it. */
    buyOrEquipWeapon(id: string): void;
    /** Raises an owned weapon by one level. */
    upgradeWeapon(id: string): void;
    /** Raises hull or armour by one level. */
    upgradePlayerStat(type: "health" | "armor"): void;
  }
}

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

define("chooseShip", (id) => {
  if (!HEROES.some((row) => row.id === id)) return;
  progress.hero = id;
  ops.saveProgress();
  ops.createPlayer();
  ops.renderMenus();
  ops.updateHud();
});

define("unlockShipSkill", (payload) => {
  const [shipId = "", nodeId = ""] = payload.split(":");
  const ship = HEROES.find((row) => row.id === shipId);
  const node = SHIP_SKILL_NODES.find((row) => row.id === nodeId);
  if (!ship || !node || ops.getUnlockedShipSkills(shipId).includes(nodeId)) return;
  if (!pay(`skill:${shipId}:${nodeId}`, node.cost, "Collect more coins to unlock that ship skill.")) {
    ops.playUiSound("error");
    return;
  }
  progress.shipSkills = { ...progress.shipSkills, [shipId]: [...ops.getUnlockedShipSkills(shipId), nodeId] };
  if (shipId === ops.getHero().id) {
    run.playerHealth = Math.min(ops.getMaxHealth(), run.playerHealth + 8);
    run.playerArmor = Math.min(ops.getMaxArmor(), run.playerArmor + 8);
  }
  tellPilot(`${ship.name} unlocked ${node.name}.`);
  ops.playUiSound("module");
  ops.playLevelUpSound(2);
  afterPurchase();
});

define("buyOrEquipCosmetic", (id) => {
  const row = COSMETICS.find((cosmetic) => cosmetic.id === id);
  if (!row) return;
  if (!progress.ownedCosmetics.includes(id)) {
    if (!pay(`look:${id}`, row.cost, "Collect more coins to buy that cosmetic.")) return;
    progress.ownedCosmetics.push(id);
  }
  progress.cosmetic = id;
  ops.refreshPlayerVisualForProgressChange();
  afterPurchase();
});

define("buyOrEquipWeapon", (id) => {
  const row = WEAPONS.find((weapon) => weapon.id === id);
  if (!row) return;
  if (!progress.ownedWeapons.includes(id)) {
    if (!pay(`gun:${id}`, row.cost, "Collect more coins to buy that weapon.")) return;
    progress.ownedWeapons.push(id);
  }
  progress.weapon = id;
  ops.refreshPlayerVisualForProgressChange();
  afterPurchase();
});

define("upgradeWeapon", (id) => {
  const row = WEAPONS.find((weapon) => weapon.id === id);
  const level = ops.getWeaponLevel(id);
  if (!row || !progress.ownedWeapons.includes(id) || level >= MAX_WEAPON_LEVEL) return;
  const cost = ops.getWeaponUpgradeCost(row);
  if (!pay(`gun:${id}:${level + 1}`, cost, "Collect more coins to upgrade that weapon.")) return;
  progress.weaponLevels = { ...progress.weaponLevels, [id]: level + 1 };
  const stats = calculateWeaponStats(row, level + 1);
  tellPilot(
    `${row.name} upgraded to level ${level + 1}: ${stats.damage} ship damage, ${stats.virizaDamage} meteor damage, ${stats.firePerSecond}/s fire.`,
  );
  if (progress.weapon === id) ops.refreshPlayerVisualForProgressChange();
  afterPurchase();
});

define("upgradePlayerStat", (type) => {
  const field = type === "health" ? "healthLevel" : "armorLevel";
  const level = clampUpgradeLevel(progress[field]);
  if (level >= MAX_PLAYER_UPGRADE_LEVEL) return;
  const cost = ops.getPlayerUpgradeCost(type);
  if (!pay(`${type}:${level + 1}`, cost, "Collect more coins to upgrade that system.")) return;
  progress[field] = level + 1;
  if (run.gameRunning) strengthenRun(type);
  afterPurchase();
});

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
