/**
 * The profile that goes to the service: the record and the sections that other
 * rooms keep in the store. Two versions of it are joined against the last one
 * that both sides knew.
 */

import { safeStorageGet, safeStorageRemove, safeStorageSet } from "../../core/browser/storage";
import { ops } from "../../core/operations";
import { type ProgressRecord, progress } from "../../core/state/progress";
import { parseObject } from "../../progression/record/bounded-json";
import { liveRecord, refillRecord } from "../../progression/record/loaded-record";
import { joinedResults, mergeField } from "../../progression/record/merge";
import { normalizeProgress } from "../../progression/record/normalize";
import { isPlainRecord, type PlainRecord } from "../../progression/record/plain-values";
import { sameValue } from "../../progression/record/same-value";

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

function readSections(textOf: (key: string) => string | null): PlainRecord {
  const found: PlainRecord = {};
  for (const key of GAME_SYNC_KEYS) {
    try {
      found[key] = parseObject(textOf(key));
    } catch {
      // Absent or broken: it stays out.
    }
  }
  return found;
}

export const storedSections = () => readSections((key) => safeStorageGet(key));

/** Of sections from outside those that the store would give back. */
export function soundSections(sections: unknown): PlainRecord {
  return isPlainRecord(sections) ? readSections((key) => JSON.stringify(sections[key])) : {};
}

/**
 * The profile as it is now. What names the account or a seat in a room belongs to
 * this device alone, and so does a quality that nobody has chosen.
 */
export function onlineProfilePayload(): CloudProfileRecord {
  const { accountId, accountEmail, onlineReconnectToken, ...record }: PlainRecord = { ...progress };
  if (!record.qualityChosen) delete record.graphicsQuality;
  return {
    ...record,
    gameProgress: { ...record },
    syncData: storedSections(),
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

export function sameSignature(a: string, b: string): boolean {
  return a === b || sameValue(JSON.parse(a), JSON.parse(b)); // the order of fields does not count
}

/** Joins this device's profile with the service's; `baseline` is the last one that both knew. */
export function mergeCloudProfile(local: PlainRecord, baseline: PlainRecord | null, remote: PlainRecord): PlainRecord {
  const merged: PlainRecord = { ...remote };
  for (const [key, value] of Object.entries(local)) {
    const result = mergeField(key, value, baseline?.[key], remote[key]);
    if (result === undefined) delete merged[key];
    else merged[key] = result;
  }
  return { ...merged, ...joinedResults(local, baseline, remote) };
}

/**
 * Lays a profile over a record, and makes that the pilot's. One that no store would
 * give back is refused before anything changes.
 */
export function applyMergedProfile(profile: PlainRecord, record: ProgressRecord = progress): void {
  const { gameProgress, syncData, ...fields } = profile;
  if (!fields.qualityChosen) fields.graphicsQuality = record.graphicsQuality;
  fields.onlineReconnectToken = progress.onlineReconnectToken; // profiles hold none
  const text = JSON.stringify({ ...(isPlainRecord(gameProgress) ? gameProgress : {}), ...fields });
  refillRecord(progress, liveRecord(record, normalizeProgress(parseObject(text))));
}

/** Writes the sections to the store, and removes those that are not there; true when that changed any. */
export function applyGameSyncData(wanted: unknown): boolean {
  if (!isPlainRecord(wanted)) return false;
  const present = storedSections();
  let changed = false;
  for (const key of GAME_SYNC_KEYS) {
    const section = wanted[key];
    if (sameValue(present[key], section)) continue;
    if (section === undefined ? safeStorageRemove(key) : safeStorageSet(key, JSON.stringify(section))) changed = true;
  }
  if (changed) {
    const detail = { accountId: progress.accountId };
    window.dispatchEvent(new CustomEvent("viriza-cloud-game-state", { detail }));
  }
  return changed;
}

/** The quality that the pilot chose elsewhere holds here too. */
export function applyCloudQuality(profile: PlainRecord): void {
  if (profile.qualityChosen && typeof profile.graphicsQuality === "string") {
    ops.setGraphicsQuality(profile.graphicsQuality, "Cloud profile synchronized.");
  }
}
