/**
 * The profile as it is uploaded: the pilot's progress, plus the sections that other folders keep in local storage. Two
 * versions are merged by comparing both with the last one that device and service agreed on.
 */

import { safeStorageGet, safeStorageRemove, safeStorageSet } from "../../core/browser/storage";
import { ops } from "../../core/operations";
import { type ProgressRecord, progress } from "../../core/state/progress";
import { parseObject } from "../../progression/record/bounded-json";
import { overwriteRecord, toProgressRecord } from "../../progression/record/loaded-record";
import { mergeField, mergeResults } from "../../progression/record/merge";
import { normalizeProgress } from "../../progression/record/normalize";
import { isPlainRecord, type PlainRecord } from "../../progression/record/plain-values";
import { sameValue } from "../../progression/record/same-value";

/** Storage keys of the sections that are synced. Each belongs to another folder. */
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
  /** A second copy of the progress, as older versions expect it. */
  gameProgress: PlainRecord;
  syncData: PlainRecord;
}

function readSections(textOf: (key: string) => string | null): PlainRecord {
  const sections: PlainRecord = {};
  for (const key of GAME_SYNC_KEYS) {
    try {
      sections[key] = parseObject(textOf(key));
    } catch {
      // Missing or broken sections are left out.
    }
  }
  return sections;
}

export const storedSections = () => readSections((key) => safeStorageGet(key));

/** Filters sections from the service: keeps only those that could be read back from storage. */
export function validSections(sections: unknown): PlainRecord {
  return isPlainRecord(sections) ? readSections((key) => JSON.stringify(sections[key])) : {};
}

/**
 * The current profile. Account data and the seat in a room stay on this device, and so does a graphics quality that the
 * game has picked by itself.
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

/** The profile as one text, to see whether it has changed. Timestamps don't count. */
export function profileSignature(profile: PlainRecord): string {
  return JSON.stringify({
    ...profile,
    lastSeen: 0,
    gameProgress: { ...(profile.gameProgress as object), lastSeen: 0 },
  });
}

export function sameSignature(a: string, b: string): boolean {
  return a === b || sameValue(JSON.parse(a), JSON.parse(b)); // the order of fields doesn't matter
}

/** Merges this device's profile with the service's. `baseline` is the last profile that both agreed on. */
export function mergeCloudProfile(local: PlainRecord, baseline: PlainRecord | null, remote: PlainRecord): PlainRecord {
  const merged: PlainRecord = { ...remote };
  for (const [key, value] of Object.entries(local)) {
    const mergedValue = mergeField(key, value, baseline?.[key], remote[key]);
    if (mergedValue === undefined) delete merged[key];
    else merged[key] = mergedValue;
  }
  return { ...merged, ...mergeResults(local, baseline, remote) };
}

/**
 * Writes a profile over `record` and makes the result the pilot's progress. A profile that couldn't be read back from
 * storage throws before anything changes.
 */
export function applyMergedProfile(profile: PlainRecord, record: ProgressRecord = progress): void {
  const { gameProgress, syncData, ...fields } = profile;
  if (!fields.qualityChosen) fields.graphicsQuality = record.graphicsQuality;
  fields.onlineReconnectToken = progress.onlineReconnectToken; // never part of a profile
  const text = JSON.stringify({ ...(isPlainRecord(gameProgress) ? gameProgress : {}), ...fields });
  overwriteRecord(progress, toProgressRecord(record, normalizeProgress(parseObject(text))));
}

/** Stores the given sections and removes all others. Returns true if that changed anything. */
export function applyGameSyncData(wanted: unknown): boolean {
  if (!isPlainRecord(wanted)) return false;
  const stored = storedSections();
  let changed = false;
  for (const key of GAME_SYNC_KEYS) {
    const section = wanted[key];
    if (sameValue(stored[key], section)) continue;
    if (section === undefined ? safeStorageRemove(key) : safeStorageSet(key, JSON.stringify(section))) changed = true;
  }
  if (changed) {
    const detail = { accountId: progress.accountId };
    window.dispatchEvent(new CustomEvent("viriza-cloud-game-state", { detail }));
  }
  return changed;
}

/** Applies a graphics quality that the pilot has chosen on another device. */
export function applyCloudQuality(profile: PlainRecord): void {
  if (profile.qualityChosen && typeof profile.graphicsQuality === "string") {
    ops.setGraphicsQuality(profile.graphicsQuality, "Cloud profile synchronized.");
  }
}
