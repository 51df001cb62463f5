/** Support from the carrier: a capsule that repairs or armours, applied the moment it is granted. */
import { cssColour } from "../../core/browser/css-colour";
import { speak } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import type { SupportPickupType } from "../../core/state/records";
import { run } from "../../core/state/run";
import { playCoinPickup } from "../../engine/audio/interface-sounds";
import { emitParticles } from "../../engine/effects/emitters";
import { mendShip } from "./ship-repair";

const COLORS: Readonly<Record<SupportPickupType, number>> = { repair: 0x34d399, armor: 0x49f5ff };

/** Gives the ship the support that it needs most. */
export function spawnSupportPickup(): void {
  const type = neededSupport();
  speak(apply(type), 1400);
  emitParticles(shipSeenAt(), 24, COLORS[type], true);
  playCoinPickup();
  ops.checkDailyChallenge();
  ops.updateHud();
}

/** The guns never run hot, so nobody needs coolant. */
function neededSupport(): SupportPickupType {
  return run.playerHealth < 0.72 * ops.getMaxHealth() ? "repair" : "armor";
}

function tell(type: SupportPickupType, amount: number): void {
  const name = type === "repair" ? "HULL" : "ARMOR";
  const color = cssColour(COLORS[type]);
  if (amount > 0) ops.showPop(type, (sum) => `${name} +${Math.ceil(sum)}`, amount, color);
}

/** Applies a capsule and says what it did. */
function apply(type: SupportPickupType): string {
  if (type === "repair") {
    const { hull } = mendShip({ hull: 22 + run.levelIndex });
    ops.repairCarrierIntegrity(10 + Math.floor(0.7 * run.levelIndex), false);
    tell(type, hull);
    return `Repair pickup restored ${Math.ceil(hull)} hull and patched carrier plating.`;
  }
  const { armor } = mendShip({ armor: 26 + Math.floor(0.8 * run.levelIndex) });
  tell(type, armor);
  return `Armor pickup restored ${Math.ceil(armor)} armor.`;
}

exposeToConsole({ spawnSupportPickup });
