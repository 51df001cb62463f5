/** All rooms of this process: who is in which one, and how the messages of a room reach its pilots. */
import { randomInt } from "node:crypto";
import type { MessageOf, PageMessage, RoomMessage, ServiceMessage } from "../../app/game/core/online-messages.ts";
import { handleRoomMessage } from "./messages.ts";
import { type ReconnectToken, readReconnectToken, writeReconnectToken } from "./reconnect-token.ts";
import type { Results } from "./results.ts";
import {
  addPilot,
  createRoom,
  currentSector,
  disconnectPilot,
  isFlying,
  MAX_PILOTS,
  type Pilot,
  type Room,
  removePilot,
  type SquadResult,
} from "./room.ts";
import { roomState } from "./room-state.ts";
import { updateRoom } from "./squad-run.ts";
import { prepareWeeklyBoss } from "./weekly.ts";

const TICK_MS = 20;
/** While somebody flies, the room's state is sent ten times a second. */
const STATE_MS = 100;
/** For this long after a restart, quick play leads pilots back to the squad that they were in before it. */
const REUNITE_MS = 60_000;
/** Rooms in the page's list. */
export const MAX_LISTED = 50;
/** Without those that are easily mistaken for each other. */
const CODE_CHARACTERS = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";

type JoinRequest = MessageOf<PageMessage, "join">;

/** The connection to a signed-in pilot's page. */
export interface Connection {
  pilot: { id: string; name: string };
  /** Takes a message, or its JSON. */
  send(message: ServiceMessage | string): void;
}

interface Member {
  room: Room;
  pilot: Pilot;
  /** The page that joined last. Other pages of the same pilot have no say in the room. */
  connection: Connection;
}

/** A room as the other processes of the service know it. */
export interface RoomEntry {
  code: string;
  /** Quick play only joins squads of the same kind. Empty if nobody can join that way. */
  kind: string;
  players: number;
  /** As the page's list shows it; false if it isn't listed. */
  listed: object | false;
}

export class Rooms {
  readonly #rooms = new Map<string, Room>();
  /** Connected pilots by account id. The others are only in the room's own list. */
  readonly #members = new Map<string, Member>();
  readonly #startedAt = Date.now();
  readonly #timer = setInterval(() => this.#tick(Date.now()), TICK_MS);

  constructor(
    /** Signs the reconnect tokens. */
    readonly key: string,
    readonly results: Results,
    readonly bossHull?: number,
  ) {}

  /** Returns false if there is no such room. */
  join(connection: Connection, request: JoinRequest, now: number): boolean {
    const { id } = connection.pilot;
    const room = this.#findOrCreate(id, request, now);
    if (!room) {
      sendRoomNotFound(connection, request.room);
      return false;
    }
    if (room.pilots.length >= MAX_PILOTS && !hasPilot(room, id)) {
      connection.send({ type: "error", code: "room-full", message: `Room ${room.code} is full.` });
      return true;
    }
    const other = this.#members.get(id)?.connection;
    if (other && other !== connection) {
      other.send({ type: "error", code: "joined-elsewhere", message: "You have joined a squad in another window." });
    }
    const previous = this.#roomOf(id);
    if (previous && previous !== room) {
      removePilot(previous, id);
      this.#update(previous, now);
    }
    const pilot = addPilot(room, connection.pilot, request);
    this.#members.set(id, { room, pilot, connection });
    const reconnectToken = writeReconnectToken(room, id, this.key, now);
    connection.send({ type: "joined", room: room.code, id, reconnectToken });
    this.#update(room, now);
    return true;
  }

  receive(connection: Connection, message: RoomMessage, now: number): void {
    const member = this.#members.get(connection.pilot.id);
    if (member?.connection !== connection) return;
    handleRoomMessage(member.room, member.pilot, now, message);
    this.#update(member.room, now);
  }

  /** The page has left on purpose, or has lost the connection. */
  disconnect(connection: Connection, isOnPurpose: boolean, now: number): void {
    const { id } = connection.pilot;
    const member = this.#members.get(id);
    if (member?.connection !== connection) return;
    this.#members.delete(id);
    if (isOnPurpose) removePilot(member.room, id);
    else disconnectPilot(member.room, member.pilot, now);
    this.#update(member.room, now);
  }

