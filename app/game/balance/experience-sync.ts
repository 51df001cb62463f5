/**
 * Keeps the pilot's experience equal in its two stores: the record, and the pilot's statistics, which are written by
 * different rooms. What one of them gains during a call the other gets as well, and what both got counts once.
 */
import { after, ops, wrap } from "../core/operations";
import { progress } from "../core/progress";
import { safeStorageGet, safeStorageSet } from "../core/storage";

const STATISTICS_KEY = "drovanneMegaStatsV15";

export interface Experience {
  record: number;
  statistics: number;
}

const amount = (value: unknown) => Math.max(0, Number(value) || 0);

/** What both stores hold after a call, from what they held before and after it. */
export function reconciled(now: Experience, before?: Experience): number {
  const gained = before ? Math.max(0, now.statistics - before.statistics) : 0;
  const prior = before ? Math.max(before.record, before.statistics) : 0;
  return Math.max(now.record, now.statistics, prior + gained);
}

/** Whatever else stands in the statistics stays there. An unreadable text counts as empty. */
function readStatistics(): Record<string, unknown> {
  try {
    const stored: unknown = JSON.parse(safeStorageGet(STATISTICS_KEY) ?? "{}");
    return typeof stored === "object" && stored !== null && !Array.isArray(stored) ? { ...stored } : {};
  } catch {
    return {};
  }
}

function snapshot(statistics = readStatistics()): Experience {
  return { record: amount(progress.pilotXp), statistics: amount(statistics.pilotXp) };
}

function reconcile(before?: Experience, isSaved = true): void {
  const statistics = readStatistics();
  const now = snapshot(statistics);
  const experience = reconciled(now, before);
  if (experience === now.record && experience === now.statistics) return;
  progress.pilotXp = experience;
  safeStorageSet(STATISTICS_KEY, JSON.stringify({ ...statistics, pilotXp: experience }));
  if (isSaved) ops.saveProgress();
}

after("init", "experience-sync", () => reconcile());

/** Kills come in bursts: the record is saved with its next regular save. */
const KILLS: readonly string[] = ["destroyEnemy", "destroyViriza"];

for (const name of ["startGame", "completeLevel", "destroyEnemy", "destroyViriza", "recordLocalScore"] as const) {
  wrap(name, "experience-sync", (next) => {
    const call = next as (...args: unknown[]) => unknown;
    return ((...args: unknown[]) => {
      const before = snapshot();
      const result = call(...args);
      reconcile(before, !KILLS.includes(name));
      return result;
    }) as never;
  });
}
