/**
 * A newer copy of the pilot's save, on its way from the portal into this device's store. The page that has found it hands it
 * to its successor, which puts it in place before anything reads the store.
 */

import { parseRecord, tabStorageGet } from "../../core/browser/storage";
import { SESSION_KEY } from "../../core/tables/constants";
import { isPlainRecord } from "../../progression/record/plain-values";

/** When the copy was made that this device has pushed or taken over last, in ms. */
export const STAMP_KEY = "kalvionSaveStamp";
/** Handed from one page of this tab to the next. */
const PENDING_KEY = "kalvionPendingRestore";
/** The stamp of the copy that this tab has put in place. */
const RESTORED_KEY = "kalvionRestoredStamp";

/** What belongs to the device and not to the pilot. */
const STAYS_HERE = new Set([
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

/** Whether what is stored under a key travels with the pilot. */
export const travels = (key: string) => /^(viriza|drovanne)/.test(key) && !STAYS_HERE.has(key);

/** Hands a copy to this tab's next page. */
export function handOver(stamp: number, values: Record<string, string | null>): void {
  sessionStorage.setItem(PENDING_KEY, JSON.stringify({ stamp, values }));
}

/** Whether this tab has already taken the copy of this stamp, with or without success. */
export function hasTaken(stamp: number): boolean {
  return tabStorageGet(RESTORED_KEY) === String(stamp);
}

export function putSaveInPlace(): void {
  try {
    const text = sessionStorage.getItem(PENDING_KEY);
    if (text === null) return;
    sessionStorage.removeItem(PENDING_KEY);
    const { stamp, values } = parseRecord(text);
    if (!Number.isFinite(stamp) || !isPlainRecord(values)) return;
    // Noted first: what can't be put in place must not make the page reload for ever.
    sessionStorage.setItem(RESTORED_KEY, String(stamp));
    store({ ...travelling(values), [STAMP_KEY]: String(stamp) });
    localStorage.removeItem(SESSION_KEY); // it would lie over the newer record
  } catch (error) {
    console.warn("The save from the portal could not be put in place:", error);
  }
}

/** What a key has lost in the portal stays as it is here. */
function travelling(values: Record<string, unknown>): Record<string, string> {
  const rows = Object.entries(values).filter(([key, value]) => travels(key) && typeof value === "string" && value);
  return Object.fromEntries(rows) as Record<string, string>;
}

/** Stores all of it or, where there is no room, nothing: half of two pilots is none. */
function store(texts: Record<string, string>): void {
  const before = Object.keys(texts).map((key) => [key, localStorage.getItem(key)] as const);
  try {
    for (const [key, text] of Object.entries(texts)) localStorage.setItem(key, text);
  } catch (error) {
    for (const [key] of before) localStorage.removeItem(key);
    for (const [key, text] of before) if (text !== null) localStorage.setItem(key, text);
    throw error;
  }
}
