/** The run's score, and the bonuses for cleared waves and sectors. */

import { exposeToConsole } from "../../core/console-names";
import { define, ops } from "../../core/operations";
import { carrierIntegrityRatio, run } from "../../core/state/run";
import { formatScore } from "../../core/tables";

declare module "../../core/operations" {
  interface Operations {
    /** Adds points to the run's and the sector's score, and returns how many. Negative points count as 0. */
    addRunScore(points: number): number;
  }
}

define("addRunScore", (points) => {
  // A raider whose ramming ends the run is destroyed only after the result was saved.
  if (!run.gameRunning) return 0;
  const added = Math.round(Math.max(0, Number(points) || 0));
  run.score += added;
  run.levelScore += added;
  return added;
});

/** Adds points and shows them with their reason. */
function awardScoreBonus(label: string, points: number): number {
  const added = ops.addRunScore(points);
  if (added > 0) showScorePopup(label, added);
  return added;
}

function showScorePopup(label: string, points: number): void {
  ops.showMegaToast(`+${formatScore(points)}  ${label.toUpperCase()}`, "gain", { ms: 2600 });
}

/** Marks a bonus as paid. False if this wave or sector has already paid it. */
function claimOnce(key: string): boolean {
  if (run.scoreBonusPaid === key) return false;
  run.scoreBonusPaid = key;
  return true;
}

/** Paid once per wave. */
export function awardWaveClearBonus(): number {
  if (!claimOnce(`w:${run.levelIndex}:${run.waveIndex}`)) return 0;
  const clean = !run.waveHullHit;
  const points = 100 * (run.levelIndex + 1) * (clean ? 1.5 : 1);
  return awardScoreBonus(clean ? "Wave cleared, no damage" : "Wave cleared", points);
}

/** Paid once per sector. */
export function awardSectorClearBonus(): number {
  if (!claimOnce(`s:${run.levelIndex}`)) return 0;
  return awardScoreBonus("Sector cleared", 500 * (run.levelIndex + 1) * (1 + 0.5 * carrierIntegrityRatio()));
}

exposeToConsole({ awardScoreBonus, showScorePopup, awardWaveClearBonus, awardSectorClearBonus });
