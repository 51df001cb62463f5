/**
 * Keeps a copy of the pilot's save in the portal's store, so that whoever is signed in there finds the same pilot on any
 * device. A newer copy than this device's is handed to the next page, and the page reloads.
 */

import { parseTexts, safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { LAST_ACCOUNT_KEY } from "../../core/tables/constants";
import { handOver, hasTaken, STAMP_KEY, travels } from "./handed-save";
import { kit, log, portal, reasonOf, tell } from "./kit";

/** The names of the copied keys, as a JSON list. */
const KEYS_KEY = "kalvionSaveKeys";

const PUSH_MS = 10_000;
/** Characters of one value that no longer comes along, and of all together. */
const LONG_VALUE = 300_000;
const LARGEST_SAVE = 900_000;
/** Copies this close in time are one. */
const SAME_MS = 1000;
/** The portal settles after a sign-in. */
const SIGN_IN_MS = 1500;
const RELOAD_MS = 60;

const { state } = portal;

/** Runs while the store may already be another player's, whose save is still to be looked at. */
let settling = 0;

const portalStamp = () => Number(kit().data.getItem(STAMP_KEY)) || 0;

const portalKeys = () => parseTexts(kit().data.getItem(KEYS_KEY));

function ownSave(): Record<string, string> {
  const save: Record<string, string> = {};
  for (const key of Object.keys(localStorage).filter(travels).sort()) {
    const text = localStorage.getItem(key);
    if (text !== null && text.length < LONG_VALUE) save[key] = text;
  }
  return save;
}

function push(isForced = false): void {
  if (!state.dataOn || settling) return;
  try {
    const save = ownSave();
    const size = Object.entries(save).reduce((sum, row) => sum + row.join("").length, 0);
    if (size > LARGEST_SAVE) {
      log(`save too big ${size}`);
      return;
    }
    const text = JSON.stringify(save);
    if (isForced || text !== state.lastPushed) write(save, text);
  } catch (error) {
    state.dataOn = false;
    log(`data module off: ${reasonOf(error)}`);
  }
}

function write(save: Record<string, string>, text: string): void {
  const { data } = kit();
  const keys = Object.keys(save);
  // Above the last one, also where this device's clock runs late.
  const stamp = String(Math.max(Date.now(), portalStamp() + 1));
  for (const key of portalKeys()) if (!(key in save)) data.removeItem(key);
  for (const key of keys) data.setItem(key, save[key] as string);
  data.setItem(KEYS_KEY, JSON.stringify(keys));
  data.setItem(STAMP_KEY, stamp);
  safeStorageSet(STAMP_KEY, stamp);
  state.lastPushed = text;
  log(`save pushed ${keys.length} keys`);
}

/** In one player's store the stamps only rise. An older one beside another pilot is that of a player who has signed in since. */
function isOthersPilot(stamp: number, ownStamp: number): boolean {
  const pilot = kit().data.getItem(LAST_ACCOUNT_KEY);
  return stamp < ownStamp && Boolean(pilot) && pilot !== safeStorageGet(LAST_ACCOUNT_KEY);
}

/** True when the page is about to reload with the portal's save. */
function restoreIfNewer(): boolean {
  try {
    const stamp = portalStamp();
    const ownStamp = Number(safeStorageGet(STAMP_KEY)) || 0;
    if (!stamp || (stamp <= ownStamp + SAME_MS && !isOthersPilot(stamp, ownStamp))) return false;
    if (hasTaken(stamp)) {
      // This device has no room for it. What lies here must not take its place there.
      state.dataOn = false;
      throw new Error("the save could not be stored here");
    }
    const keys = portalKeys();
    if (keys.length === 0) return false;
    handOver(stamp, Object.fromEntries(keys.map((key) => [key, kit().data.getItem(key)])));
    log(`restoring cloud save ${stamp}`);
    state.dataOn = false; // from now on nothing here is worth keeping
    setTimeout(() => location.reload(), RELOAD_MS);
    return true;
  } catch (error) {
    log(`restore failed: ${reasonOf(error)}`);
    return false;
  }
}

export function startCloudSave(): void {
  try {
    portalStamp();
  } catch (error) {
    log(`data module unavailable: ${reasonOf(error)}`);
    return;
  }
  state.dataOn = true;
  if (restoreIfNewer()) return;
  push(true);
  setInterval(push, PUSH_MS);
  window.addEventListener("pagehide", () => push());
  document.addEventListener("visibilitychange", () => document.hidden && push());
  tell((kit) =>
    kit.user.addAuthListener?.(() => {
      clearTimeout(settling);
      settling = window.setTimeout(() => {
        settling = 0;
        if (!restoreIfNewer()) push(true);
      }, SIGN_IN_MS);
    }),
  );
}
