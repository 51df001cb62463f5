/*
 * Turns a measure's name into the pilot's current number: names with an entry in the table are
 * read from progress, and the rest go to the lifetime counter of the same name.
 */
import { getPilotLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { reachedSector } from "../../core/state/unlocks";
import type { Measure } from "./achievements.data";
import { careerRecord, getCounter } from "./lifetime-counters";

/** Measures that are read from the pilot's record. All others are lifetime counters. */
const FROM_RECORD: Partial<Record<Measure, () => number>> = {
  sector: reachedSector,
  combo: () => Math.max(progress.bestCombo, getCounter("combo")),
  endless: () => progress.endlessBestWaves ?? 0,
  level: () => getPilotLevel(),
  weapons: () => progress.ownedWeapons.length,
  weaponLevel: () => Math.max(1, ...Object.values(progress.weaponLevels)),
  logins: () => Number(careerRecord().login?.total),
};

export function measureValue(measure: Measure): number {
  // A missing login total gives NaN, which `|| 0` makes 0.
  return (FROM_RECORD[measure] ?? (() => getCounter(measure)))() || 0;
}
