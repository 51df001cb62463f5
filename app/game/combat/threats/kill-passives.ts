/** What each ship gains from a kill. */
import type { Vector3Like } from "three";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { getHero } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import type { HeroId } from "../../core/tables";
import { random } from "../../core/values/random";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { spawnCoin } from "./coins";
import { mendShip } from "./ship-repair";
import { spawnSupportPickup } from "./support";

/** `position` is where the target was destroyed. */
const KILL_PASSIVES: Readonly<Record<HeroId, ((position: Vector3Like, isBoss: boolean) => void) | null>> = {
  // Pays only on every sixth kill of a streak (6, 12, 18). Zero is excluded explicitly because 0 %
  // 6 is also 0.
  scout(position) {
    if (run.comboStreak === 0 || run.comboStreak % 6 !== 0) return;
    // The repair grows by one point for every four levels: 5 at levelIndex 0 to 3, 6 at 4 to 7.
    ops.repairCarrierIntegrity(5 + Math.floor(0.25 * run.levelIndex), false);
    emitEnergyRing(position, getHero().accent, 0.26, 0.025);
  },
  knight: null,
  spark: null,
  void: null,
  phantom: null,
  miner(position, isBoss) {
    // A boss always drops a coin, and the random draw is then skipped.
    if (isBoss || random() < 0.28) spawnCoin({ from: position });
  },
  sentinel(_position, isBoss) {
    mendShip({ armor: isBoss ? 8 : 1 });
    ops.repairCarrierIntegrity(isBoss ? 8 : 0.6, false);
  },
  plasma(_position, isBoss) {
    if (isBoss) mendShip({ hull: 18 });
  },
  lunar(_position, isBoss) {
    if (isBoss) spawnSupportPickup();
  },
};

/**
 * Looks up the hero at the moment of the kill. Heroes whose entry is null gain nothing here.
 */
export function applyShipKillPassive(position: Vector3Like, isBoss = false): void {
  KILL_PASSIVES[getHero().id]?.(position, isBoss);
}

exposeToConsole({ applyShipKillPassive });
