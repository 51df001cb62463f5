/** Joins two versions of a record that have moved apart since a common earlier one. */
import { clampedWhole, isPlainRecord, type PlainRecord } from "./plain-values";
import { sameValue } from "./same-value";

const MAX_LIST = 2000;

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
