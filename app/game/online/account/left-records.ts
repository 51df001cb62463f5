/**
 * What pilots have left on this device that the service has not taken yet: their
 * sign-in ended elsewhere, and somebody else sat down. It waits here until they are back.
 */
import { safeStorageGet, safeStorageRemove, safeStorageSet, storedRecord } from "../../core/browser/storage";
import { isPlainRecord, type PlainRecord } from "../../progression/record/plain-values";
import { onlineProfilePayload, profileSignature, sameSignature } from "./cloud-profile";
import { AGREED_KEYS, forgetAgreed, lastAgreed } from "./last-agreed";

const LEFT_KEY = "drovanneLeftRecordsV1";
const MAX_LEFT = 3;

interface LeftRecord {
  accountId: string;
  profile: PlainRecord;
  /** The stored texts of what was agreed on, by their keys: only with them can the record be joined. */
  agreed: Record<string, string>;
}

function leftRecords(): LeftRecord[] {
  const { records } = storedRecord(LEFT_KEY);
  return Array.isArray(records) ? records.filter(isPlainRecord as never) : [];
}

function store(records: LeftRecord[]): void {
  if (records.length === 0) safeStorageRemove(LEFT_KEY);
  else safeStorageSet(LEFT_KEY, JSON.stringify({ records }));
}

/** Another pilot's record is about to take the place of this one. */
export function leaveRecord(accountId: string): void {
  const agreed = lastAgreed(accountId).profile;
  const profile = onlineProfilePayload();
  if (!agreed || sameSignature(profileSignature(profile), profileSignature(agreed))) return;
  const texts = AGREED_KEYS.map((key) => [key, safeStorageGet(key)]).filter(([, text]) => text !== null);
  const others = leftRecords().filter((record) => record.accountId !== accountId);
  store([...others, { accountId, profile, agreed: Object.fromEntries(texts) }].slice(-MAX_LEFT));
}

/** The pilot is back: gives the profile that was left, and puts what was agreed on beside the record again. */
export function takeUpRecord(accountId: string): PlainRecord | undefined {
  const records = leftRecords();
  const left = records.find((record) => record.accountId === accountId);
  if (!left) return;
  store(records.filter((record) => record !== left));
  forgetAgreed();
  for (const [key, text] of Object.entries(left.agreed)) safeStorageSet(key, text);
  return left.profile;
}
