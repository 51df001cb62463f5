/**
 * Every message that a page may send: how often, which values its fields may have, and what it does in the pilot's room.
 * What doesn't fit is dropped here, so the handlers can rely on it.
 */
import {
  type MessageOf,
  type PageMessage,
  type RoomMessage,
  SQUAD_MODES,
} from "../../app/game/core/online-messages.ts";
import { type FleetRoleId, ROLE_STATS } from "../../app/game/core/tables/fleet-roles.data.ts";
import { CAMPAIGN_ROUTES } from "../../app/game/core/tables/routes.data.ts";
import { LEVELS } from "../../app/game/core/tables/sectors.data.ts";
import { HERO_IDS } from "../../app/game/core/tables/ships.data.ts";
import { DIFFICULTIES, EVENTS } from "../../app/game/progression/campaign/expedition.data.ts";
import {
  count,
  type FieldChecks,
  flag,
  id,
  measure,
  number,
  oneOf,
  points,
  position,
  readFields,
  roomCode,
  score,
  text,
  worldEvents,
} from "./field-checks.ts";
import { isFlying, type Pilot, type Room, sendTo } from "./room.ts";
import {
  endRun,
  joinRun,
  relayWorldEvents,
  revivePilot,
  setDowned,
  setLobbyReady,
  setReady,
  updateShip,
} from "./squad-run.ts";
import { callSupport } from "./support.ts";
import { hitWeeklyBoss } from "./weekly.ts";

interface Rule<Message> {
  /** A page's further messages of this type are dropped until the minute is over. */
  perMinute: number;
  /**
   * The type is left out because `MessageReader.read` checks it by itself and puts it back after
   * the fields have been read.
   */
  fields: FieldChecks<Omit<Message, "type">>;
}

interface RoomRule<Message> extends Rule<Message> {
  handle(room: Room, pilot: Pilot, now: number, message: Message): void;
}

type RoomType = RoomMessage["type"];
/** These are handled in `sockets.ts`. */
type SocketType = Exclude<PageMessage["type"], RoomType>;

const sectorOrWave = number(0, 1000);
const role = oneOf(Object.keys(ROLE_STATS) as FleetRoleId[]);
const idsOf = (rows: readonly { id: string }[]) => rows.map(({ id }) => id);

/**
 * Because of the mapped type, a message type that joins the union doesn't compile until it has a
 * rule here or in `ROOM_MESSAGES`.
 */
const SOCKET_MESSAGES: { [Type in SocketType]: Rule<MessageOf<PageMessage, Type>> } = {
  "chat-connect": { perMinute: 5, fields: { accountToken: text(100), gameSessionId: text(64) } },
  keepalive: { perMinute: 20, fields: {} },
  chat: { perMinute: 30, fields: { text: text(240) } },
  join: {
    perMinute: 20,
    fields: {
      room: roomCode,
      quick: flag,
      mode: oneOf(SQUAD_MODES),
      private: flag,
      hero: oneOf(HERO_IDS),
      role,
      difficulty: oneOf([...idsOf(DIFFICULTIES), "weekly"]),
      reconnectToken: text(400),
    },
  },
};

