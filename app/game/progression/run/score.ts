/** Points of the season: they grow with the sector, and a cleared wave or sector pays a bonus once. */

import { exposeToConsole } from "../../core/console-names";
import { define, ops } from "../../core/operations";
import { carrierShare, run } from "../../core/state/run";
import { formatScore } from "../../core/tables";

declare module "../../core/operations" {
  interface Operations {
    /** Every score source scales by it: 1 + 0.1 for each sector before this one. */
    sectorScoreMultiplier(index?: number): number;
    /** Adds points to a run that goes on, and to its sector; gives the points added. A score only grows: a loss counts as 0. */
    addRunScore(points: number): number;
  }
}

const notNegative = (value: unknown) => Math.max(0, Number(value) || 0);

define("sectorScoreMultiplier", (index = run.levelIndex) => 1 + 0.1 * notNegative(index));

define("addRunScore", (points) => {
  // The raider that rams a ship to pieces falls after the run's result was kept.
  if (!run.gameRunning) return 0;
  const added = Math.round(notNegative(points));
  run.score += added;
  run.levelScore += added;
  return added;
});

/** The same, with a line on the screen. */
export function awardScoreBonus(label: string, points: number): number {
  const added = ops.addRunScore(points);
  if (added > 0) showScorePopup(label, added);
  return added;
}

/** One gold line among the notices. */
export function showScorePopup(label: string, points: number): void {
  ops.showMegaToast(`+${formatScore(points)}  ${label.toUpperCase()}`, "gain", { ms: 2600 });
}

/** True the first time that a bonus is asked for. */
function isFirstClaim(key: string): boolean {
  if (run.scoreBonusPaid === key) return false;
  run.scoreBonusPaid = key;
  return true;
}

/** Paid once per wave. */
export function awardWaveClearBonus(): number {
  if (!isFirstClaim(`w:${run.levelIndex}:${run.waveIndex}`)) return 0;
  const clean = !run.waveHullHit;
  const points = 100 * (run.levelIndex + 1) * (clean ? 1.5 : 1);
  return awardScoreBonus(clean ? "Wave cleared, no damage" : "Wave cleared", points);
}

/** Paid once per sector. */
export function awardSectorClearBonus(): number {
  if (!isFirstClaim(`s:${run.levelIndex}`)) return 0;
  return awardScoreBonus("Sector cleared", 500 * (run.levelIndex + 1) * (1 + 0.5 * carrierShare()));
}

exposeToConsole({ awardScoreBonus, showScorePopup, awardWaveClearBonus, awardSectorClearBonus });
