/**
 * The sync baseline: the profile as this device and the service last agreed on it. A merge compares both sides with it to
 * see who has changed what; without it, coins would count twice or not at all. It is stored, so that all tabs share it.
 *
 * It is only valid for progress that started from it. When other progress replaces that, the baseline is removed, and
 * then the service's profile wins.
 */

import { PAGE_ID } from "../../core/browser/page-id";
import { safeStorageRemove, safeStorageSet, storedRecord } from "../../core/browser/storage";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { LAST_ACCOUNT_KEY } from "../../core/tables/constants";
import { clampedInt, isPlainRecord, type PlainRecord } from "../../progression/record/plain-values";
import type { CloudProfileRecord } from "./cloud-profile";
import type { ProfileResponse } from "./profile-response";
import { SYNCED_COINS_KEY, SYNCED_PROFILE_KEY } from "./stored-sign-in";

const PENDING_PROFILE_KEY = "drovannePendingProfileV1";
export const BASELINE_KEYS = [SYNCED_PROFILE_KEY, SYNCED_COINS_KEY, PENDING_PROFILE_KEY];
const MAX_PENDING = 3;

/**
 * An upload that the service may have stored although its response was lost. One that was sent by a closing page may even
 * arrive after the next page has loaded the profile.
 */
interface PendingUpload {
  sessionId: string;
  number: number;
  profile: CloudProfileRecord;
}

/** Parts that are unknown for this account are null. */
export interface Baseline {
  profile: PlainRecord | null;
  coins: number | null;
  revision: number | null;
}

let lastUploadNumber = 0;

function pendingUploads(accountId: string): PendingUpload[] {
  const { uploads, ...stored } = storedRecord(PENDING_PROFILE_KEY);
  return stored.accountId === accountId && Array.isArray(uploads) ? uploads.filter(isPlainRecord as never) : [];
}

/** Stores an upload before it is sent, and returns its number. `isSaved`: the stored progress contains all that it sends. */
export function addPendingUpload(accountId: string, profile: CloudProfileRecord, isSaved: boolean): number {
  const number = ++lastUploadNumber;
  if (!isSaved) return number;
  const uploads = [...pendingUploads(accountId), { sessionId: PAGE_ID, number, profile }].slice(-MAX_PENDING);
  safeStorageSet(PENDING_PROFILE_KEY, JSON.stringify({ accountId, uploads }));
  return number;
}

/** Call this once a newer revision is known: the service will refuse whatever is still on its way. */
export function clearPendingUploads(): void {
  safeStorageRemove(PENDING_PROFILE_KEY);
}

/** Call this when the progress is replaced by other progress, for which the baseline isn't valid. */
export function clearBaseline(): void {
  for (const key of BASELINE_KEYS) safeStorageRemove(key);
}

/** Gives this device's progress to a new account that has no profile on the service yet. */
export function moveProgressTo(accountId: string): void {
  clearBaseline();
  progress.accountId = accountId;
  safeStorageSet(LAST_ACCOUNT_KEY, accountId);
  ops.saveProgress(true);
}

/** Saves the progress, which now includes the service's profile, and makes that profile the baseline. */
export function saveBaseline(accountId: string, { profile, revision }: ProfileResponse): void {
  if (!ops.saveProgress(true)) {
    clearBaseline();
    return;
  }
  const store = (key: string, content: object) => {
    const isStored = safeStorageSet(key, JSON.stringify({ accountId, ...content }));
    if (!isStored) safeStorageRemove(key); // the old one would give wrong merges
  };
  store(SYNCED_PROFILE_KEY, { profile });
  store(SYNCED_COINS_KEY, { coins: clampedInt(profile?.coins), revision });
}

/** The baseline. If the response shows that a pending upload has arrived after all, that upload is the baseline. */
export function loadBaseline(accountId: string, response?: ProfileResponse): Baseline {
  const arrived = pendingUploads(accountId).findLast(
    ({ sessionId, number }) => response?.uploads?.[sessionId] === number,
  );
  if (arrived) return { profile: arrived.profile, coins: clampedInt(arrived.profile.coins), revision: null };

  const synced = storedRecord(SYNCED_PROFILE_KEY);
  const counted = storedRecord(SYNCED_COINS_KEY);
  const number = (value: unknown) => (counted.accountId === accountId && Number.isFinite(value) ? Number(value) : null);
  return {
    profile: synced.accountId === accountId && isPlainRecord(synced.profile) ? synced.profile : null,
    coins: number(counted.coins),
    revision: number(counted.revision),
  };
}
