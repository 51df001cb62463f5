/**
 * Keeps a copy of the save in the portal's cloud storage, so that players who are signed in at the portal find the same
 * pilot on any device. If the cloud has a newer save, the page reloads with it (see `pending-save.ts`).
 */

import { parseTexts, safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { LAST_ACCOUNT_KEY } from "../../core/tables/constants";
import { isSyncedKey, storePendingSave, TIMESTAMP_KEY, wasRestored } from "./pending-save";
import { callSdk, describeError, getSdk, log, portal } from "./sdk";

/** The uploaded storage keys, as a JSON list. */
const KEYS_KEY = "kalvionSaveKeys";

const UPLOAD_MS = 10_000;
/** Limits in characters: for a single value, which is left out if it is longer, and for the whole save. */
const MAX_VALUE_LENGTH = 300_000;
const MAX_SAVE_LENGTH = 900_000;
/** Saves with timestamps this close count as the same. */
const SAME_SAVE_MS = 1000;
/** Wait this long after a sign-in, until the portal has switched to the other player's storage. */
const SIGN_IN_DELAY_MS = 1500;
const RELOAD_DELAY_MS = 60;

const { state } = portal;

/**
 * Timer that runs after a sign-in. Until it ends, nothing is uploaded: the storage may already be another player's,
 * whose save hasn't been checked yet.
 */
let signInTimer = 0;

const cloudTimestamp = () => Number(getSdk().data.getItem(TIMESTAMP_KEY)) || 0;

const cloudKeys = () => parseTexts(getSdk().data.getItem(KEYS_KEY));

function collectSave(): Record<string, string> {
  const save: Record<string, string> = {};
  for (const key of Object.keys(localStorage).filter(isSyncedKey).sort()) {
    const text = localStorage.getItem(key);
    if (text !== null && text.length < MAX_VALUE_LENGTH) save[key] = text;
  }
  return save;
}

function uploadIfChanged(isForced = false): void {
  if (!state.dataOn || signInTimer) return;
  try {
    const save = collectSave();
    const size = Object.entries(save).reduce((sum, row) => sum + row.join("").length, 0);
    if (size > MAX_SAVE_LENGTH) {
      log(`save too big ${size}`);
      return;
    }
    const text = JSON.stringify(save);
    if (isForced || text !== state.lastPushed) upload(save, text);
  } catch (error) {
    state.dataOn = false;
    log(`data module off: ${describeError(error)}`);
  }
}

function upload(save: Record<string, string>, text: string): void {
  const { data } = getSdk();
  const keys = Object.keys(save);
  // Always greater than the last one, even if this device's clock is behind.
  const timestamp = String(Math.max(Date.now(), cloudTimestamp() + 1));
  for (const key of cloudKeys()) if (!(key in save)) data.removeItem(key);
  for (const key of keys) data.setItem(key, save[key] as string);
  data.setItem(KEYS_KEY, JSON.stringify(keys));
  data.setItem(TIMESTAMP_KEY, timestamp);
  safeStorageSet(TIMESTAMP_KEY, timestamp);
  state.lastPushed = text;
  log(`save pushed ${keys.length} keys`);
}

/** A player's own timestamps only go up. An older one next to another pilot means that another player has signed in. */
function isOtherPlayers(timestamp: number, ownTimestamp: number): boolean {
  const pilot = getSdk().data.getItem(LAST_ACCOUNT_KEY);
  return timestamp < ownTimestamp && Boolean(pilot) && pilot !== safeStorageGet(LAST_ACCOUNT_KEY);
}

/** Returns true if the page is about to reload with the portal's save. */
function restoreIfNewer(): boolean {
  try {
    const timestamp = cloudTimestamp();
    const ownTimestamp = Number(safeStorageGet(TIMESTAMP_KEY)) || 0;
    if (!timestamp || (timestamp <= ownTimestamp + SAME_SAVE_MS && !isOtherPlayers(timestamp, ownTimestamp)))
      return false;
    if (wasRestored(timestamp)) {
      // The save doesn't fit into this device's storage. Its own save must not overwrite the one in the cloud.
      state.dataOn = false;
      throw new Error("the save could not be stored here");
    }
    const keys = cloudKeys();
    if (keys.length === 0) return false;
    storePendingSave(timestamp, Object.fromEntries(keys.map((key) => [key, getSdk().data.getItem(key)])));
    log(`restoring cloud save ${timestamp}`);
    state.dataOn = false; // nothing may be uploaded from here any more
    setTimeout(() => {
      window.onbeforeunload = null; // a player who stayed would lose progress, since the next visit restores the save
      location.reload();
    }, RELOAD_DELAY_MS);
    return true;
  } catch (error) {
    log(`restore failed: ${describeError(error)}`);
    return false;
  }
}

export function startCloudSave(): void {
  try {
    cloudTimestamp();
  } catch (error) {
    log(`data module unavailable: ${describeError(error)}`);
    return;
  }
  state.dataOn = true;
  if (restoreIfNewer()) return;
  uploadIfChanged(true);
  setInterval(uploadIfChanged, UPLOAD_MS);
  window.addEventListener("pagehide", () => uploadIfChanged());
  document.addEventListener("visibilitychange", () => document.hidden && uploadIfChanged());
  callSdk((sdk) =>
    sdk.user.addAuthListener?.(() => {
      clearTimeout(signInTimer);
      signInTimer = window.setTimeout(() => {
        signInTimer = 0;
        if (!restoreIfNewer()) uploadIfChanged(true);
      }, SIGN_IN_DELAY_MS);
    }),
  );
}
