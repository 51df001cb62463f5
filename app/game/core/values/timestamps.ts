/** Shifts the timestamps in a record after a pause. A field is a timestamp if its name ends in At or Until. */
import { exposeToConsole } from "../console-names";

const TIMESTAMP = /(At|Until)$/;
/** Dates, not times on the game's clock. */
const DATES = new Set(["createdAt", "installedAt", "updatedAt"]);

/**
 * A time or duration that can be added to. 0 means "never" and Infinity "until further notice": both stay as they are.
 */
export const isFinitePositive = (value: unknown): value is number =>
  typeof value === "number" && value > 0 && Number.isFinite(value);

/** False for scene objects, vectors and maps: they keep times of their own. */
function isPlainObject(value: unknown): value is Record<string, unknown> {
  if (typeof value !== "object" || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/** Adds the duration to all timestamps in a record or list, however deeply nested. Records in `visited` are skipped. */
export function shiftRuntimeTimestampFields<T>(holder: T, pauseDuration: number, visited = new Set<unknown>()): T {
  if (isFinitePositive(pauseDuration)) shift(holder, pauseDuration, visited);
  return holder;
}

function shift(holder: unknown, ms: number, visited: Set<unknown>): void {
  if (visited.has(holder)) return;
  if (Array.isArray(holder)) {
    visited.add(holder);
    for (const item of holder) shift(item, ms, visited);
  } else if (isPlainObject(holder)) {
    visited.add(holder);
    for (const [key, value] of Object.entries(holder)) {
      if (TIMESTAMP.test(key) && !DATES.has(key) && isFinitePositive(value)) holder[key] = value + ms;
      else shift(value, ms, visited);
    }
  }
}

exposeToConsole({ shiftRuntimeTimestampFields });
