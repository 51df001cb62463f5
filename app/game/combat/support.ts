/** Support from the carrier: a capsule that repairs, armours or cools, applied the moment it is granted. */
import { define, ops } from "../core/operations";
import { random } from "../core/random";
import type { SupportPickupType } from "../core/records";
import { run } from "../core/run";
import { shipSeenAt } from "../core/space";
import { speak } from "../core/spoken";

declare module "../core/operations" {
  interface Operations {
    /** Gives the ship the support that it needs most. */
    spawnSupportPickup(): void;
  }
}

const COLORS: Readonly<Record<SupportPickupType, number>> = { repair: 0x34d399, armor: 0x49f5ff, coolant: 0xffd34f };

define("spawnSupportPickup", () => {
  const type = neededSupport();
  speak(apply(type), 1400);
  ops.emitParticles(shipSeenAt(), 24, COLORS[type], true);
  ops.playCoinPickup();
  ops.checkDailyChallenge();
  ops.updateHud();
});

function neededSupport(): SupportPickupType {
  const luck = random();
  if (run.playerHealth < 0.72 * ops.getMaxHealth()) return "repair";
  if (run.playerArmor < 0.68 * ops.getMaxArmor()) return "armor";
  return luck < 0.62 ? "armor" : "coolant";
}

/** Applies a capsule and says what it did. */
function apply(type: SupportPickupType): string {
  if (type === "repair") {
    const hull = Math.max(0, Math.min(ops.getMaxHealth() - run.playerHealth, 22 + run.levelIndex));
    run.playerHealth += hull;
    ops.repairCarrierIntegrity(10 + Math.floor(0.7 * run.levelIndex), false);
    return `Repair pickup restored ${Math.ceil(hull)} hull and patched carrier plating.`;
  }
  if (type === "armor") {
    const armor = Math.max(0, Math.min(ops.getMaxArmor() - run.playerArmor, 26 + Math.floor(0.8 * run.levelIndex)));
    run.playerArmor += armor;
    return `Armor pickup restored ${Math.ceil(armor)} armor.`;
  }
  // The guns never run hot, so there is nothing left to do.
  return "Coolant pickup dropped weapon heat.";
}
