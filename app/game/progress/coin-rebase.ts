/** Joins two counts of the same coins that have moved apart. */
import { clampedWhole } from "./plain-values";

/**
 * The latest count elsewhere, plus what was earned or spent here since both last
 * agreed. Without such a moment the latest count holds, or, for a record from
 * before that was kept, the larger one.
 */
export function rebaseCoins(
  local: unknown,
  previousServer: number | null | undefined,
  latestServer: unknown,
  migrateLegacy = false,
): number {
  const here = clampedWhole(local);
  const there = clampedWhole(latestServer);
  if (previousServer === null || previousServer === undefined) return migrateLegacy ? Math.max(here, there) : there;
  return Math.max(0, there + here - clampedWhole(previousServer));
}
