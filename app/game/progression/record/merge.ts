/**
 * Three-way merge of two versions of the pilot's record. `baseline` is the last version on which both sides agreed, so
 * that it shows which side has changed a value.
 */
import { clampedInt, isPlainRecord, type PlainRecord } from "./plain-values";
import { sameValue } from "./same-value";

/** Maximum length of a list in the record. */
export const MAX_LIST = 2000;

/**
 * Merges one value: the side that changed it wins. If both did, lists are combined, objects are merged key by key, and
 * for anything else the remote value wins.
 */
export function mergeValue(local: unknown, baseline: unknown, remote: unknown): unknown {
  if (sameValue(local, baseline)) return remote;
  if (sameValue(remote, baseline)) return local;
  if (isCollection(local) && isCollection(remote)) {
    return [...remote, ...local].filter(withoutRepeats()).slice(-MAX_LIST);
  }
  if (isPlainRecord(local) && isPlainRecord(remote)) {
    const base = isPlainRecord(baseline) ? baseline : {};
    const merged: PlainRecord = { ...remote };
    for (const [key, value] of Object.entries(local)) {
      merged[key] = Object.hasOwn(remote, key) ? mergeValue(value, base[key], remote[key]) : value;
    }
    return merged;
  }
  return remote === undefined ? local : remote;
}

/** Levels bought with coins. They never fall, so the higher one wins. */
const BOUGHT_LEVELS = new Set(["healthLevel", "armorLevel", "weaponLevels", "carrierBaseUpgrades"]);

/** Merges one field of the pilot's record. */
export function mergeField(key: string, local: unknown, baseline: unknown, remote: unknown): unknown {
  if (BOUGHT_LEVELS.has(key)) return higher(local, remote);
  // Talents are never combined: two talent trees together could cost more points than the pilot has. Only one side's
  // are kept, and the points for the others are free again.
  if (key === "talents" && !sameValue(remote, baseline) && !sameValue(local, baseline)) {
    return remote ?? local;
  }
  return mergeValue(local, baseline, remote);
}

/**
 * Groups of fields that describe one result: first its season, day or week, then what it is ranked by, then the rest.
 */
const RESULTS = [
  ["scoreSeason", "bestScore", "bestWave"],
  ["dailyChalId", "dailyChalScore", "dailyChalSector", "dailyChalCleared"],
  ["endlessWeekId", "endlessWeekWaves", "endlessWeekScore", "endlessWeekSector", "endlessWeekRunMs"],
];
const LAST_RUN = ["runId", "runScore", "runSector", "runWave"];

/**
 * Merges the fields of results. Each result is taken as a whole from one side, so that yesterday's score never ends up
 * with today's date: the later day wins, then the better result. For the last run, a new local one wins, because the
 * remote one has already been ranked.
 */
export function mergeResults(local: PlainRecord, baseline: PlainRecord | null, remote: PlainRecord): PlainRecord {
  const merged: PlainRecord = {};
  const take = (keys: string[], side: PlainRecord) => {
    for (const key of keys) if (side[key] !== undefined) merged[key] = side[key];
  };
  for (const keys of RESULTS) take(keys, isAhead(local, remote, keys) ? local : remote);
  const isNewRun = baseline !== null && LAST_RUN.some((key) => local[key] !== baseline[key]);
  take(LAST_RUN, isNewRun ? local : remote);
  return merged;
}

/** Compares by the first key in which the two sides differ. */
function isAhead(a: PlainRecord, b: PlainRecord, keys: string[]): boolean {
  const key = keys.find((name) => a[name] !== b[name]);
  return key !== undefined && (b[key] === undefined || (a[key] as string) > (b[key] as string));
}

/** The higher of two levels; of two records of levels, the higher one for each key. */
function higher(a: unknown, b: unknown): unknown {
  if (a === undefined || b === undefined) return a ?? b;
  if (!isPlainRecord(a) || !isPlainRecord(b)) return Math.max(clampedInt(a), clampedInt(b));
  return Object.fromEntries(Object.keys({ ...b, ...a }).map((key) => [key, higher(a[key], b[key])]));
}

/** Whether a list can be combined with another. If it has gaps or repeats, the position of its entries matters. */
function isCollection(value: unknown): value is unknown[] {
  return Array.isArray(value) && !value.includes("") && value.every(withoutRepeats());
}

/** A filter that drops entries whose content has occurred before. */
function withoutRepeats(): (entry: unknown) => boolean {
  const seen = new Set<string>();
  return (entry) => {
    const text = JSON.stringify(entry);
    return !seen.has(text) && Boolean(seen.add(text));
  };
}
