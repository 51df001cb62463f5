/** Joins two counts of the same coins that have moved apart. */
import { clampedWhole, isPlainRecord, type PlainRecord } from "./plain-values";

/**
 * The latest count elsewhere, plus what was earned or spent here since both last
 * agreed, less what both have paid out. Without such a moment the latest count holds,
 * or, for a record from before that was kept, the larger one.
 */
export function rebaseCoins(
  local: unknown,
  previousServer: number | null | undefined,
  latestServer: unknown,
  migrateLegacy = false,
  twice = 0,
): number {
  const here = clampedWhole(local);
  const there = clampedWhole(latestServer);
  if (previousServer === null || previousServer === undefined) return migrateLegacy ? Math.max(here, there) : there;
  return Math.max(0, there + here - clampedWhole(previousServer) - twice);
}

/**
 * Coins that both sides have paid out for the same reward since they last agreed, less those that both have spent on the same
 * thing. Nothing can be told without the record on which they agreed.
 */
export function paidTwice(local: PlainRecord, baseline: PlainRecord | null, remote: PlainRecord): number {
  if (!baseline) return 0;
  const inBoth = (ledger: "paidOnce" | "bought") => {
    const [here, before, there] = [local, baseline, remote].map(({ [ledger]: coins }) =>
      isPlainRecord(coins) ? coins : {},
    ) as [PlainRecord, PlainRecord, PlainRecord];
    const twice = Object.keys(here).filter((key) => Object.hasOwn(there, key) && !Object.hasOwn(before, key));
    return twice.reduce((sum, key) => sum + Math.min(clampedWhole(here[key]), clampedWhole(there[key])), 0);
  };
  return inBoth("paidOnce") - inBoth("bought");
}
