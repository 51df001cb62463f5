/** Perks that change a number on its way: damage, fire rate, coins, the coins' reach, and what hurts the ship. */

import { quicken } from "../../combat/weapons/arsenal";
import { wrap } from "../../core/operations";
import { rollCritical } from "../../core/values/second-critical";
import { gainOf, levelOf, shareOf } from "./perk-levels";

// The damage bonus goes in before the inner call, so Overcharge at level 2 turns 100 into 124. The
// critical roll can only follow that call, because it works on the result.
wrap("applyCombatDamage", "perks", (next) => (target, damage, color, canCrit = true, source = null) => {
  const result = next(target, damage * (1 + shareOf("overcharge")), color, canCrit, source);
  return canCrit ? rollCritical(result, shareOf("crit")) : result;
});

wrap("getShipAbilityModifiers", "perks", (next) => (now) => quicken(next(now), 1 + shareOf("loader")));

wrap("getRunModuleBonuses", "perks", (next) => () => {
  const bonuses = next();
  // Without either perk the inner object passes through untouched. Otherwise a copy is returned,
  // in which a missing multiplier counts as 1 and a missing bonus as 0.
  if (levelOf("bounty") + levelOf("magnet") === 0) return bonuses;
  return {
    ...bonuses,
    coinMultiplier: (bonuses.coinMultiplier ?? 1) * (1 + shareOf("bounty")),
    magnetBonus: (bonuses.magnetBonus ?? 0) + gainOf("magnet"),
  };
});

wrap("applyPlayerDamage", "perks", (next) => (amount, message, source) => {
  return next(amount * (1 - shareOf("plating")), message, source);
});