const ROOM_MESSAGES: { [Type in RoomType]: RoomRule<MessageOf<RoomMessage, Type>> } = {
  "lobby-ready": { perMinute: 60, fields: { ready: flag }, handle: setLobbyReady },
  ready: {
    perMinute: 60,
    fields: {
      ready: flag,
      alone: flag,
      gameSessionId: text(64),
      gameSessionToken: text(100),
      kills: count,
      damage: points,
      revives: count,
    },
    handle: setReady,
  },
  input: {
    perMinute: 2000,
    fields: { position, yaw: measure, roll: measure, health: points, sector: sectorOrWave, wave: sectorOrWave, score },
    handle: updateShip,
  },
  world: { perMinute: 3000, fields: { ev: worldEvents }, handle: relayWorldEvents },
  pause: {
    perMinute: 120,
    fields: { paused: flag },
    handle(room, pilot, now, { paused }) {
      // The time matters when a pause ends: `room-state.ts` measures silence from `heardAt` once
      // `paused` is false, so with the old time a pilot back from a long pause would count as
      // silent at once.
      Object.assign(pilot, { paused, heardAt: now });
      room.hasChanged = true;
    },
  },
  rest: {
    perMinute: 120,
    fields: {},
    handle(room, pilot, now) {
      Object.assign(pilot, { resting: true, heardAt: now });
      room.hasChanged = true;
    },
  },
  downed: { perMinute: 60, fields: { down: flag }, handle: setDowned },
  revive: { perMinute: 60, fields: { target: id }, handle: revivePilot },
  "run-end": { perMinute: 60, fields: { score }, handle: endRun },
  support: { perMinute: 60, fields: {}, handle: callSupport },
  "operation-hit": { perMinute: 10_000, fields: {}, handle: hitWeeklyBoss },
  profile: {
    perMinute: 60,
    fields: { role, hero: oneOf(["", ...HERO_IDS]) },
    handle(room, pilot, _now, { role, hero }) {
      // An empty hero keeps the present one, while the role is replaced each time.
      Object.assign(pilot, { role, hero: hero || pilot.hero });
      room.hasChanged = true;
    },
  },
  ping: {
    perMinute: 60,
    fields: { t: number(0, 1e15), ms: number(0, 1e9) },
    handle(room, pilot, _now, { t, ms }) {
      // The page reports the delay; here it is only rounded. `hasChanged` stays as it is, so a new
      // ping causes no room state of its own and goes out with the next one.
      pilot.ping = Math.round(ms);
      sendTo(room, [pilot], { type: "pong", t });
    },
  },
  "expedition-choice": {
    perMinute: 60,
    fields: { route: oneOf(["", ...idsOf(CAMPAIGN_ROUTES)]), event: oneOf(["", ...idsOf(EVENTS)]) },
    handle(room, pilot, _now, { route, event }) {
      if (!isFlying(pilot)) return;
      // An empty string means different things for the two fields: an empty route keeps the chosen
      // one, but an empty event clears it.
      Object.assign(room, { route: route || room.route, event });
      room.hasChanged = true;
    },
  },
  "complete-wave": {
    perMinute: 20,
    fields: {},
    handle(room, pilot, now) {
      if (!isFlying(pilot)) return;
      const stats = joinRun(room, pilot, now);
      // `currentSector` adds 1 to this number, so the cap keeps it within the table: with 10
      // levels, the count would stop at 9 and the room would show sector 10.
      stats.sectorsCleared = Math.min(LEVELS.length - 1, stats.sectorsCleared + 1);
    },
  },
};

const MESSAGES: Readonly<Record<string, Rule<PageMessage>>> = { ...SOCKET_MESSAGES, ...ROOM_MESSAGES };

export function handleRoomMessage(room: Room, pilot: Pilot, now: number, message: RoomMessage): void {
  // The cast is needed because TypeScript can't tie the looked-up handler to the type of this
  // message. The mapped type of `ROOM_MESSAGES` makes sure that they match.
  const { handle } = ROOM_MESSAGES[message.type] as RoomRule<RoomMessage>;
  handle(room, pilot, now, message);
}

/** Reads the frames of one page, and counts them for the limits. */
export class MessageReader {
  #minute = 0;
  #counts = new Map<string, number>();

  /** Returns `undefined` for an invalid message, or for one that is over its limit. */
  read(frame: string, now: number): PageMessage | undefined {
    let value: { type?: unknown } | null;
    try {
      value = JSON.parse(frame);
    } catch {
      return undefined;
    }
    const type = value?.type;
    // JSON such as `null` or `5` has no type and ends here too. `hasOwn` is needed because a plain
    // lookup would also find inherited names such as "constructor".
    if (typeof type !== "string" || !Object.hasOwn(MESSAGES, type)) return undefined;
    const { perMinute, fields } = MESSAGES[type] as Rule<PageMessage>;
    const minute = Math.floor(now / 60_000);
    // Minutes follow the clock, not the first message: 119,999 ms is still in minute 1, and at
    // 120,000 ms minute 2 begins with empty counts.
    if (minute !== this.#minute) this.#counts.clear();
    this.#minute = minute;
    const count = (this.#counts.get(type) ?? 0) + 1;
    // Counting comes before the fields are read, so invalid messages use up the limit as well.
    // Unknown types have been dropped by now, so the map can't outgrow the table of rules.
    this.#counts.set(type, count);
    // With a limit of 5, the fifth message of the minute still passes and the sixth is dropped.
    if (count > perMinute) return undefined;
    const valid = readFields(fields, value);
    return valid && (Object.assign(valid, { type }) as PageMessage);
  }
}
