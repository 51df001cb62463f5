/** Knows a device that sees the game for the first time: its newcomer is not asked for anything. */
import { STORAGE_KEY } from "../core/constants";
import { before } from "../core/operations";
import { safeStorageGet, safeStorageSet } from "../core/storage";
import { SESSION_KEY } from "../progress/progress-store";

const FIRST_VISIT_KEY = "virizaFirstVisitDay";
/** "1" in the tab's own store during the device's very first page load. */
export const FRESH_DEVICE_KEY = "virizaFreshDevice";

// Before the record is loaded, since that leaves its traces.
before("loadProgress", "first-visit", () => {
  if (Number(safeStorageGet(FIRST_VISIT_KEY)) > 0) return;
  safeStorageSet(FIRST_VISIT_KEY, String(Math.floor(Date.now() / 86_400_000)));
  const hasPlayed = safeStorageGet(STORAGE_KEY) !== null || safeStorageGet(SESSION_KEY) !== null;
  if (!hasPlayed) sessionStorage.setItem(FRESH_DEVICE_KEY, "1");
});
