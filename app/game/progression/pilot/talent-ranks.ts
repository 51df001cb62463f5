/**
 * Which ranks of talents the pilot holds, and the points that buy them: one for each pilot level. Whatever a talent
 * changes reads its rank here at the moment it acts.
 */
import { ops } from "../../core/operations";
import { getPilotLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { isOpen } from "../../core/state/unlocks";
import { TALENTS, type TalentId } from "./talents.data";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** By talent: its rank. One without a rank has no entry. */
    talents?: Record<string, number>;
  }
}

const ROWS = Object.fromEntries(TALENTS.map((row) => [row.id, row])) as Record<TalentId, (typeof TALENTS)[number]>;

/** Asked for each hit: it looks one entry up. The record may hold anything. */
export function rankOf(id: TalentId): number {
  const rank = progress.talents?.[id];
  return typeof rank === "number" && rank > 0 ? Math.min(ROWS[id].max, Math.floor(rank)) : 0;
}

/** What all ranks of a talent give together, in the unit of its row. */
export const gainOf = (id: TalentId): number => rankOf(id) * ROWS[id].each;

/** The same as a share: 12 % are 0.12. */
export const shareOf = (id: TalentId): number => gainOf(id) / 100;

export const spentPoints = (): number => TALENTS.reduce((sum, { id }) => sum + rankOf(id), 0);

export const freePoints = (): number => Math.max(0, getPilotLevel() - spentPoints());

/** Whether another rank could be bought now. */
export function canAdd(id: TalentId): boolean {
  if (!Object.hasOwn(ROWS, id) || run.gameRunning || !isOpen("talents")) return false;
  return rankOf(id) < ROWS[id].max && freePoints() > 0;
}

/** Buys a rank; false when there is none to buy. */
export function addRank(id: TalentId): boolean {
  if (!canAdd(id)) return false;
  progress.talents = { ...progress.talents, [id]: rankOf(id) + 1 };
  ops.saveProgress();
  return true;
}

/** Gives all points back; false during a run. */
export function resetRanks(): boolean {
  if (run.gameRunning) return false;
  progress.talents = {};
  ops.saveProgress();
  return true;
}
