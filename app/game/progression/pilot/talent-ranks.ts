/**
 * The pilot's talent ranks, and the points that buy them: one per pilot level. Code that a talent affects reads the
 * rank here each time it runs, so there is nothing to reset or to update.
 */
import { ops } from "../../core/operations";
import { getPilotLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { isUnlocked } from "../../core/state/unlocks";
import { TALENTS, type TalentId } from "./talents.data";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Rank by talent. Talents without a rank have no entry. */
    talents?: Record<string, number>;
  }
}

const ROWS = Object.fromEntries(TALENTS.map((row) => [row.id, row])) as Record<TalentId, (typeof TALENTS)[number]>;

/** Called for every hit, so it must stay cheap. The stored value may be damaged. */
export function talentRank(id: TalentId): number {
  const rank = progress.talents?.[id];
  return typeof rank === "number" && rank > 0 ? Math.min(ROWS[id].max, Math.floor(rank)) : 0;
}

/** The total bonus of a talent at the pilot's rank, in the unit of its row. */
export const talentBonus = (id: TalentId): number => talentRank(id) * ROWS[id].each;

/** The same for a talent in percent, as a fraction: 12 % gives 0.12. */
export const talentFraction = (id: TalentId): number => talentBonus(id) / 100;

export const spentPoints = (): number => TALENTS.reduce((sum, { id }) => sum + talentRank(id), 0);

export const freePoints = (): number => Math.max(0, getPilotLevel() - spentPoints());

/** Whether another rank can be bought now. */
export function canAdd(id: TalentId): boolean {
  if (!Object.hasOwn(ROWS, id) || run.gameRunning || !isUnlocked("talents")) return false;
  return talentRank(id) < ROWS[id].max && freePoints() > 0;
}

/** Buys a rank; false if that isn't possible now. */
export function addRank(id: TalentId): boolean {
  if (!canAdd(id)) return false;
  progress.talents = { ...progress.talents, [id]: talentRank(id) + 1 };
  ops.saveProgress();
  return true;
}

/** Refunds all points; false during a run. */
export function resetRanks(): boolean {
  if (run.gameRunning) return false;
  progress.talents = {};
  ops.saveProgress();
  return true;
}
