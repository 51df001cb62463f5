/** Applies the effects of the pilot's talents. */

import { rollCritical } from "../../combat/threats/extra-critical";
import { multiplyFireRate } from "../../combat/weapons/arsenal";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { raiseCoins } from "../../core/state/earnings";
import { run } from "../../core/state/run";
import { addRank, freePoints, resetRanks, talentBonus, talentFraction, talentRank } from "./talent-ranks";
import { BRANCHES, QUARTER_DISCOUNT, type TalentId } from "./talents.data";

declare module "../../core/services" {
  interface Services {
    virizaTalents: {
      version: string;
      branches: typeof BRANCHES;
      rank(id: TalentId): number;
      /** Unspent talent points. */
      points(): number;
      add(id: TalentId): boolean;
      reset(): boolean;
      render(): void;
      /** Passes the talents' modifiers to the missile salvo and the carrier's defence. */
      applyMods(): void;
    };
  }
}

// The two damage talents multiply: gunnery at rank 5 and slayer at rank 3 turn 100 damage to a
// boss into 100 × 1.15 × 1.3 = 149.5. The extra critical roll needs the finished result, so it
// follows `next`, and it is skipped for hits that can't be critical.
wrap("applyCombatDamage", "pilot-talents", (next) => (target, damage, color, canCrit = true, source = null) => {
  const factor = (1 + talentFraction("gunnery")) * (target.isBoss ? 1 + talentFraction("slayer") : 1);
  const result = next(target, damage * factor, color, canCrit, source);
  return canCrit ? rollCritical(result, talentFraction("precision")) : result;
});

wrap(
  "getShipAbilityModifiers",
  "pilot-talents",
  (next) => (now) => multiplyFireRate(next(now), 1 + talentFraction("trigger")),
);

wrap("getRunModuleBonuses", "pilot-talents", (next) => () => raiseCoins(next(), 1 + talentFraction("quarter")));

// Rounded, so that a percentage bonus still gives a whole number of health points.
wrap("getMaxHealth", "pilot-talents", (next) => (level) => Math.round(next(level) * (1 + talentFraction("hull"))));

// The amount is reduced before `next` sees it, so whatever the inner operation does starts from
// the smaller hit: 100 becomes 91 at rank 3.
wrap("applyPlayerDamage", "pilot-talents", (next) => (amount, ...rest) => {
  return next(amount * (1 - talentFraction("reactive")), ...rest);
});

wrap("applyCarrierDamage", "pilot-talents", (next) => (amount, ...rest) => {
  return next(amount * (1 - talentFraction("deck")), ...rest);
});

// The bonus is given per second, so each step adds only its share. The gain stops at the maximum,
// and a ship with no health left must not be revived by it.
on("runStep", () => {
  const perSecond = talentBonus("regen");
  if (perSecond === 0) return;
  const missing = ops.getMaxHealth() - run.playerHealth;
  if (run.playerHealth > 0 && missing > 0) {
    run.playerHealth += Math.min(missing, (perSecond * SIMULATION_STEP_MS) / 1000);
  }
});

on("breakStarted", () => {
  ops.repairCarrierIntegrity(talentFraction("repairs") * run.carrierMaxIntegrity, false);
});

// The armour is granted only with a sector's first wave, not with later ones, and only up to the
// maximum: a bonus of 20 with 12 missing adds 12.
on("wavePrepared", () => {
  applyMods(); // a sync may have changed the talents since the last wave
  const missing = ops.getMaxArmor() - run.playerArmor;
  if (run.gameRunning && run.waveIndex === 1 && missing > 0)
    run.playerArmor += Math.min(missing, talentBonus("plating"));
});

/**
 * The salvo and the carrier's defence read their own `mods` instead of asking for talents, so this
 * must run after every change of ranks. The values are computed from the ranks and not from the
 * previous values, so repeated calls don't add up. Either service may be absent.
 */
function applyMods(): void {
  const { virizaSalvo: salvo, virizaCarrierDefense: defence } = services;
  if (salvo) Object.assign(salvo.mods, { count: talentBonus("salvoPlus"), cooldown: 1 - talentFraction("reload") });
  if (!defence) return;
  const price = 1 - (talentRank("quarter") * QUARTER_DISCOUNT) / 100;
  // The dome's bonus is in milliseconds, hence the factor of 1000. At rank 3 the turrets get a
  // rate of 1.24 and the price factor is 0.85.
  Object.assign(defence.mods, { rate: 1 + talentFraction("crew"), dome: 1000 * talentBonus("capacitor"), price });
}

/** Buys a rank; false during a run, or if there is none to buy. */
export function buyTalent(id: TalentId): boolean {
  const isBought = addRank(id);
  if (isBought) applyMods();
  return isBought;
}

/** Refunds all points; false during a run. */
export function resetTalents(): boolean {
  const isReset = resetRanks();
  if (isReset) applyMods();
  return isReset;
}

// `add` and `reset` are the functions above, not `addRank` and `resetRanks`, so callers of the
// service get the modifiers refreshed as well.
publish("virizaTalents", {
  version: "1.3.1",
  branches: BRANCHES,
  rank: talentRank,
  points: freePoints,
  add: buyTalent,
  reset: resetTalents,
  render: () => ops.renderMenus(),
  applyMods,
});
