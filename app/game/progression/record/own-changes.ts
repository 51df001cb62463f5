/**
 * What this tab has done to the record since it last read or wrote the store.
 * Another tab may have written meanwhile: then only this tab's own changes go in.
 */
import type { ProgressRecord } from "../../core/state/progress";
import { paidTwice, rebaseCoins } from "./coin-rebase";
import { mergeField } from "./merge";
import { normalizeProgress } from "./normalize";
import type { PlainRecord } from "./plain-values";

/** The record's content as one text, the time of its last save left out. */
export function contentOf(record: object): string {
  return JSON.stringify(normalizeProgress({ ...record, lastSeen: 0 }));
}

/** Joins this tab's record with the stored one; `known` is the stored one as this tab last saw it. */
export function joinWithStored(own: ProgressRecord, known: PlainRecord, stored: PlainRecord): PlainRecord {
  if (own.accountId && stored.accountId && own.accountId !== stored.accountId) {
    // Records of two pilots are never mixed: the later sign-in counts.
    return own.accountId === known.accountId ? stored : { ...own };
  }
  const mine = own as unknown as PlainRecord;
  const joined: PlainRecord = {};
  for (const key of new Set([...Object.keys(mine), ...Object.keys(stored)])) {
    const value = mergeField(key, stored[key], known[key], mine[key]);
    if (value !== undefined) joined[key] = value;
  }
  const twice = paidTwice(mine, known, stored);
  joined.coins = rebaseCoins(own.coins, known.coins as number | undefined, stored.coins, true, twice);
  return joined;
}
