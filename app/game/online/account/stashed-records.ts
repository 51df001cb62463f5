/**
 * Progress that was never uploaded because its pilot was signed out first, and then another pilot signed in on this device.
 * It is stashed here until its own pilot signs in again.
 */
import { safeStorageGet, safeStorageRemove, safeStorageSet, storedRecord } from "../../core/browser/storage";
import { isPlainRecord, type PlainRecord } from "../../progression/record/plain-values";
import { onlineProfilePayload, profileSignature, sameSignature } from "./cloud-profile";
import { BASELINE_KEYS, clearBaseline, loadBaseline } from "./sync-baseline";

const STASH_KEY = "drovanneLeftRecordsV1";
const MAX_RECORDS = 3;

interface StashedRecord {
  accountId: string;
  profile: PlainRecord;
  /** The stored baseline, by storage key. Without it the profile can't be merged. */
  agreed: Record<string, string>;
}

function stashedRecords(): StashedRecord[] {
  const { records } = storedRecord(STASH_KEY);
  return Array.isArray(records) ? records.filter(isPlainRecord as never) : [];
}

function store(records: StashedRecord[]): void {
  if (records.length === 0) safeStorageRemove(STASH_KEY);
  else safeStorageSet(STASH_KEY, JSON.stringify({ records }));
}

/** Stashes the current progress if the service doesn't have all of it. Call this before another pilot's replaces it. */
export function stashRecord(accountId: string): void {
  const baseline = loadBaseline(accountId).profile;
  const profile = onlineProfilePayload();
  if (!baseline || sameSignature(profileSignature(profile), profileSignature(baseline))) return;
  const texts = BASELINE_KEYS.map((key) => [key, safeStorageGet(key)]).filter(([, text]) => text !== null);
  const others = stashedRecords().filter((record) => record.accountId !== accountId);
  store([...others, { accountId, profile, agreed: Object.fromEntries(texts) }].slice(-MAX_RECORDS));
}

/** Takes a pilot's profile out of the stash and restores its baseline; returns nothing if there is none. */
export function unstashRecord(accountId: string): PlainRecord | undefined {
  const records = stashedRecords();
  const stashed = records.find((record) => record.accountId === accountId);
  if (!stashed) return;
  store(records.filter((record) => record !== stashed));
  clearBaseline();
  for (const [key, text] of Object.entries(stashed.agreed)) safeStorageSet(key, text);
  return stashed.profile;
}
