/** Extra critical hits, for talents, perks and specializations. Each of them rolls separately. */

import { roundTo } from "../../core/tables";
import { COMBAT_CRITICAL_MULTIPLIER } from "../../core/tables/constants";
import { random } from "../../core/values/random";
import type { CombatDamage } from "./hit-damage";

/** Turns an ordinary hit into a critical one with this chance. Hits on a shield are never critical. */
export function rollCritical(hit: CombatDamage, chance: number): CombatDamage {
  if (chance <= 0 || hit.critical || hit.affinity === "shield" || random() >= chance) return hit;
  return { ...hit, damage: roundTo(hit.damage * COMBAT_CRITICAL_MULTIPLIER, 2), critical: true, color: 0xfff27a };
}