  /** Whether a request to join can be answered here, without asking the other processes for the room. */
  canAnswer(id: string, request: JoinRequest): boolean {
    if (request.quick) return Boolean(this.#roomOf(id) ?? (!request.reconnectToken && this.#match(request)));
    return !request.room || this.#rooms.has(request.room);
  }

  entries(): RoomEntry[] {
    return [...this.#rooms.values()].map((room) => ({
      code: room.code,
      kind: isOpen(room) && !room.raceEndsAt ? kindOf(room) : "",
      players: room.pilots.length,
      listed: isOpen(room) && {
        code: room.code,
        players: room.pilots.length,
        maxPlayers: MAX_PILOTS,
        difficulty: room.difficulty,
        wave: currentSector(room),
        operation: room.weeklyBoss && { boss: room.weeklyBoss.boss },
      },
    }));
  }

  stop(): void {
    clearInterval(this.#timer);
  }

  /** Returns `undefined` if there is no room with the requested code. */
  #findOrCreate(id: string, request: JoinRequest, now: number): Room | undefined {
    const token = readReconnectToken(request.reconnectToken, id, this.key, now);
    if (request.quick) return this.#quickPlay(id, request, now, token);
    if (!request.room) return this.#create(newCode(), request, request.private);
    return this.#rooms.get(request.room) ?? (token?.code === request.room ? this.#reopen(token) : undefined);
  }

  /** The pilot's own room, the one from before a restart, the fullest open squad, or a new room. */
  #quickPlay(id: string, request: JoinRequest, now: number, token?: ReconnectToken): Room {
    const isFromBefore = token && token.writtenAt < this.#startedAt && now - this.#startedAt < REUNITE_MS;
    return (
      this.#roomOf(id) ??
      (isFromBefore ? this.#reopen(token) : undefined) ??
      this.#match(request) ??
      this.#create(newCode(), request, false)
    );
  }

  #match(request: JoinRequest): Room | undefined {
    return [...this.#rooms.values()]
      .filter((room) => isOpen(room) && !room.raceEndsAt && kindOf(room) === kindOf(request))
      .sort((a, b) => b.pilots.length - a.pilots.length)[0];
  }

  /** The room that a token is for. If it was lost in a restart, it is created again. */
  #reopen(token: ReconnectToken): Room {
    return this.#rooms.get(token.code) ?? this.#create(token.code, token, token.isPrivate);
  }

  #create(code: string, { mode, difficulty }: Pick<Room, "mode" | "difficulty">, isPrivate: boolean): Room {
    const room = createRoom(code, { mode, difficulty, isPrivate });
    prepareWeeklyBoss(room, Date.now(), this.bossHull);
    this.#rooms.set(code, room);
    return room;
  }

  #roomOf(id: string): Room | undefined {
    return [...this.#rooms.values()].find((room) => hasPilot(room, id));
  }

  /** Applies the rules to a changed room, and sends and saves what has come of it. */
  #update(room: Room, now: number): void {
    if (room.hasChanged) updateRoom(room, now);
    for (const { to, message } of room.outbox.splice(0)) this.#send(to, message);
    for (const result of room.results.splice(0)) this.#save(result).catch(console.error);
  }

  async #save(result: SquadResult): Promise<void> {
    const rewarded = await this.results.save(result);
    const coins = result.weeklyBoss?.reward.coins ?? 0;
    for (const id of rewarded) {
      this.#members.get(id)?.connection.send({ type: "weekly-reward", coins, medal: "Deep Orbit" });
    }
  }

  #send(to: Pilot[], message: ServiceMessage): void {
    const text = JSON.stringify(message); // once for all of them
    for (const { id } of to) this.#members.get(id)?.connection.send(text);
  }

  #tick(now: number): void {
    for (const room of this.#rooms.values()) {
      if (!room.hasChanged && now - room.updatedAt < STATE_MS) continue;
      updateRoom(room, now);
      if (room.hasChanged || room.pilots.some(isFlying)) this.#send(room.pilots, roomState(room, now));
      this.#update(room, now);
      room.hasChanged = false;
      room.updatedAt = now;
      if (room.pilots.length === 0) this.#rooms.delete(room.code);
    }
  }
}

export function sendRoomNotFound(connection: Connection, code: string): void {
  const message = `There is no room ${code}. Its squad may have left.`;
  connection.send({ type: "error", code: "room-not-found", message });
}

function newCode(): string {
  return Array.from({ length: 6 }, () => CODE_CHARACTERS[randomInt(CODE_CHARACTERS.length)]).join("");
}

/** Quick play brings pilots of one kind together. */
export function kindOf({ mode, difficulty }: Pick<Room, "mode" | "difficulty">): string {
  return difficulty === "weekly" ? `weekly ${mode}` : mode;
}

function isOpen(room: Room): boolean {
  return !room.isPrivate && room.pilots.length < MAX_PILOTS;
}

function hasPilot(room: Room, id: string): boolean {
  return room.pilots.some((pilot) => pilot.id === id);
}
