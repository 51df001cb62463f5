/** Joins two versions of a record that have moved apart since a common earlier one. */
import { clampedWhole, isPlainRecord, type PlainRecord } from "./plain-values";
import { sameValue } from "./same-value";

/** Most entries of a list in the record. */
export const MAX_LIST = 2000;

/**
 * What became of one value: the side that changed it counts. Where both did, lists
 * are united, records are joined key by key, and of anything else the remote one stays.
 */
export function mergeValue(local: unknown, baseline: unknown, remote: unknown): unknown {
  if (sameValue(local, baseline)) return remote;
  if (sameValue(remote, baseline)) return local;
  if (isCollection(local) && isCollection(remote)) {
    return [...remote, ...local].filter(firstOfItsText()).slice(-MAX_LIST);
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

/** Levels that coins have bought. They only rise. */
const LEVELS = new Set(["healthLevel", "armorLevel", "weaponLevels", "carrierBaseUpgrades"]);

/**
 * What became of one field of the pilot's record. Talents are bought with points, which come back with every rank that is
 * not taken over: two trees in one would cost more of them than there are.
 */
export function mergeField(key: string, local: unknown, baseline: unknown, remote: unknown): unknown {
  if (LEVELS.has(key)) return higher(local, remote);
  if (key === "talents" && !sameValue(remote, baseline) && !sameValue(local, baseline)) {
    return remote ?? local;
  }
  return mergeValue(local, baseline, remote);
}

/** Each tells of one result: its day, week or season, then what it is ranked by, then the rest. */
const RESULTS = [
  ["scoreSeason", "bestScore", "bestWave"],
  ["dailyChalId", "dailyChalScore", "dailyChalSector", "dailyChalCleared"],
  ["endlessWeekId", "endlessWeekWaves", "endlessWeekScore", "endlessWeekSector", "endlessWeekRunMs"],
];
const LAST_RUN = ["runId", "runScore", "runSector", "runWave"];

/**
 * The results in a joined record, each whole from one side: yesterday's points are none of today's. The later day counts,
 * then the better result. Of the last run it is the one from here, if there was one: the other has been ranked.
 */
export function joinedResults(local: PlainRecord, baseline: PlainRecord | null, remote: PlainRecord): PlainRecord {
  const joined: PlainRecord = {};
  const take = (keys: string[], side: PlainRecord) => {
    for (const key of keys) if (side[key] !== undefined) joined[key] = side[key];
  };
  for (const keys of RESULTS) take(keys, isAhead(local, remote, keys) ? local : remote);
  const isNewRun = baseline !== null && LAST_RUN.some((key) => local[key] !== baseline[key]);
  take(LAST_RUN, isNewRun ? local : remote);
  return joined;
}

function isAhead(a: PlainRecord, b: PlainRecord, keys: string[]): boolean {
  const key = keys.find((name) => a[name] !== b[name]);
  return key !== undefined && (b[key] === undefined || (a[key] as string) > (b[key] as string));
}

function higher(a: unknown, b: unknown): unknown {
  if (a === undefined || b === undefined) return a ?? b;
  if (!isPlainRecord(a) || !isPlainRecord(b)) return Math.max(clampedWhole(a), clampedWhole(b));
  return Object.fromEntries(Object.keys({ ...b, ...a }).map((key) => [key, higher(a[key], b[key])]));
}

/** In a list with gaps or repetitions each entry means its place: two such lists can't be united. */
function isCollection(value: unknown): value is unknown[] {
  return Array.isArray(value) && !value.includes("") && value.every(firstOfItsText());
}

function firstOfItsText(): (entry: unknown) => boolean {
  const seen = new Set<string>();
  return (entry) => {
    const text = JSON.stringify(entry);
    return !seen.has(text) && Boolean(seen.add(text));
  };
}
