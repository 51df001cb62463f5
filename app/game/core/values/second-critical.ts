/** A second chance for a hit that was no critical one. Each layer that gives one rolls for itself, in the order of the layers. */

import { roundTo } from "../tables";
import { COMBAT_CRITICAL_MULTIPLIER } from "../tables/constants";
import { random } from "./random";

interface Hit {
  damage: number;
  critical: boolean;
  color: number;
  affinity: string;
}

/** The hit, or a critical one in its place. What a shield wards off never is one. */
export function rollCritical<T extends Hit>(hit: T, chance: number): T {
  if (chance <= 0 || hit.critical || hit.affinity === "shield" || random() >= chance) return hit;
  return { ...hit, damage: roundTo(hit.damage * COMBAT_CRITICAL_MULTIPLIER, 2), critical: true, color: 0xfff27a };
}
