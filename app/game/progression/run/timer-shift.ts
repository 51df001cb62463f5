/**
 * Moves the run's times forward after a pause, so that no timer fires early. A time is known by its name: it ends in
 * At or Until, in the run's own state also in Time or Since. 0 stays "never" and Infinity "until someone says so".
 */

import { exposeToConsole } from "../../core/console-names";
import { define, ops } from "../../core/operations";
import { services } from "../../core/services";
import { run } from "../../core/state/run";

declare module "../../core/operations" {
  interface Operations {
    /** Moves the times in a record, a list or a nest of them; `visited` keeps each record from moving twice. */
    shiftRuntimeTimestampFields<T>(holder: T, pauseDuration: number, visited?: Set<unknown>): T;
  }
}

const RECORD_TIME = /(At|Until)$/;
const STATE_TIME = /(Time|Since)$/;
/** Times of the calendar, not of the run. */
const CALENDAR = new Set(["createdAt", "installedAt", "updatedAt"]);

const isLength = (value: unknown): value is number => typeof value === "number" && value > 0 && Number.isFinite(value);

/** Scene objects, vectors and maps have times of their own. */
function isPlain(value: unknown): value is Record<string, unknown> {
  if (typeof value !== "object" || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

define("shiftRuntimeTimestampFields", (holder, pauseDuration, visited = new Set()) => {
  if (isLength(pauseDuration)) shift(holder, pauseDuration, visited);
  return holder;
});

function shift(holder: unknown, ms: number, visited: Set<unknown>): void {
  if (visited.has(holder)) return;
  if (Array.isArray(holder)) {
    visited.add(holder);
    for (const item of holder) shift(item, ms, visited);
  } else if (isPlain(holder)) {
    visited.add(holder);
    for (const [key, value] of Object.entries(holder)) {
      if (RECORD_TIME.test(key) && !CALENDAR.has(key) && isLength(value)) holder[key] = value + ms;
      else shift(value, ms, visited);
    }
  }
}

/** Moves every run time forward by so many ms. */
export function shiftRunTimersAfterPause(pauseDuration: number): void {
  if (!isLength(pauseDuration)) return;
  run.pausedMs += pauseDuration;
  const state = run as unknown as Record<string, unknown>;
  for (const [key, value] of Object.entries(state)) {
    if (STATE_TIME.test(key) && isLength(value)) state[key] = value + pauseDuration;
  }
  // Effects live by steps, not by the clock.
  const visited = new Set<unknown>([run.particles]);
  ops.shiftRuntimeTimestampFields(run, pauseDuration, visited);
  ops.shiftRuntimeTimestampFields(services.__virizaUniversalAbilityState, pauseDuration, visited);
  ops.shiftRuntimeTimestampFields(services.VirizaBossGateV38, pauseDuration, visited);
}

exposeToConsole({ shiftRunTimersAfterPause });
