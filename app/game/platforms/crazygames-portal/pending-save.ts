/**
 * A save from the portal's cloud on its way into this device's storage. `cloud-save.ts` finds it and reloads the page;
 * the new page then puts it in place before anything reads the storage.
 */

import { parseRecord, tabStorageGet } from "../../core/browser/storage";
import { SESSION_KEY } from "../../core/tables/constants";
import { isPlainRecord } from "../../progression/record/plain-values";

/** Timestamp of the save that this device has last uploaded or restored, in ms. */
export const TIMESTAMP_KEY = "kalvionSaveStamp";
/** Holds the save in this tab's storage until the next page has loaded. */
const PENDING_KEY = "kalvionPendingRestore";
/** Timestamp of the save that this tab has restored. */
const RESTORED_KEY = "kalvionRestoredStamp";

/** Keys that belong to the device, not to the player. */
const DEVICE_KEYS = new Set([
  "virizaStorageProbe",
  SESSION_KEY,
  "virizaInstallId",
  "virizaStatsOwnerDevice",
  "virizaFxPrevQuality",
  "drovanneGraphicsQuality",
  "drovanneAndroidPerfTier",
  "virizaSmoothRender",
  "drovanneQualityDefaultV41",
  "virizaIosInstallHint",
  "drovanneScoreboardUrl",
  "virizaLooksV2",
]);

/** Whether a storage key is part of the player's save. */
export const isSyncedKey = (key: string) => /^(viriza|drovanne)/.test(key) && !DEVICE_KEYS.has(key);

/** Stores a save for this tab's next page. */
export function storePendingSave(stamp: number, values: Record<string, string | null>): void {
  sessionStorage.setItem(PENDING_KEY, JSON.stringify({ stamp, values }));
}

/** Whether this tab has already tried to restore the save with this timestamp. */
export function wasRestored(stamp: number): boolean {
  return tabStorageGet(RESTORED_KEY) === String(stamp);
}

export function restorePendingSave(): void {
  try {
    const text = sessionStorage.getItem(PENDING_KEY);
    if (text === null) return;
    sessionStorage.removeItem(PENDING_KEY);
    const { stamp, values } = parseRecord(text);
    if (!Number.isFinite(stamp) || !isPlainRecord(values)) return;
    // Stored first: a save that can't be restored must not make the page reload again and again.
    sessionStorage.setItem(RESTORED_KEY, String(stamp));
    storeAll({ ...syncedTexts(values), [TIMESTAMP_KEY]: String(stamp) });
    localStorage.removeItem(SESSION_KEY); // it would override the restored progress
  } catch (error) {
    console.warn("The save from the portal could not be put in place:", error);
  }
}

/** Keys that are empty in the cloud keep their value here. */
function syncedTexts(values: Record<string, unknown>): Record<string, string> {
  const rows = Object.entries(values).filter(([key, value]) => isSyncedKey(key) && typeof value === "string" && value);
  return Object.fromEntries(rows) as Record<string, string>;
}

/** Stores everything or, if it doesn't fit, nothing. Half of one save and half of another would be broken. */
function storeAll(texts: Record<string, string>): void {
  const before = Object.keys(texts).map((key) => [key, localStorage.getItem(key)] as const);
  try {
    for (const [key, text] of Object.entries(texts)) localStorage.setItem(key, text);
  } catch (error) {
    for (const [key] of before) localStorage.removeItem(key);
    for (const [key, text] of before) if (text !== null) localStorage.setItem(key, text);
    throw error;
  }
}
