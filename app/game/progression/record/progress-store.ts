/**
 * Loads the pilot's record at start-up and saves it to localStorage. Saves are skipped if nothing has changed,
 * throttled during a run, and immediate when the page closes.
 */

import { safeStorageGet, safeStorageRemove, safeStorageSet } from "../../core/browser/storage";
import { clock } from "../../core/loop/clock";
import { emit, on } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { services } from "../../core/services";
import { createDefaultProgress, progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { GRAPHICS_QUALITY_KEY, PROGRESS_SAVE_THROTTLE_MS, SESSION_KEY, STORAGE_KEY } from "../../core/tables/constants";
import { parseObject } from "./bounded-json";
import { overwriteRecord, toProgressRecord } from "./loaded-record";
import { migrateRecord } from "./migrations";
import type { PlainRecord } from "./plain-values";
import { retireMeleeProgress } from "./retired-melee";
import { reportSaveFailed } from "./save-notice";
import { checkpointLocalScore } from "./score-records";
import { migrateScoreSeason } from "./score-season";
import { hasMainCopy, hasOwnChanges, mergeOtherTabs, needsWriting, rememberLoaded, writeCopy } from "./shared-copy";
import { readProgress, withoutToken } from "./stored-copies";

const AUTOSAVE_INTERVAL_MS = 5000;

declare module "../../core/operations" {
  interface Operations {
    /** Loads the pilot's record from localStorage. */
    loadProgress(): void;
    /**
     * Saves the record if it has changed, and merges what other tabs have saved. During a run that happens at most
     * every 2 s, unless forced. Returns false if it failed.
     */
    saveProgress(force?: boolean): boolean;
    /** Schedules a save within the next 2 s. Cheap enough for code that runs often. */
    requestProgressSave(): void;
  }
}

/** Both are 0 for "never". */
let lastSaveAt = 0;
let saveDueAt = 0;

define("loadProgress", () => {
  const fallback = createDefaultProgress();
  try {
    let fromBackup = false;
    const stored = readProgress(localStorage, () => {
      fromBackup = true;
    });
    overwriteRecord(progress, toProgressRecord(fallback, stored, sessionCopy(stored)));
    rememberLoaded(fromBackup ? null : localStorage.getItem(STORAGE_KEY), stored);
  } catch {
    overwriteRecord(progress, fallback); // localStorage is blocked: the pilot plays without saving
  }
  safeStorageSet(GRAPHICS_QUALITY_KEY, progress.graphicsQuality);
  migrateRecord(progress);
});

/**
 * The second copy of the record, which wins over the main copy. Empty if it can't be read, or if it is older than the
 * main copy because the page was closed between the two writes.
 */
function sessionCopy(main: PlainRecord): PlainRecord {
  try {
    const text = safeStorageGet(SESSION_KEY);
    const copy = withoutToken(parseObject(text));
    const clean = JSON.stringify(copy);
    if (clean !== text) safeStorageSet(SESSION_KEY, clean);
    if (Number(copy.lastSeen) < Number(main.lastSeen)) return {};
    if ("bestScore" in copy) migrateScoreSeason(copy);
    return retireMeleeProgress({ coins: main.coins, ...copy });
  } catch {
    return {};
  }
}

define("saveProgress", (force = false) => {
  emit("savingProgress");
  const isSaved = save(force);
  emit("progressSaved");
  return isSaved;
});

function save(force: boolean): boolean {
  const now = clock.now();
  if (!force && run.gameRunning && !document.hidden && lastSaveAt && now - lastSaveAt < PROGRESS_SAVE_THROTTLE_MS) {
    saveDueAt ||= lastSaveAt + PROGRESS_SAVE_THROTTLE_MS;
    return true;
  }
  saveDueAt = 0;
  lastSaveAt = now;
  try {
    migrateRecord(progress);
    mergeOtherTabs();
    if (!needsWriting()) return true;
    write();
  } catch {
    reportSaveFailed(now);
    return false;
  }
  services.virizaOnlineProfile?.schedule();
  return true;
}

function write(): void {
  progress.lastSeen = Date.now();
  try {
    writeCopy();
  } catch (error) {
    // The storage is full. Makes room by deleting the second copy, if the main copy has the same content.
    if (!hasMainCopy() || !safeStorageRemove(SESSION_KEY)) throw error;
    writeCopy();
  }
  // If the second copy can't be updated, it is deleted: an old one would undo newer progress at the next start.
  if (!safeStorageSet(SESSION_KEY, JSON.stringify(progress))) safeStorageRemove(SESSION_KEY);
}

define("requestProgressSave", () => {
  saveDueAt ||= clock.now() + PROGRESS_SAVE_THROTTLE_MS;
});

on("frame", (now) => {
  if ((saveDueAt && now >= saveDueAt) || now - lastSaveAt >= AUTOSAVE_INTERVAL_MS) ops.saveProgress();
});

on("ready", () => {
  ops.saveProgress();
  window.addEventListener("storage", (event) => {
    // An idle tab takes over another tab's progress at once. One with changes of its own merges them at its next save.
    if (event.key !== STORAGE_KEY || event.newValue === null || hasOwnChanges()) return;
    ops.saveProgress(true);
    ops.renderMenus();
    ops.updateHud();
  });
  // Not "beforeunload": in some browsers, listening to it disables the back/forward cache.
  window.addEventListener("pagehide", saveAll);
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) saveAll();
    else services.virizaOnlineProfile?.tickLease();
  });
});

/** Saves locally and sends the record to the service. Call it before the page closes or reloads. */
export function saveAll(): void {
  if (run.gameRunning) checkpointLocalScore(); // a page that reloads ends the run
  ops.saveProgress(true);
  services.virizaOnlineProfile?.flush();
}
