/** What every ship does by itself: each second, with each kill, and when its auto-cast is ready and needed. */

import { isRunGoing } from "../../core/loop/run-clock";
import { define, ops } from "../../core/operations";
import { getHero } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { isTraining } from "../../core/state/training";
import { SHIP_AUTOCAST_COOLDOWNS, SHIP_AUTOPASSIVE_TICK } from "../../core/tables/constants";
import { random } from "../../core/values/random";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { spawnCoin } from "../threats/coins";
import { mendShip } from "../threats/ship-repair";
import { spawnSupportPickup } from "../threats/support";
import { activateShipBoost, ensureShipAbilityState } from "./auto-cast-boost";
import { AUTO_CASTS } from "./auto-casts";
import { scaled } from "./strikes";

declare module "../../core/operations" {
  interface Operations {
    /** One step of the ship's passives and auto-cast. */
    updateShipPassiveAbilities(now: number): void;
    /** What a kill gives the ship. */
    applyShipKillPassive(position: { x: number; y: number; z: number }, targetWasBoss?: boolean): void;
  }
}

const OTHER_COOLDOWN = 16_000;

define("updateShipPassiveAbilities", (now) => {
  if (!isRunGoing() || !stage.player) return;
  const state = ensureShipAbilityState(now);
  const { id } = getHero();
  if (now - state.lastPassiveTickAt >= SHIP_AUTOPASSIVE_TICK) {
    state.lastPassiveTickAt = now;
    PASSIVES[id]?.(now);
  }
  const cooldown =
    (SHIP_AUTOCAST_COOLDOWNS[id] ?? OTHER_COOLDOWN) *
    (ops.getRunModuleBonuses().autoCooldown ?? 1) *
    (ops.getShipSkillBonuses().autoCooldown ?? 1);
  if (now - state.lastAutoCastAt < cooldown || !tryShipAutoCast(now)) return;
  run.shipAutoCasts++;
  state.lastAutoCastAt = now;
});

/** Nothing is spent while its condition does not hold: it fires on the first step on which it does. */
function tryShipAutoCast(now: number): boolean {
  const hero = getHero();
  const cast = AUTO_CASTS[hero.id];
  if (!cast?.isNeeded()) return false;
  const [name = ""] = hero.ability.autoCast.split(":");
  // A newcomer has enough to read.
  if (!isTraining()) ops.showPop("auto-cast", () => name);
  cast.fire(hero.accent || hero.color, now);
  return true;
}

/** Each second. */
const PASSIVES: Readonly<Record<string, (now: number) => void>> = {
  knight() {
    mendShip({ armor: 1.7, hull: run.playerHealth < 0.45 * ops.getMaxHealth() ? 0.8 : 0 });
  },
  sentinel() {
    ops.repairCarrierIntegrity(0.6, false);
  },
  phantom(now) {
    if (run.playerHealth >= 0.42 * ops.getMaxHealth() || ops.getShipAbilityModifiers(now).evadeChance) return;
    const boost = { evadeChance: 0.28, speedMultiplier: 1.18, fireRateMultiplier: 1.12 };
    activateShipBoost("Phase Lock", 4200, boost, getHero().accent, now);
  },
};

define("applyShipKillPassive", (position, isBoss = false) => {
  const { id, accent } = getHero();
  if (id === "scout" && run.comboStreak > 0 && run.comboStreak % 6 === 0) {
    ops.repairCarrierIntegrity(5 + Math.floor(scaled(0, 0.25)), false);
    emitEnergyRing(position, accent, 0.26, 0.025);
  }
  if (id === "miner" && (isBoss || random() < 0.28)) spawnCoin({ from: position });
  if (id === "sentinel") {
    mendShip({ armor: isBoss ? 8 : 1 });
    ops.repairCarrierIntegrity(isBoss ? 8 : 0.6, false);
  }
  if (id === "plasma" && isBoss) mendShip({ hull: 18 });
  if (id === "lunar" && isBoss) spawnSupportPickup();
});
