/**
 * The last state that this device and the service agreed on. Everything that has
 * happened since is told by it: without it, coins would count twice or not at all.
 * It lies in the store beside the record, so that all tabs go by the same one.
 *
 * It stays only as long as the stored record is one that has grown out of it; any
 * other record gives way to what the service holds.
 */

import { PAGE_ID } from "../../core/browser/page-id";
import { safeStorageRemove, safeStorageSet, storedRecord } from "../../core/browser/storage";
import { afterWaiting } from "../../core/browser/time-limit";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { LAST_ACCOUNT_KEY } from "../../core/tables/constants";
import { clampedWhole, isPlainRecord, type PlainRecord } from "../../progression/record/plain-values";
import type { CloudProfileRecord } from "./cloud-profile";
import type { ProfileAnswer } from "./profile-answer";
import { SYNCED_COINS_KEY, SYNCED_PROFILE_KEY } from "./stored-sign-in";

const TURN = "kalvion-profile";
const PENDING_PROFILE_KEY = "drovannePendingProfileV1";
export const AGREED_KEYS = [SYNCED_PROFILE_KEY, SYNCED_COINS_KEY, PENDING_PROFILE_KEY];
/** Uploads without an answer that are remembered. */
const MAX_PENDING = 3;
/** Two requests take no longer, in ms. A tab that still has its turn then hangs. */
const LONGEST_TURN_MS = 20_000;

/**
 * An upload that the service may have taken without this device hearing of it. One
 * that a closing page has sent may even arrive after the next page has asked.
 */
interface PendingUpload {
  sessionId: string;
  number: number;
  profile: CloudProfileRecord;
}

/** A part that is not known for this account is null. */
export interface Agreed {
  profile: PlainRecord | null;
  coins: number | null;
  revision: number | null;
}

let lastNumber = 0;

function pendingUploads(accountId: string): PendingUpload[] {
  const { uploads, ...stored } = storedRecord(PENDING_PROFILE_KEY);
  return stored.accountId === accountId && Array.isArray(uploads) ? uploads.filter(isPlainRecord as never) : [];
}

/** Notes an upload before it is sent, and gives its number. `isSaved`: the stored record holds all that is in it. */
export function notePending(accountId: string, profile: CloudProfileRecord, isSaved: boolean): number {
  const number = ++lastNumber;
  if (!isSaved) return number;
  const uploads = [...pendingUploads(accountId), { sessionId: PAGE_ID, number, profile }].slice(-MAX_PENDING);
  safeStorageSet(PENDING_PROFILE_KEY, JSON.stringify({ accountId, uploads }));
  return number;
}

/** A newer revision is known: what is still under way will be refused. */
export function forgetPending(): void {
  safeStorageRemove(PENDING_PROFILE_KEY);
}

/** Another record takes the place of the one that has grown out of the agreed state. */
export function forgetAgreed(): void {
  for (const key of AGREED_KEYS) safeStorageRemove(key);
}

/** This device's record goes over to an account of which the service holds nothing yet. */
export function passRecordTo(accountId: string): void {
  forgetAgreed();
  progress.accountId = accountId;
  safeStorageSet(LAST_ACCOUNT_KEY, accountId);
  ops.saveProgress(true);
}

/** Saves the record, which has taken in what the service holds now, and notes that. */
export function noteAgreed(accountId: string, { profile, revision }: ProfileAnswer): void {
  if (!ops.saveProgress(true)) {
    forgetAgreed();
    return;
  }
  const keep = (key: string, content: object) => {
    const isKept = safeStorageSet(key, JSON.stringify({ accountId, ...content }));
    if (!isKept) safeStorageRemove(key); // an old one would mislead
  };
  keep(SYNCED_PROFILE_KEY, { profile });
  keep(SYNCED_COINS_KEY, { coins: clampedWhole(profile?.coins), revision });
}

/** What this device and the service last agreed on, an upload whose answer was lost included. */
export function lastAgreed(accountId: string, answer?: ProfileAnswer): Agreed {
  const taken = pendingUploads(accountId).findLast(({ sessionId, number }) => answer?.uploads?.[sessionId] === number);
  if (taken) return { profile: taken.profile, coins: clampedWhole(taken.profile.coins), revision: null };

  const synced = storedRecord(SYNCED_PROFILE_KEY);
  const counted = storedRecord(SYNCED_COINS_KEY);
  const number = (value: unknown) => (counted.accountId === accountId && Number.isFinite(value) ? Number(value) : null);
  return {
    profile: synced.accountId === accountId && isPlainRecord(synced.profile) ? synced.profile : null,
    coins: number(counted.coins),
    revision: number(counted.revision),
  };
}

/** The tabs of one browser share the record: they speak with the service about it one at a time. */
export async function inTurn<T>(work: () => Promise<T>): Promise<T> {
  let working: Promise<T> | undefined;
  const patience = new AbortController();
  const callOff = afterWaiting(LONGEST_TURN_MS, () => patience.abort());
  const begin = () => {
    callOff();
    working ??= work();
    return working;
  };
  try {
    // Pages that are not served securely have no locks; there the service tells who came second.
    await navigator.locks?.request(TURN, { signal: patience.signal }, begin);
  } catch {
    // Where the browser keeps nothing, it refuses locks as well.
    if (!working) await navigator.locks.request(TURN, { steal: true }, begin).catch(() => {});
  }
  // Also whoever has lost the turn meanwhile finishes the work.
  return begin();
}
