/** Points of the season: they grow with the sector, and a cleared wave or sector pays a bonus once. */
import { define, ops } from "../../core/operations";
import { carrierShare, run } from "../../core/state/run";
import { formatScore } from "../../core/tables";

declare module "../../core/operations" {
  interface Operations {
    /** Every score source scales by it: 1 + 0.1 for each sector before this one. */
    sectorScoreMultiplier(index?: number): number;
    /** Adds points to a run that goes on, and to its sector; gives the points added. A score only grows: a loss counts as 0. */
    addRunScore(points: number): number;
    /** The same, with a line on the screen. */
    awardScoreBonus(label: string, points: number): number;
    /** One gold line among the notices. */
    showScorePopup(label: string, points: number): void;
    /** Paid once per wave. */
    awardWaveClearBonus(): number;
    /** Paid once per sector. */
    awardSectorClearBonus(): number;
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

define("awardScoreBonus", (label, points) => {
  const added = ops.addRunScore(points);
  if (added > 0) ops.showScorePopup(label, added);
  return added;
});

define("showScorePopup", (label, points) => {
  ops.showMegaToast(`+${formatScore(points)}  ${label.toUpperCase()}`, "gain", { ms: 2600 });
});

/** True the first time that a bonus is asked for. */
function isFirstClaim(key: string): boolean {
  if (run.scoreBonusPaid === key) return false;
  run.scoreBonusPaid = key;
  return true;
}

define("awardWaveClearBonus", () => {
  if (!isFirstClaim(`w:${run.levelIndex}:${run.waveIndex}`)) return 0;
  const clean = !run.waveHullHit;
  const points = 100 * (run.levelIndex + 1) * (clean ? 1.5 : 1);
  return ops.awardScoreBonus(clean ? "Wave cleared, no damage" : "Wave cleared", points);
});

define("awardSectorClearBonus", () => {
  if (!isFirstClaim(`s:${run.levelIndex}`)) return 0;
  return ops.awardScoreBonus("Sector cleared", 500 * (run.levelIndex + 1) * (1 + 0.5 * carrierShare()));
});
