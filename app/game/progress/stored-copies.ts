/**
 * The record's main copy in the store and the backup behind it. Only a readable
 * text ever becomes the backup, and only a readable one takes its place.
 */
import { STORAGE_KEY } from "../core/constants";
import { parseObject } from "./bounded-json";
import { normalizeProgress } from "./normalize";
import type { PlainRecord } from "./plain-values";

export const BACKUP_KEY = `${STORAGE_KEY}.backup`;
/** What the maker's earlier game left; only read. */
export const LEGACY_KEY = "brellixProgressV2";

export type TextStore = Pick<Storage, "getItem" | "setItem" | "removeItem">;

function isReadable(text: string | null): text is string {
  try {
    parseObject(text);
    return true;
  } catch {
    return false;
  }
}

/** The first record that can be read, in normal form; an empty one when there is none. */
export function readProgress(store: TextStore, notice: (message: string) => void = () => {}): PlainRecord {
  for (const key of [STORAGE_KEY, BACKUP_KEY, LEGACY_KEY]) {
    const text = store.getItem(key);
    if (text === null) continue;
    try {
      const record = normalizeProgress(parseObject(text));
      if (key !== STORAGE_KEY) notice("Profile restored from a backup.");
      return record;
    } catch {
      notice("A saved profile could not be read. Checking the backup.");
    }
  }
  return {};
}

/** Writes the record's normal form, unless it is there already, and gives its text. A failure of the store passes through. */
export function writeProgress(store: TextStore, record: object): string {
  const next = JSON.stringify(normalizeProgress(record));
  const previous = store.getItem(STORAGE_KEY);
  if (previous === next) return next;
  parseObject(next); // what could not be read back must not be written
  const backUp = isReadable(previous);
  if (backUp) store.setItem(BACKUP_KEY, previous);
  store.setItem(STORAGE_KEY, next);
  if (!backUp && !store.getItem(BACKUP_KEY)) store.setItem(BACKUP_KEY, next);
  return next;
}
