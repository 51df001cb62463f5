/** Perks that only change a value: damage, critical hits, fire rate, coins, magnet range and damage taken. */

import { rollCritical } from "../../combat/threats/extra-critical";
import { multiplyFireRate } from "../../combat/weapons/arsenal";
import { wrap } from "../../core/operations";
import { raiseCoins } from "../../core/state/earnings";
import { perkBonus, perkFraction } from "./perk-levels";

// Raises the damage before the inner layers run, but rolls the critical hit on their result. Calls
// with `canCrit` false, such as the blasts of Chain Reaction, still get the first bonus.
wrap("applyCombatDamage", "perks", (next) => (target, damage, color, canCrit = true, source = null) => {
  const result = next(target, damage * (1 + perkFraction("overcharge")), color, canCrit, source);
  return canCrit ? rollCritical(result, perkFraction("crit")) : result;
});

wrap("getShipAbilityModifiers", "perks", (next) => (now) => multiplyFireRate(next(now), 1 + perkFraction("loader")));

wrap("getRunModuleBonuses", "perks", (next) => () => {
  const bonuses = raiseCoins(next(), 1 + perkFraction("bounty"));
  // The magnet bonus is added in the unit of the perk's row, not as a percentage.
  bonuses.magnetBonus = (bonuses.magnetBonus ?? 0) + perkBonus("magnet");
  return bonuses;
});

wrap("applyPlayerDamage", "perks", (next) => (amount, message, source) => {
  // A total of 12 % lets 88 of 100 damage through.
  return next(amount * (1 - perkFraction("plating")), message, source);
});
