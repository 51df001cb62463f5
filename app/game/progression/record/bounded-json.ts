/** Parses a saved record with limits on size, depth and keys, because the text may have been tampered with. */
import { isPlainRecord, type PlainRecord } from "./plain-values";

/** Maximum length of a save. In spite of its name, it counts characters. */
export const MAX_BYTES = 2 * 1024 * 1024;
const MAX_VALUES = 50_000;
/** Nesting levels below the record itself. */
const MAX_DEPTH = 20;
const MAX_TEXT = 4096;
const FORBIDDEN_KEYS = new Set(["__proto__", "constructor", "prototype"]);

/** Parses the text as an object. Throws an error with the reason if it is refused. */
export function parseObject(text: unknown): PlainRecord {
  if (typeof text !== "string" || text.length > MAX_BYTES) throw new Error("Save file is too large or missing.");
  const record: unknown = JSON.parse(text);
  if (!isPlainRecord(record)) throw new Error("Save must contain an object.");

  let count = 0;
  const check = (value: unknown, depth: number): void => {
    if (++count > MAX_VALUES || depth > MAX_DEPTH) throw new Error("Save structure is too complex.");
    if (typeof value === "number" && !Number.isFinite(value)) throw new Error("Save contains invalid numbers.");
    if (typeof value === "string" && value.length > MAX_TEXT) throw new Error("Save contains an oversized value.");
    if (typeof value !== "object" || value === null) return;
    for (const [key, entry] of Object.entries(value)) {
      if (FORBIDDEN_KEYS.has(key)) throw new Error("Invalid save property.");
      check(entry, depth + 1);
    }
  };
  check(record, 0);
  return record;
}
