/** Joins two counts of the same coins that have moved apart. */
import { clampedWhole, isPlainRecord, type PlainRecord } from "./plain-values";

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

/**
 * Coins of rewards that are due once and that both sides have paid since they last agreed: one payment goes back.
 * Nothing can be told without the record on which they agreed.
 */
export function paidTwice(local: PlainRecord, baseline: PlainRecord | null, remote: PlainRecord): number {
  if (!baseline) return 0;
  const paidIn = ({ paidOnce }: PlainRecord) => (isPlainRecord(paidOnce) ? paidOnce : {});
  const [here, before, there] = [paidIn(local), paidIn(baseline), paidIn(remote)];
  const twice = Object.keys(here).filter((key) => Object.hasOwn(there, key) && !Object.hasOwn(before, key));
  return twice.reduce((sum, key) => sum + Math.min(clampedWhole(here[key]), clampedWhole(there[key])), 0);
}
