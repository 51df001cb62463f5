/** Merges two coin balances of the same pilot that were changed independently, in two tabs or on two devices. */
import { clampedInt, isPlainRecord, type PlainRecord } from "./plain-values";

/**
 * Applies the local change since `previousServer`, the last balance on which both sides agreed, to the latest balance
 * on the other side. `paidTwice` is taken off: see `doublePayments`. If the two sides never agreed, the other side's
 * balance counts; with `migrateLegacy`, for records from before that was stored, the larger one.
 */
export function rebaseCoins(
  local: unknown,
  previousServer: number | null | undefined,
  latestServer: unknown,
  migrateLegacy = false,
  paidTwice = 0,
): number {
  const here = clampedInt(local);
  const there = clampedInt(latestServer);
  if (previousServer === null || previousServer === undefined) return migrateLegacy ? Math.max(here, there) : there;
  return Math.max(0, there + here - clampedInt(previousServer) - paidTwice);
}

/**
 * Coins that the pilot would get twice after a merge: both sides have paid the same one-time reward since they last
 * agreed. Purchases made on both sides are subtracted, because they would cost twice. 0 without a baseline.
 */
export function doublePayments(local: PlainRecord, baseline: PlainRecord | null, remote: PlainRecord): number {
  if (!baseline) return 0;
  const sumOfDoubles = (ledger: "paidOnce" | "bought") => {
    const entriesOf = (record: PlainRecord): PlainRecord => (isPlainRecord(record[ledger]) ? record[ledger] : {});
    const [here, before, there] = [entriesOf(local), entriesOf(baseline), entriesOf(remote)];
    const doubles = Object.keys(here).filter((key) => Object.hasOwn(there, key) && !Object.hasOwn(before, key));
    return doubles.reduce((sum, key) => sum + Math.min(clampedInt(here[key]), clampedInt(there[key])), 0);
  };
  return sumOfDoubles("paidOnce") - sumOfDoubles("bought");
}
