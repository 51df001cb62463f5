/**
 * The last state that this device and the service agreed on. Everything that has
 * happened since is told by it: without it, coins would count twice or not at all.
 * It lies in the store beside the record, so that all tabs go by the same one.
 */
import { PAGE_ID } from "../../core/page-id";
import { safeStorageRemove, safeStorageSet } from "../../core/storage";
import { clampedWhole, isPlainRecord, type PlainRecord } from "../../progress/plain-values";
import type { CloudProfileRecord } from "./cloud-profile";
import { SYNCED_COINS_KEY, SYNCED_PROFILE_KEY, storedRecord } from "./stored-sign-in";

const PENDING_PROFILE_KEY = "drovannePendingProfileV1";
/** Uploads without an answer that are remembered. */
const MAX_PENDING = 3;

/** What the service answers about a profile. */
export interface ProfileAnswer {
  profile: PlainRecord | null;
  revision: number;
  /** Number of the last upload that it took, by the page that sent it. */
  uploads?: Record<string, number>;
}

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

/** Notes an upload before it is sent, and gives its number. */
export function notePending(accountId: string, profile: CloudProfileRecord): number {
  const number = ++lastNumber;
  const uploads = [...pendingUploads(accountId), { sessionId: PAGE_ID, number, profile }].slice(-MAX_PENDING);
  safeStorageSet(PENDING_PROFILE_KEY, JSON.stringify({ accountId, uploads }));
  return number;
}

/** A newer revision is known: what is still under way will be refused. */
export function forgetPending(): void {
  safeStorageRemove(PENDING_PROFILE_KEY);
}

/** Notes what the service holds now. */
export function noteAgreed(accountId: string, { profile, revision }: ProfileAnswer): void {
  const isKept = safeStorageSet(SYNCED_PROFILE_KEY, JSON.stringify({ accountId, profile }));
  if (!isKept) safeStorageRemove(SYNCED_PROFILE_KEY); // an old one would mislead
  const coins = clampedWhole(profile?.coins);
  safeStorageSet(SYNCED_COINS_KEY, JSON.stringify({ accountId, coins, revision: clampedWhole(revision) }));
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
  if (navigator.locks) return navigator.locks.request("kalvion-profile", work);
  // Pages that are not served securely have no locks; there the service tells who came second.
  await Promise.resolve();
  return work();
}
