/** All rooms of this process: who is where, and how what the rules say reaches the pages. */
import { randomInt } from "node:crypto";
import {
  endRun,
  revive,
  setDowned,
  setLobbyReady,
  setReady,
  settle,
  shareWorld,
  takeInput,
  tallyOf,
} from "./flight.ts";
import type { Message } from "./messages.ts";
import type { Results } from "./results.ts";
import {
  enter,
  isFlying,
  leave,
  lose,
  MOST_PILOTS,
  openRoom,
  type Pilot,
  type Result,
  type Room,
  tell,
  waveOf,
} from "./room.ts";
import { readSeat, type Seat, writeSeat } from "./seat.ts";
import { stateOf } from "./state.ts";
import { callSupport } from "./support.ts";
import { hitBoss, prepareSiege } from "./weekly.ts";

/** How often the rooms look at the clock, and how often a squad in flight is told of itself: ten times a second. */
const TICK_MS = 20;
const STATE_MS = 100 - TICK_MS / 2;
/** After a start, pilots of the time before find each other again, also those who had asked for just any squad. */
const GATHERING_MS = 60_000;
/** Rooms that a page lists. */
export const MOST_LISTED = 50;
/** Letters that nobody takes for another. */
const LETTERS = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";

/** A page of a signed-in pilot. */
export interface Line {
  pilot: { id: string; name: string };
  send(message: object): void;
}

interface Place {
  room: Room;
  pilot: Pilot;
  /** The page that speaks for the pilot. */
  line: Line;
}

type Rule<Type extends Message["type"]> = (room: Room, pilot: Pilot, now: number, message: Message<Type>) => void;

/** What a pilot may do in a room. */
const RULES: { [Type in Message["type"]]?: Rule<Type> } = {
  ready: setReady,
  input: takeInput,
  world: shareWorld,
  downed: setDowned,
  revive,
  "run-end": endRun,
  "lobby-ready": setLobbyReady,
  support: callSupport,
  "operation-hit": hitBoss,
  profile(room, pilot, _now, { role }) {
    pilot.role = role;
    room.changed = true;
  },
  ping(room, pilot, _now, { t, ms }) {
    pilot.ping = Math.round(ms);
    tell(room, [pilot], { type: "pong", t });
  },
  "expedition-choice"(room, pilot, _now, { route, event }) {
    if (!isFlying(pilot)) return;
    Object.assign(room, { route: route || room.route, event });
    room.changed = true;
  },
  "complete-wave"(room, pilot, now) {
    if (isFlying(pilot)) tallyOf(room, pilot, now).sectors++;
  },
};

export interface RoomEntry {
  code: string;
  /** What it flies, if anybody may come. */
  kind: string;
  players: number;
  /** As pages show it; false when they do not. */
  listed: object | false;
}

interface Refused {
  type: "error";
  code: string;
  message: string;
}

export class Rooms {
  readonly #rooms = new Map<string, Room>();
  /** By account. A pilot whose line broke is not here, only in the room. */
  readonly #places = new Map<string, Place>();
  readonly #startedAt = Date.now();
  readonly #clock = setInterval(() => this.#tick(Date.now()), TICK_MS);

  constructor(
    /** Signs the tickets back into a room. */
    readonly key: string,
    readonly results: Results,
    readonly bossHull?: number,
  ) {}

  join(line: Line, wish: Message<"join">, now: number): void {
    const { id } = line.pilot;
    const room = this.#find(id, wish, now);
    if ("type" in room) {
      line.send(room);
      return;
    }
    const other = this.#places.get(id)?.line;
    if (other && other !== line) {
      other.send({ type: "error", code: "joined-elsewhere", message: "You have joined a squad in another window." });
    }
    const left = this.#roomOf(id);
    if (left && left !== room) {
      leave(left, id);
      this.#settle(left, now);
    }
    const pilot = enter(room, line.pilot, wish);
    this.#places.set(id, { room, pilot, line });
    line.send({ type: "joined", room: room.code, id, reconnectToken: writeSeat(room, id, this.key, now) });
    this.#settle(room, now);
  }

  /** Takes what a page says to its room. */
  take(line: Line, message: Message, now: number): void {
    const place = this.#places.get(line.pilot.id);
    if (place?.line !== line) return;
    (RULES[message.type] as Rule<never> | undefined)?.(place.room, place.pilot, now, message as never);
    this.#settle(place.room, now);
  }

  /** The page is gone: on purpose, or because its line broke. */
  close(line: Line, onPurpose: boolean, now: number): void {
    const place = this.#places.get(line.pilot.id);
    if (place?.line !== line) return;
    this.#places.delete(line.pilot.id);
    if (onPurpose) leave(place.room, line.pilot.id);
    else lose(place.room, place.pilot, now);
    this.#settle(place.room, now);
  }

