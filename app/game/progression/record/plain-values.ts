/** Reading values that come from outside: the store, the service, an older version. */

export type PlainRecord = Record<string, unknown>;

/** Whether this is an object with fields, not a list. */
export function isPlainRecord(value: unknown): value is PlainRecord {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** Whether a record has every field of another one, each of the same kind. */
export function hasAllOf(record: PlainRecord, model: object): boolean {
  return Object.entries(model).every(([key, value]) => kindOf(record[key]) === kindOf(value));
}

function kindOf(value: unknown): string {
  if (value === null) return "null";
  return Array.isArray(value) ? "list" : typeof value;
}

/** The value as a text: empty when it is a record or a list. */
export function plainText(value: unknown): string {
  return typeof value === "object" ? "" : String(value ?? "");
}

/** The value as a number within its bounds; the fallback when it is none. */
export function clampedNumber(value: unknown, fallback = 0, min = 0, max = Number.MAX_SAFE_INTEGER): number {
  const number = typeof value === "object" && value !== null ? Number.NaN : Number(value);
  return Number.isFinite(number) ? Math.min(max, Math.max(min, number)) : fallback;
}

/** The same without its fraction. */
export function clampedWhole(value: unknown, fallback = 0, min = 0, max = Number.MAX_SAFE_INTEGER): number {
  return Math.floor(clampedNumber(value, fallback, min, max));
}
