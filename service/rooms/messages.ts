/** What pages may say over their socket: each kind with its fields, their ranges, and how often. The rest is dropped here. */
import { plainText } from "../../app/game/core/values/plain-text.ts";
import { MOST_POINTS } from "../standings.ts";

/** Gives the value as the service takes it, or `undefined` when it does not fit. */
type Reader<Value> = (value: unknown) => Value | undefined;

export const ROLES = ["vanguard", "guardian", "engineer", "artillery"] as const;
export type Role = (typeof ROLES)[number];
export const MODES = ["coop", "survival", "race"] as const;
export type Mode = (typeof MODES)[number];

const number =
  (least: number, most: number): Reader<number> =>
  (value) =>
    typeof value === "number" && value >= least && value <= most ? value : undefined;

const flag: Reader<boolean> = (value = false) => (typeof value === "boolean" ? value : undefined);

const text =
  (longest: number): Reader<string> =>
  (value = "") =>
    typeof value === "string" && value.length <= longest ? plainText(value) : undefined;

/** A name that the game itself gives: of a ship, a route, a meteor. */
const id: Reader<string> = (value = "") =>
  typeof value === "string" && /^[\w:.-]{0,40}$/.test(value) ? value : undefined;

/** One of the values; the first in place of one that only other versions of the game know. */
const oneOf =
  <Value extends string>(values: readonly [Value, ...Value[]]): Reader<Value> =>
  (value) =>
    values.find((known) => known === value) ?? values[0];

const roomCode: Reader<string> = (value) => {
  const letters = text(40)(value)?.toUpperCase();
  return letters?.replace(/[^A-Z0-9]/g, "").slice(0, 6);
};

const coordinate = number(-10_000, 10_000);
const rate = number(-1e6, 1e6);
const points = number(0, 1e12);
/** Whole, as the boards keep it. */
const score: Reader<number> = (value) => {
  const read = number(0, MOST_POINTS)(value);
  return read && Math.floor(read);
};
const place = fields({ x: coordinate, y: coordinate, z: coordinate });

/** What happens in the sky that a squad shares, by its first element. */
const EVENTS = new Map<unknown, Reader<unknown>[]>([
  // A meteor is there: its id, x, z, y, speed, health, size, whether it is a boss, drift, and its kind, if any.
  [
    "s",
    [id, coordinate, coordinate, coordinate, rate, points, rate, number(0, 1), rate, (kind) => kind === 0 || id(kind)],
  ],
  ["h", [id, points]], // it is hit
  ["k", [id]], // shot down
  ["g", [id]], // otherwise gone
  ["c", [points, points]], // the carrier's integrity, now and at most
  ["f", [id, coordinate, coordinate, coordinate, id]], // a shot, an ability, a dodge, or a repair for the carrier
]);
export type WorldEvent = [kind: string, id: string, ...values: unknown[]];
const MOST_EVENTS = 40;

const worldEvents: Reader<WorldEvent[]> = (value) =>
  Array.isArray(value) && value.length <= MOST_EVENTS
    ? value.filter((event) => {
        const readers = Array.isArray(event) && EVENTS.get(event[0]);
        return (
          readers && event.length === readers.length + 1 && readers.every((read, i) => read(event[i + 1]) !== undefined)
        );
      })
    : undefined;

/** Reads an object whose fields all fit; others that it may have are left out. */
function fields<Fields extends object>(readers: { [Name in keyof Fields]: Reader<Fields[Name]> }): Reader<Fields> {
  const names = Object.keys(readers) as (keyof Fields)[];
  return (value) => {
    if (typeof value !== "object" || value === null) return undefined;
    const read = {} as Fields;
    for (const name of names) {
      const field = readers[name]((value as Fields)[name]);
      if (field === undefined) return undefined;
      read[name] = field;
    }
    return read;
  };
}

/** A kind of message: how many of it a page may send in a minute, and its fields. */
const kind = <Fields extends object>(perMinute: number, readers: { [Name in keyof Fields]: Reader<Fields[Name]> }) => ({
  perMinute,
  read: fields(readers),
});

const KINDS = {
  "chat-connect": kind(5, { accountToken: text(100) }),
  join: kind(20, {
    room: roomCode,
    quick: flag,
    mode: oneOf(MODES),
    private: flag,
    hero: id,
    role: oneOf(ROLES),
    difficulty: (value) => id(value || "standard"),
    reconnectToken: text(400),
  }),
  keepalive: kind(20, {}),
  profile: kind(60, { role: oneOf(ROLES) }),
  input: kind(2000, { position: place, health: points, wave: number(0, 1000), score, yaw: rate, roll: rate }),
  ready: kind(60, { ready: flag, alone: flag, gameSessionId: text(64), gameSessionToken: text(100) }),
  chat: kind(30, { text: text(240) }),
  support: kind(60, {}),
  "expedition-choice": kind(60, { route: id, event: id }),
  "complete-wave": kind(20, {}),
  "operation-hit": kind(10_000, {}),
  world: kind(3000, { ev: worldEvents }),
  ping: kind(60, { t: number(0, 1e15), ms: number(0, 1e9) }),
  "lobby-ready": kind(60, { ready: flag }),
  downed: kind(60, { down: flag }),
  revive: kind(60, { target: id }),
  "run-end": kind(60, { score }),
};
type Type = keyof typeof KINDS;

/** A message that fits, by its type. */
export type Message<Wanted extends Type = Type> = {
  [T in Wanted]: { type: T } & NonNullable<ReturnType<(typeof KINDS)[T]["read"]>>;
}[Wanted];

/** Reads the frames of one page, and knows how often it has sent what. */
export class Reading {
  #minute = 0;
  #counts = new Map<Type, number>();

  /** `undefined` for what fits nothing, or comes too often. */
  read(frame: string, now: number): Message | undefined {
    let value: { type?: unknown } | null;
    try {
      value = JSON.parse(frame);
    } catch {
      return undefined;
    }
    const type = value?.type as Type;
    if (typeof type !== "string" || !Object.hasOwn(KINDS, type)) return undefined;
    const minute = Math.floor(now / 60_000);
    if (minute !== this.#minute) this.#counts.clear();
    this.#minute = minute;
    const count = (this.#counts.get(type) ?? 0) + 1;
    this.#counts.set(type, count);
    if (count > KINDS[type].perMinute) return undefined;
    const read = KINDS[type].read(value);
    return read && (Object.assign(read, { type }) as Message);
  }
}
