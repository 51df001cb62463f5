/**
 * The record's main copy in the store and the backup behind it. Only a readable
 * text ever becomes the backup, and only a readable one takes its place.
 */
import { STORAGE_KEY } from "../../core/tables/constants";
import { parseObject } from "./bounded-json";
import { normalizeProgress } from "./normalize";
import type { PlainRecord } from "./plain-values";

export const BACKUP_KEY = `${STORAGE_KEY}.backup`;
/** What the maker's earlier game left; only read. */
export const LEGACY_KEY = "brellixProgressV2";

export type TextStore = Pick<Storage, "getItem" | "setItem" | "removeItem">;

/** A copy as it may stand as backup; null when it cannot be read. */
function backupOf(text: string | null): string | null {
  try {
    const record = parseObject(text);
    return "accountToken" in record ? JSON.stringify(withoutToken(record)) : text;
  } catch {
    return null;
  }
}

/** Older versions kept the account's token in the record; now no copy of it holds one. */
export function withoutToken(record: PlainRecord): PlainRecord {
  const { accountToken, ...rest } = record;
  return rest;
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
  const backup = backupOf(previous) ?? backupOf(store.getItem(BACKUP_KEY));
  if (backup) store.setItem(BACKUP_KEY, backup);
  store.setItem(STORAGE_KEY, next);
  if (!backup) store.setItem(BACKUP_KEY, next);
  return next;
}
