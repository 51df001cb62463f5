/** Support capsules from the carrier repair the hull or the armour. They take effect at once, there is no pick-up. */
import { cssColour } from "../../core/browser/css-colour";
import { speak } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import type { SupportPickupType } from "../../core/state/records";
import { run } from "../../core/state/run";
import { playCoinPickup } from "../../engine/audio/interface-sounds";
import { emitParticles } from "../../engine/effects/emitters";
import { mendShip } from "./ship-repair";

const COLORS: Readonly<Record<SupportPickupType, number>> = { repair: 0x34d399, armor: 0x49f5ff };

/** Gives the ship whichever support it needs most. */
export function spawnSupportPickup(): void {
  // Chosen before anything is repaired, because the repair changes the hull that the choice
  // depends on.
  const type = neededSupport();
  speak(applySupport(type), 1400);
  emitParticles(visibleShipPosition(), 24, COLORS[type], true);
  playCoinPickup();
  ops.checkDailyChallenge();
  ops.updateHud();
}

function neededSupport(): SupportPickupType {
  // With a maximum of 100, a hull of 71 gets a repair and one of 72 gets armour, even if the
  // armour is already full.
  return run.playerHealth < 0.72 * ops.getMaxHealth() ? "repair" : "armor";
}

function showGain(type: SupportPickupType, amount: number): void {
  const name = type === "repair" ? "HULL" : "ARMOR";
  const color = cssColour(COLORS[type]);
  // Nothing pops up when the ship was already full. The label is built from the sum it is handed,
  // not from this gain alone.
  if (amount > 0) ops.showPop(type, (sum) => `${name} +${Math.ceil(sum)}`, amount, color);
}

/** Returns a sentence about what the support did. */
function applySupport(type: SupportPickupType): string {
  if (type === "repair") {
    // `mendShip` returns what really fitted below the maximum, so the pop and the sentence can
    // show less than the capsule holds. At level index 5 it offers 27 hull, and the carrier gets
    // 10 + 3 = 13.
    const { hull } = mendShip({ hull: 22 + run.levelIndex });
    ops.repairCarrierIntegrity(10 + Math.floor(0.7 * run.levelIndex), false);
    showGain(type, hull);
    return `Repair pickup restored ${Math.ceil(hull)} hull and patched carrier plating.`;
  }
  // At level index 5 this offers 26 + 4 = 30 armour.
  const { armor } = mendShip({ armor: 26 + Math.floor(0.8 * run.levelIndex) });
  showGain(type, armor);
  return `Armor pickup restored ${Math.ceil(armor)} armor.`;
}

exposeToConsole({ spawnSupportPickup });
