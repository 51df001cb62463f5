/**
 * Loads the pilot's record at start-up and keeps it in the browser's store:
 * only when it has changed, seldom during a run, at once when the page goes away.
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
import { liveRecord, refillRecord } from "./loaded-record";
import { migrateRecord } from "./migrations";
import type { PlainRecord } from "./plain-values";
import { retireMeleeProgress } from "./retired-melee";
import { tellSaveFailed } from "./save-notice";
import { migrateScoreSeason } from "./score-season";
import { hasOwnChanges, isCopySafe, needsWriting, noteLoaded, writeCopy } from "./shared-copy";
import { readProgress, withoutToken } from "./stored-copies";

const AUTOSAVE_INTERVAL_MS = 5000;

declare module "../../core/operations" {
  interface Operations {
    /** Fills the pilot's record from the store. */
    loadProgress(): void;
    /** Writes the record if it has changed, at most every 2 s during a run unless forced; false when it failed. */
    saveProgress(force?: boolean): boolean;
    /** Asks for one save within the next 2 s; for hot paths. */
    requestProgressSave(): void;
  }
}

/** On the game's clock; 0 = never. */
let lastSaveAt = 0;
let saveDueAt = 0;

define("loadProgress", () => {
  const fallback = createDefaultProgress();
  try {
    let fromBackup = false;
    const stored = readProgress(localStorage, () => {
      fromBackup = true;
    });
    refillRecord(progress, liveRecord(fallback, stored, sessionCopy(stored)));
    noteLoaded(fromBackup ? null : localStorage.getItem(STORAGE_KEY), stored);
  } catch {
    refillRecord(progress, fallback); // the store is blocked: this pilot plays without one
  }
  safeStorageSet(GRAPHICS_QUALITY_KEY, progress.graphicsQuality);
  migrateRecord(progress);
});

/** Nothing when it cannot be read, or is older than the main copy because its last writing was cut short. */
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
  const isKept = save(force);
  emit("progressSaved");
  return isKept;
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
    if (!needsWriting()) return true;
    write();
  } catch {
    tellSaveFailed(now);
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
    // A full store: the second copy, which holds no more than the main one, gives its room to it.
    if (!isCopySafe() || !safeStorageRemove(SESSION_KEY)) throw error;
    writeCopy();
  }
  // An old second copy would undo newer progress at the next start.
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
    // An idle tab follows at once; one with changes of its own joins them at its next save.
    if (event.key !== STORAGE_KEY || event.newValue === null || hasOwnChanges()) return;
    ops.saveProgress(true);
    ops.renderMenus();
    ops.updateHud();
  });
  // Not "beforeunload": some browsers keep no page for Back and Forward that listens to it.
  window.addEventListener("pagehide", saveAll);
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) saveAll();
    else services.virizaOnlineProfile?.tickLease();
  });
});

/** Before the page goes: the record is stored, and the service has it. */
export function saveAll(): void {
  ops.saveProgress(true);
  services.virizaOnlineProfile?.flush();
}
