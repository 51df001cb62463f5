/** Merges this tab's record with one that another tab has saved. */
import type { ProgressRecord } from "../../core/state/progress";
import { doublePayments, rebaseCoins } from "./coin-rebase";
import { mergeField } from "./merge";
import { normalizeProgress } from "./normalize";
import type { PlainRecord } from "./plain-values";

/** The record's content as text, for comparisons. It leaves out the time of the last save. */
export function contentOf(record: object): string {
  return JSON.stringify(normalizeProgress({ ...record, lastSeen: 0 }));
}

/** `baseline` is the stored record as this tab last saw it. */
export function mergeWithStored(own: ProgressRecord, baseline: PlainRecord, stored: PlainRecord): PlainRecord {
  if (own.accountId && stored.accountId && own.accountId !== stored.accountId) {
    // Two different pilots are never merged: the later sign-in wins.
    return own.accountId === baseline.accountId ? stored : { ...own };
  }
  const mine = own as unknown as PlainRecord;
  const merged: PlainRecord = {};
  // If both have changed a value, the third argument of `mergeField` wins. That is this tab, which the pilot is using.
  for (const key of new Set([...Object.keys(mine), ...Object.keys(stored)])) {
    const value = mergeField(key, stored[key], baseline[key], mine[key]);
    if (value !== undefined) merged[key] = value;
  }
  const paidTwice = doublePayments(mine, baseline, stored);
  merged.coins = rebaseCoins(own.coins, baseline.coins as number | undefined, stored.coins, true, paidTwice);
  return merged;
}