  /** Whether a wish to join surely leads to a room that is here, or to a new one. */
  has(id: string, wish: Message<"join">): boolean {
    if (wish.quick) return Boolean(this.#roomOf(id) ?? (!wish.reconnectToken && this.#match(wish)));
    return !wish.room || this.#rooms.has(wish.room);
  }

  /** All rooms, as a directory needs them. */
  entries(): RoomEntry[] {
    return [...this.#rooms.values()].map((room) => ({
      code: room.code,
      kind: isOpen(room) && !room.raceEndsAt ? kindOf(room) : "",
      players: room.pilots.length,
      listed: isOpen(room) && {
        code: room.code,
        players: room.pilots.length,
        maxPlayers: MOST_PILOTS,
        difficulty: room.difficulty,
        wave: waveOf(room),
        operation: room.siege && { boss: room.siege.boss },
      },
    }));
  }

  stop(): void {
    clearInterval(this.#clock);
  }

  #find(id: string, wish: Message<"join">, now: number): Room | Refused {
    const seat = readSeat(wish.reconnectToken, id, this.key, now);
    const room = wish.quick ? this.#findAny(id, wish, now, seat) : this.#findByCode(wish, seat);
    if (!room) {
      const message = `There is no room ${wish.room}. Its squad may have left.`;
      return { type: "error", code: "room-not-found", message };
    }
    if (room.pilots.length >= MOST_PILOTS && !hasPlace(room, id)) {
      return { type: "error", code: "room-full", message: `Room ${room.code} is full.` };
    }
    return room;
  }

  #findByCode(wish: Message<"join">, seat?: Seat): Room | undefined {
    if (!wish.room) return this.#open(newCode(), wish, wish.private);
    return this.#rooms.get(wish.room) ?? (seat?.code === wish.room ? this.#return(seat) : undefined);
  }

  /** Back to where the pilot was, if the line broke or the service was gone; else to the fullest squad. */
  #findAny(id: string, wish: Message<"join">, now: number, seat?: Seat): Room {
    const isBack = seat && seat.writtenAt < this.#startedAt && now - this.#startedAt < GATHERING_MS;
    return (
      this.#roomOf(id) ??
      (isBack ? this.#return(seat) : undefined) ??
      this.#match(wish) ??
      this.#open(newCode(), wish, false)
    );
  }

  #match(wish: Message<"join">): Room | undefined {
    return [...this.#rooms.values()]
      .filter((room) => isOpen(room) && !room.raceEndsAt && kindOf(room) === kindOf(wish))
      .sort((a, b) => b.pilots.length - a.pilots.length)[0];
  }

  /** The room that the ticket is for; opened again when it has gone with the service's last run. */
  #return(seat: Seat): Room {
    return this.#rooms.get(seat.code) ?? this.#open(seat.code, seat, seat.isPrivate);
  }

  #open(code: string, { mode, difficulty }: Pick<Room, "mode" | "difficulty">, isPrivate: boolean): Room {
    const room = openRoom(code, { mode, difficulty, isPrivate });
    prepareSiege(room, Date.now(), this.bossHull);
    this.#rooms.set(code, room);
    return room;
  }

  #roomOf(id: string): Room | undefined {
    return [...this.#rooms.values()].find((room) => hasPlace(room, id));
  }

  /** Brings a changed room in order, and carries its mail. */
  #settle(room: Room, now: number): void {
    if (room.changed) settle(room, now);
    for (const { to, message } of room.mail.splice(0)) this.#send(to, message);
    for (const result of room.results.splice(0)) this.#keep(result).catch(console.error);
  }

  async #keep(result: Result): Promise<void> {
    const message = { type: "weekly-reward", coins: result.operation?.reward.coins, medal: "Deep Orbit" };
    for (const id of await this.results.keep(result)) this.#places.get(id)?.line.send(message);
  }

  #send(to: Pilot[], message: object): void {
    const frame = Buffer.from(JSON.stringify(message));
    for (const { id } of to) this.#places.get(id)?.line.send(frame);
  }

  #tick(now: number): void {
    for (const room of this.#rooms.values()) {
      if (!room.changed && Math.abs(now - room.toldAt) < STATE_MS) continue; // the clock may have been set back
      settle(room, now);
      if (room.changed || room.pilots.some(isFlying)) this.#send(room.pilots, stateOf(room, now));
      this.#settle(room, now);
      room.changed = false;
      room.toldAt = now;
      if (room.pilots.length === 0) this.#rooms.delete(room.code);
    }
  }
}

function newCode(): string {
  return Array.from({ length: 6 }, () => LETTERS[randomInt(LETTERS.length)]).join("");
}

/** Squads of one kind can fly together. */
export function kindOf({ mode, difficulty }: Pick<Room, "mode" | "difficulty">): string {
  return difficulty === "weekly" ? `weekly ${mode}` : mode;
}

function isOpen(room: Room): boolean {
  return !room.isPrivate && room.pilots.length < MOST_PILOTS;
}

function hasPlace(room: Room, id: string): boolean {
  return room.pilots.some((pilot) => pilot.id === id);
}
