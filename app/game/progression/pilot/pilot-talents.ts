/** What the pilot's talents do in every run. */

import { quicken } from "../../combat/weapons/arsenal";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { coinRaiser } from "../../core/state/earnings";
import { run } from "../../core/state/run";
import { rollCritical } from "../../core/values/second-critical";
import { addRank, freePoints, gainOf, rankOf, resetRanks, shareOf } from "./talent-ranks";
import { BRANCHES, QUARTER_DISCOUNT, type TalentId } from "./talents.data";

declare module "../../core/services" {
  interface Services {
    virizaTalents: {
      version: string;
      branches: typeof BRANCHES;
      rank(id: TalentId): number;
      /** Free points. */
      points(): number;
      add(id: TalentId): boolean;
      reset(): boolean;
      render(): void;
      /** Hands the salvo and the carrier's defence what the talents make of them. */
      applyMods(): void;
    };
  }
}

wrap("applyCombatDamage", "pilot-talents", (next) => (target, damage, color, canCrit = true, source = null) => {
  const factor = (1 + shareOf("gunnery")) * (target.isBoss ? 1 + shareOf("slayer") : 1);
  const result = next(target, damage * factor, color, canCrit, source);
  return canCrit ? rollCritical(result, shareOf("precision")) : result;
});

wrap("getShipAbilityModifiers", "pilot-talents", (next) => (now) => quicken(next(now), 1 + shareOf("trigger")));

const raiseCoins = coinRaiser();

wrap("getRunModuleBonuses", "pilot-talents", (next) => () => raiseCoins(next(), 1 + shareOf("quarter")));

wrap("getMaxHealth", "pilot-talents", (next) => (level) => Math.round(next(level) * (1 + shareOf("hull"))));

wrap("applyPlayerDamage", "pilot-talents", (next) => (amount, ...rest) => {
  return next(amount * (1 - shareOf("reactive")), ...rest);
});

wrap("applyCarrierDamage", "pilot-talents", (next) => (amount, ...rest) => {
  return next(amount * (1 - shareOf("deck")), ...rest);
});

on("runStep", () => {
  const perSecond = gainOf("regen");
  if (perSecond === 0) return;
  const missing = ops.getMaxHealth() - run.playerHealth;
  if (run.playerHealth > 0 && missing > 0) {
    run.playerHealth += Math.min(missing, (perSecond * SIMULATION_STEP_MS) / 1000);
  }
});

// A break begins once, however often a menu holds its countdown.
on("breakStarted", () => {
  ops.repairCarrierIntegrity(shareOf("repairs") * run.carrierMaxIntegrity, false);
});

on("wavePrepared", () => {
  applyMods(); // the record may have been replaced since the last wave
  const missing = ops.getMaxArmor() - run.playerArmor;
  if (run.gameRunning && run.waveIndex === 1 && missing > 0) run.playerArmor += Math.min(missing, gainOf("plating"));
});

function applyMods(): void {
  const { virizaSalvo: salvo, virizaCarrierDefense: defence } = services;
  if (salvo) Object.assign(salvo.mods, { count: gainOf("salvoPlus"), cooldown: 1 - shareOf("reload") });
  if (!defence) return;
  const price = 1 - (rankOf("quarter") * QUARTER_DISCOUNT) / 100;
  Object.assign(defence.mods, { rate: 1 + shareOf("crew"), dome: 1000 * gainOf("capacitor"), price });
}

/** Buys a rank; false when there is none to buy, or during a run. */
export const buyTalent = (id: TalentId) => changed(addRank(id));
/** Gives all points back; false during a run. */
export const resetTalents = () => changed(resetRanks());

function changed(hasChanged: boolean): boolean {
  if (hasChanged) applyMods();
  return hasChanged;
}

publish("virizaTalents", {
  version: "1.3.1",
  branches: BRANCHES,
  rank: rankOf,
  points: freePoints,
  add: buyTalent,
  reset: resetTalents,
  render: () => ops.renderMenus(),
  applyMods,
});
