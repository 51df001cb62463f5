/**
 * Reads and writes the pilot's record in localStorage, with a backup of the previous version. A backup is only ever
 * replaced by a text that can be parsed.
 */
import { STORAGE_KEY } from "../../core/tables/constants";
import { parseObject } from "./bounded-json";
import { normalizeProgress } from "./normalize";
import type { PlainRecord } from "./plain-values";

export const BACKUP_KEY = `${STORAGE_KEY}.backup`;
/** The save of the studio's previous game. It is only read. */
export const LEGACY_KEY = "brellixProgressV2";

type TextStore = Pick<Storage, "getItem" | "setItem" | "removeItem">;

/** The text as it may be stored as backup; null if it can't be parsed. */
function backupOf(text: string | null): string | null {
  try {
    const record = parseObject(text);
    return "accountToken" in record ? JSON.stringify(withoutToken(record)) : text;
  } catch {
    return null;
  }
}

/** Older versions stored the account's token in the record. It must not be in any copy any more. */
export function withoutToken(record: PlainRecord): PlainRecord {
  const { accountToken, ...rest } = record;
  return rest;
}

/** Reads the main copy, or else the backup or the legacy save; empty if none can be parsed. */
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

/** Normalises the record, writes it if it has changed, and returns its text. Throws if the storage fails. */
export function writeProgress(store: TextStore, record: object): string {
  const next = JSON.stringify(normalizeProgress(record));
  const previous = store.getItem(STORAGE_KEY);
  if (previous === next) return next;
  parseObject(next); // throws if the text couldn't be loaded again
  const backup = backupOf(previous) ?? backupOf(store.getItem(BACKUP_KEY));
  if (backup) store.setItem(BACKUP_KEY, backup);
  store.setItem(STORAGE_KEY, next);
  if (!backup) store.setItem(BACKUP_KEY, next);
  return next;
}
