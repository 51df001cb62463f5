/**
 * Checks for the fields of incoming messages. Each returns the value as the service uses it, or `undefined` if it is
 * invalid. Fields may be missing, because pages of an older release don't send the newest ones: they become 0, false,
 * empty or the first of the possible values.
 */
import type { Position, WorldEvent } from "../../app/game/core/online-messages.ts";
import { plainText } from "../../app/game/core/values/plain-text.ts";
import { MAX_POINTS } from "../ranking.ts";

export type Check<Value> = (value: unknown) => Value | undefined;
export type FieldChecks<Fields> = { [Name in keyof Fields]-?: Check<Fields[Name]> };

export const number =
  (min: number, max: number): Check<number> =>
  (value = 0) =>
    typeof value === "number" && value >= min && value <= max ? value : undefined;

export const flag: Check<boolean> = (value = false) => (typeof value === "boolean" ? value : undefined);

/** Text that a player has typed, or a secret. */
export const text =
  (maxLength: number): Check<string> =>
  (value = "") =>
    typeof value === "string" && value.length <= maxLength ? plainText(value) : undefined;

/** An id from the game's own tables, or of a meteor or pilot. */
export const id: Check<string> = (value = "") =>
  typeof value === "string" && /^[\w:.-]{0,40}$/.test(value) ? value : undefined;

/** One of these values. Any other becomes the first one: a newer version of the page may know more of them. */
export const oneOf =
  <Value extends string>(values: readonly Value[]): Check<Value> =>
  (value) =>
    values.find((known) => known === value) ?? values[0];

/** As typed by a player: case, spaces and dashes don't matter. */
export const roomCode: Check<string> = (value) => {
  const letters = text(40)(value)?.toUpperCase();
  return letters?.replace(/[^A-Z0-9]/g, "").slice(0, 6);
};

const coordinate = number(-10_000, 10_000);
/** Angles, speeds and sizes. */
export const measure = number(-1e6, 1e6);
/** Health, damage and integrity. */
export const points = number(0, 1e12);

const wholeNumber =
  (max: number): Check<number> =>
  (value) => {
    const valid = number(0, max)(value);
    return valid && Math.floor(valid);
  };

/** A whole number, because the leaderboards store it as one. */
export const score = wholeNumber(MAX_POINTS);
/** Kills or revives. No run reaches more: that would be one per second for 27 hours. */
export const count = wholeNumber(100_000);

/** Reads an object whose fields are all valid. Any other fields are left out. */
export function readFields<Fields extends object>(checks: FieldChecks<Fields>, value: unknown): Fields | undefined {
  if (typeof value !== "object" || value === null) return undefined;
  const valid = {} as Fields;
  for (const name in checks) {
    const field = checks[name]((value as Fields)[name]);
    if (field === undefined) return undefined;
    valid[name] = field;
  }
  return valid;
}

const POSITION: FieldChecks<Position> = { x: coordinate, y: coordinate, z: coordinate };
export const position: Check<Position> = (value = {}) => readFields(POSITION, value);

type EventOf<Kind> = Extract<WorldEvent, readonly [Kind, ...unknown[]]>;
type AfterFirst<Event> = Event extends readonly [unknown, ...infer Rest] ? Rest : never;

const traits: Check<string | 0> = (value = 0) => (value === 0 ? value : id(value));

/** The elements of each kind of world event, without the letter that it starts with. */
const EVENT_CHECKS: { [Kind in WorldEvent[0]]: FieldChecks<AfterFirst<EventOf<Kind>>> } = {
  s: [id, coordinate, coordinate, coordinate, measure, points, measure, number(0, 1), measure, traits],
  h: [id, points],
  k: [id],
  g: [id],
  c: [points, points],
  f: [id, coordinate, coordinate, coordinate, id],
};

/** Reads an event like a message: missing elements get their default, and unknown ones are left out. */
function readWorldEvent(event: unknown): WorldEvent[] {
  if (!Array.isArray(event)) return [];
  const [kind, ...elements] = event;
  if (typeof kind !== "string" || !Object.hasOwn(EVENT_CHECKS, kind)) return [];
  const checks: readonly Check<unknown>[] = EVENT_CHECKS[kind as WorldEvent[0]];
  const valid = checks.map((check, index) => check(elements[index]));
  return valid.includes(undefined) ? [] : [[kind, ...valid] as unknown as WorldEvent];
}

const MAX_EVENTS = 40;

/** Invalid events are left out; a list that is too long is refused as a whole. */
export const worldEvents: Check<WorldEvent[]> = (value = []) =>
  Array.isArray(value) && value.length <= MAX_EVENTS ? value.flatMap(readWorldEvent) : undefined;
