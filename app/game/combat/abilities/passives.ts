/** What each ship does by itself: a passive effect every second, and an auto-cast whenever it is ready and needed. */
import { isCombatActive } from "../../core/loop/run-clock";
import { define, ops } from "../../core/operations";
import { getHero } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { isTraining } from "../../core/state/training";
import type { HeroId } from "../../core/tables";
import { SHIP_AUTOCAST_COOLDOWNS, SHIP_AUTOPASSIVE_TICK } from "../../core/tables/constants";
import { mendShip } from "../threats/ship-repair";
import { activateShipBoost, ensureShipAbilityState } from "./auto-cast-boost";
import { AUTO_CASTS } from "./auto-casts";

declare module "../../core/operations" {
  interface Operations {
    /** One step of the ship's passives and auto-cast. */
    updateShipPassiveAbilities(now: number): void;
  }
}

define("updateShipPassiveAbilities", (now) => {
  if (!isCombatActive() || !stage.player) return;
  const state = ensureShipAbilityState(now);
  const { id } = getHero();
  if (now - state.lastPassiveTickAt >= SHIP_AUTOPASSIVE_TICK) {
    state.lastPassiveTickAt = now;
    EACH_SECOND[id]?.(now);
  }
  const cooldown =
    SHIP_AUTOCAST_COOLDOWNS[id] *
    (ops.getRunModuleBonuses().autoCooldown ?? 1) *
    (ops.getShipSkillBonuses().autoCooldown ?? 1);
  // An auto-cast that isn't needed yet stays ready.
  if (now - state.lastAutoCastAt < cooldown || !AUTO_CASTS[id].isNeeded()) return;
  state.lastAutoCastAt = now; // before the cast, so that one that fails isn't repeated in each step
  run.shipAutoCasts++;
  fireAutoCast(now);
});

function fireAutoCast(now: number): void {
  const hero = getHero();
  const [name = ""] = hero.ability.autoCast.split(":");
  // New players already have enough to read.
  if (!isTraining()) ops.showPop("auto-cast", () => name);
  AUTO_CASTS[hero.id].fire(hero.accent || hero.color, now);
}

/** What each ship does once per second. Its other passives are in its `ability` row and in kill-passives.ts. */
const EACH_SECOND: Readonly<Record<HeroId, ((now: number) => void) | null>> = {
  scout: null,
  knight() {
    mendShip({ armor: 1.7, hull: run.playerHealth < 0.45 * ops.getMaxHealth() ? 0.8 : 0 });
  },
  spark: null,
  lunar: null,
  plasma: null,
  miner: null,
  void: null,
  sentinel() {
    ops.repairCarrierIntegrity(0.6, false);
  },
  phantom(now) {
    if (run.playerHealth >= 0.42 * ops.getMaxHealth() || ops.getShipAbilityModifiers(now).evadeChance) return;
    const boost = { evadeChance: 0.28, speedMultiplier: 1.18, fireRateMultiplier: 1.12 };
    activateShipBoost("Phase Lock", 4200, boost, getHero().accent, now);
  },
};
