/**
 * The profile that goes to the service: the record and the sections that other
 * rooms keep in the store. Two versions of it are joined against the last one
 * that both sides knew.
 */
import { ops } from "../../core/operations";
import { type ProgressRecord, progress } from "../../core/progress";
import { safeStorageGet, safeStorageRemove, safeStorageSet } from "../../core/storage";
import { parseObject } from "../../progress/bounded-json";
import { liveRecord, refillRecord } from "../../progress/loaded-record";
import { mergeValue } from "../../progress/merge";
import { normalizeProgress } from "../../progress/normalize";
import { isPlainRecord, type PlainRecord } from "../../progress/plain-values";
import { sameValue } from "../../progress/same-value";

/** Sections that travel with the profile; each belongs to a room of its own. */
const GAME_SYNC_KEYS = [
  "drovanneMegaStatsV15",
  "drovanneShipBuilderV2",
  "drovanneCampaignMapV2",
  "drovanneV32Settings",
  "drovanneControlsV107",
  "drovanneSectorExpeditionV1",
];

export interface CloudProfileRecord extends PlainRecord {
  lastSeen: number;
  /** The record once more, as it stands on the device. */
  gameProgress: PlainRecord;
  syncData: PlainRecord;
}

function sections(): PlainRecord {
  const found: PlainRecord = {};
  for (const key of GAME_SYNC_KEYS) {
    try {
      found[key] = JSON.parse(safeStorageGet(key) ?? "");
    } catch {
      // Absent or broken: it stays out.
    }
  }
  return found;
}

/** The profile as it is now. What names the account or a seat in a room belongs to this device alone. */
export function onlineProfilePayload(): CloudProfileRecord {
  const { accountId, accountEmail, onlineReconnectToken, ...record } = progress as ProgressRecord & PlainRecord;
  return {
    ...record,
    gameProgress: { ...record },
    syncData: sections(),
    lastSeen: Math.max(Date.now(), Number(record.lastSeen) || 0),
  };
}

/** The content of a profile as one text; when it was made does not count. */
export function profileSignature(profile: PlainRecord): string {
  return JSON.stringify({
    ...profile,
    lastSeen: 0,
    gameProgress: { ...(profile.gameProgress as object), lastSeen: 0 },
  });
}

/** Joins this device's profile with the service's; `baseline` is the last one that both knew. */
export function mergeCloudProfile(local: PlainRecord, baseline: PlainRecord | null, remote: PlainRecord): PlainRecord {
  const merged: PlainRecord = { ...remote };
  for (const [key, value] of Object.entries(local)) {
    const result = mergeValue(value, baseline?.[key], remote[key]);
    if (result === undefined) delete merged[key];
    else merged[key] = result;
  }
  return merged;
}

/**
 * Lays a profile over a record, and makes that the pilot's. One that no store would
 * give back is refused before anything changes.
 */
export function applyMergedProfile(profile: PlainRecord, record: ProgressRecord = progress): void {
  const { gameProgress, syncData, ...fields } = profile;
  const text = JSON.stringify({ ...(isPlainRecord(gameProgress) ? gameProgress : {}), ...fields });
  refillRecord(progress, liveRecord(record, normalizeProgress(parseObject(text))));
}

/** Writes the sections to the store, and removes those that are not there; true when that changed any. */
export function applyGameSyncData(wanted: unknown): boolean {
  if (!isPlainRecord(wanted)) return false;
  const present = sections();
  let changed = false;
  for (const key of GAME_SYNC_KEYS) {
    if (sameValue(present[key], wanted[key])) continue;
    changed = true;
    if (wanted[key] === undefined) safeStorageRemove(key);
    else safeStorageSet(key, JSON.stringify(wanted[key]));
  }
  if (changed) {
    const detail = { accountId: progress.accountId };
    window.dispatchEvent(new CustomEvent("viriza-cloud-game-state", { detail }));
  }
  return changed;
}

/** The quality that the pilot chose elsewhere holds here too. */
export function applyCloudQuality(profile: PlainRecord): void {
  if (typeof profile.graphicsQuality === "string") {
    ops.setGraphicsQuality(profile.graphicsQuality, "Cloud profile synchronized.");
  }
}
