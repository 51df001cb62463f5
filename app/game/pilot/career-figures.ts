/** How far a pilot has come in all that achievements are measured by. */
import { ops } from "../core/operations";
import { progress } from "../core/progress";
import { services } from "../core/services";
import type { Measure } from "./achievements.data";
import { get, live } from "./lifetime-counters";

/** What other rooms keep in the record; one that has kept nothing yet counts as none. */
const kept = (record: unknown, field: string) => (record as Record<string, unknown> | undefined)?.[field];

/** All others are counters of the pilot's career. */
const FIGURES: Partial<Record<Measure, () => number>> = {
  sector: () => services.virizaUnlocks?.reached() || progress.bestSector,
  combo: () => Math.max(progress.bestCombo, get("combo")),
  endless: () => Number(kept(progress, "endlessBestWaves")),
  level: () => ops.getPilotLevel(),
  weapons: () => progress.ownedWeapons.length,
  weaponLevel: () => Math.max(1, ...Object.values(progress.weaponLevels)),
  logins: () => Number(kept(kept(live(), "login"), "total")),
};

export function figureOf(measure: Measure): number {
  return (FIGURES[measure] ?? (() => get(measure)))() || 0;
}
