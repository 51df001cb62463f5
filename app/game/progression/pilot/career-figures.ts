/*
 * Gives the current number for a measure, from the pilot's progress for the seven listed here and
 * from the career counters otherwise.
 */
import { getPilotLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { reachedSector } from "../../core/state/unlocks";
import type { Measure } from "./achievements.data";
import { get, live } from "./lifetime-counters";

/** All others are counters of the pilot's career. */
const FIGURES: Partial<Record<Measure, () => number>> = {
  sector: reachedSector,
  combo: () => Math.max(progress.bestCombo, get("combo")),
  endless: () => progress.endlessBestWaves ?? 0,
  level: () => getPilotLevel(),
  weapons: () => progress.ownedWeapons.length,
  // The 1 is the lowest result: without it, an empty `weaponLevels` would give -Infinity.
  weaponLevel: () => Math.max(1, ...Object.values(progress.weaponLevels)),
  logins: () => Number(live().login?.total),
};

export function figureOf(measure: Measure): number {
  return (FIGURES[measure] ?? (() => get(measure)))() || 0;
}
