/** What this device stores about its pilots: the account token, the guest key and the last account. */

import { safeStorageGet, safeStorageRemove, safeStorageSet, storedRecord } from "../../core/browser/storage";
import { progress } from "../../core/state/progress";
import { LAST_ACCOUNT_KEY } from "../../core/tables/constants";

export const TOKEN_KEY = "virizaAccountToken";
/**
 * "managed" once a token was stored or cleared here. Older versions kept a token in the progress, which then no longer
 * counts.
 */
export const TOKEN_STATE_KEY = "virizaAccountTokenStateV1";
const GUEST_KEY = "virizaGuestKey";
const GUEST_NAME_KEY = "virizaGuestName";
const PROBE_KEY = "virizaStorageProbe";

export const SYNCED_PROFILE_KEY = "drovanneSyncedProfileV2";
export const SYNCED_COINS_KEY = "drovanneSyncedCoinsV1";

export function storedToken(): string {
  return safeStorageGet(TOKEN_KEY) ?? "";
}

export function setStoredAccountToken(token: string): void {
  safeStorageSet(TOKEN_STATE_KEY, "managed");
  if (token) safeStorageSet(TOKEN_KEY, token);
  else safeStorageRemove(TOKEN_KEY);
}

/** The account that this device's progress belongs to, even after its sign-in has ended. */
export function lastKnownAccountId(): string {
  const ids = [
    progress.accountId,
    storedRecord(SYNCED_PROFILE_KEY).accountId,
    storedRecord(SYNCED_COINS_KEY).accountId,
    safeStorageGet(LAST_ACCOUNT_KEY),
  ];
  return String(ids.find(Boolean) ?? "");
}

export function storedGuest(): { key: string; name: string } {
  return { key: safeStorageGet(GUEST_KEY) ?? "", name: safeStorageGet(GUEST_NAME_KEY) ?? "" };
}

export function storeGuest(key: string, name: string): void {
  if (key) safeStorageSet(GUEST_KEY, key);
  if (name) safeStorageSet(GUEST_NAME_KEY, name);
}

export function forgetGuest(): void {
  safeStorageRemove(GUEST_KEY);
  safeStorageRemove(GUEST_NAME_KEY);
}

export function storageWritable(): boolean {
  return safeStorageSet(PROBE_KEY, "1") && safeStorageRemove(PROBE_KEY);
}
