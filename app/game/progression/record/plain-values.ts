/** Safe conversions of untrusted values: from localStorage, the service or an older version. */

export type PlainRecord = Record<string, unknown>;

/** Whether the value is an object, but not an array. */
export function isPlainRecord(value: unknown): value is PlainRecord {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** Whether the record has all fields of the model, with the same types. */
export function hasSameFields(record: PlainRecord, model: object): boolean {
  return Object.entries(model).every(([key, value]) => kindOf(record[key]) === kindOf(value));
}

function kindOf(value: unknown): string {
  if (value === null) return "null";
  return Array.isArray(value) ? "list" : typeof value;
}

/** The value as a string; empty for objects and arrays. */
export function plainText(value: unknown): string {
  return typeof value === "object" ? "" : String(value ?? "");
}

/** The value as a number between `min` and `max`, or the fallback if it isn't a number. */
export function clampedNumber(value: unknown, fallback = 0, min = 0, max = Number.MAX_SAFE_INTEGER): number {
  const number = typeof value === "object" && value !== null ? Number.NaN : Number(value);
  return Number.isFinite(number) ? Math.min(max, Math.max(min, number)) : fallback;
}

/** The same, rounded down to a whole number. */
export function clampedInt(value: unknown, fallback = 0, min = 0, max = Number.MAX_SAFE_INTEGER): number {
  return Math.floor(clampedNumber(value, fallback, min, max));
}
