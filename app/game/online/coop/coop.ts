/** The centre of the co-op code: passes the squad's messages to their handlers, and runs everything that a frame needs. */
import { CARRIER_LOST } from "../../combat/threats/carrier-damage";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import {
  HOST_EVENTS,
  type MessageOf,
  type RoomPilot,
  type ServiceMessage,
  type SquadMessage,
  type WorldEvent,
} from "../../core/online-messages";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { inRoom, roomToRejoin, send } from "../rooms/online-client";
import { handleJoinError, handleJoined, type JoinRequest, join, joinOptions, leave } from "./joining";
import { startCountdown } from "./launch-countdown";
import { receiveCarrier, receiveRepair, resetCarrier, syncCarrier } from "./shared-carrier";
import { receiveHit, receiveKill, receiveRemoval, receiveSpawn, sendWorldEvents } from "./shared-meteors";
import { endRace, endRun, reviveSelf, updateDowned } from "./ship-down";
import { clearSquad, isTrustedAsHost, myId, squad, updateSquad } from "./squad";
import { tellNews } from "./squad-news";
import { showSummary } from "./squad-report";
import { playTeamCombo, updateModes } from "./squad-rules";
import { moveTeammates, showAction, syncTeammates, teammateCount } from "./teammates";
import { readEvents } from "./world-events";

const PING_MS = 5000;

declare module "../../core/services" {
  interface Services {
    virizaCoopV2: {
      /** Receives every message of the online service first. Returns true if no other handler needs it. */
      onMessage(message: ServiceMessage): boolean;
      /** For the next room. */
      joinOptions(): typeof joinOptions;
      join(request?: JoinRequest): void;
      leave(): void;
      state(): {
        players: readonly RoomPilot[];
        mode: string;
        /** This page is the host of a squad in flight. */
        authority: boolean;
        /** In a run with others. */
        active: boolean;
        downed: boolean;
        /** The number of teammates whose ships are in the scene. */
        remotes: number;
        me: string;
      };
    };
  }
}

/**
 * Requires a handler for each type in the union, so a new message type without one doesn't
 * compile.
 */
type Handlers<Message extends { type: string }> = {
  readonly [Type in Message["type"]]: (message: MessageOf<Message, Type>) => void;
};

/**
 * A key in this table also means that the message ends here: `onMessage` returns true for it.
 */
const SQUAD_HANDLERS: Handlers<SquadMessage> = {
  world({ from, ev }) {
    for (const event of readEvents({ ev })) receiveEvent(from, event);
  },
  pong({ t }) {
    // `t` is this page's own time from `sendPing`, so the service's clock doesn't matter: sent at
    // 1000 and back at 1080 gives 80. The limit of 0 covers a system clock that was set back
    // meanwhile.
    squad.ping = Math.max(0, Date.now() - t);
  },
  revived: ({ by }) => reviveSelf(by),
  "team-combo": ({ names }) => playTeamCombo(names),
  "start-countdown": ({ at, serverTime }) => startCountdown(at, serverTime),
  "run-summary": showSummary,
  "race-over"() {
    if (run.gameRunning) endRace();
  },
};

/** After these handlers, other parts of the page receive the same messages. */
const SHARED_HANDLERS: Partial<Handlers<ServiceMessage>> = {
  "room-state"(state) {
    // The list of pilots has to be new before the ships are matched to it. `leaveRoom` keeps the
    // same order.
    updateSquad(state);
    syncTeammates();
  },
  joined: ({ room }) => handleJoined(room),
  error({ code, message }) {
    if (["room-not-found", "room-full", "joined-elsewhere"].includes(code)) handleJoinError(message);
  },
};

type EventHandlers = {
  readonly [Kind in WorldEvent[0]]: (event: Extract<WorldEvent, readonly [Kind, ...unknown[]]>, from: string) => void;
};

const EVENT_HANDLERS: EventHandlers = {
  s: receiveSpawn,
  h: receiveHit,
  k: receiveKill,
  g: receiveRemoval,
  c(event) {
    // `receiveCarrier` returns true when the carrier is lost, and the run ends right away, not in
    // the next frame.
    if (receiveCarrier(event)) endRun(CARRIER_LOST);
  },
  f(event, from) {
    // "rp" is a repair for the shared carrier. Other actions are only shown on the sender's ship.
    if (event[1] === "rp") receiveRepair(event);
    else showAction(from, event);
  },
};

function receiveEvent(from: string, event: WorldEvent): void {
  const [kind] = event;
  // Events that only a host may send are dropped if they come from somebody else, so two pages
  // can't both control the meteors and the carrier.
  if (HOST_EVENTS.includes(kind) && !isTrustedAsHost(from)) return;
  // The compiler can't see that `kind` and `event` belong together. The type of the table
  // guarantees it, so the cast is needed only for the call.
  EVENT_HANDLERS[kind](event as never, from);
}

let wasInRoom = false;
let pingedAt = 0;

on("frame", (now) => {
  if (inRoom()) sendPing(now);
  else if (wasInRoom) leaveRoom();
  // Set after the check above, so `leaveRoom` runs once, in the first frame after the room is
  // gone.
  wasInRoom = inRoom();
  tellNews(now);
  syncCarrier(now);
  sendWorldEvents(now);
  moveTeammates(now);
  updateDowned();
  updateModes();
});

function sendPing(now: number): void {
  if (now - pingedAt < PING_MS) return;
  pingedAt = now;
  send({ type: "ping", t: Date.now(), ms: squad.ping });
}

function leaveRoom(): void {
  // Shown only during a run and if there is a room to go back to, so not after the pilot has left
  // on purpose.
  if (isPlaying() && roomToRejoin()) ops.showMegaToast("Connection lost. Reconnecting...", "error");
  clearSquad();
  resetCarrier();
  syncTeammates();
}

/** Where each pilot of a room starts, in x and z. Far enough apart for the name tags to be readable. */
const START_POSITIONS = [
  [-4.2, 0],
  [4.2, 0],
  [0, -4],
  [0, 4],
] as const;

function moveToStart(): void {
  // Pilots take the positions in the order of the list: the second one starts at x 4.2, z 0. A
  // pilot who isn't in the list gets -1, so `start` is undefined and the ship stays where it is.
  const start = START_POSITIONS[squad.players.findIndex(({ id }) => id === myId())];
  if (start && ops.isFlyingWithSquad()) [stage.player.position.x, stage.player.position.z] = start;
}

// The carrier is reset before the run begins, so nothing of the last one is carried over. The ship
// is moved only after a successful start.
wrap("startGame", "coop", (next) => (request) => {
  resetCarrier();
  const started = next(request);
  if (started) moveToStart();
  return started;
});

publish("virizaCoopV2", {
  onMessage(message) {
    const { type } = message;
    // Shared handlers run first but don't settle the message: "room-state", "joined" and "error"
    // return false, so that other parts of the page get them too.
    (SHARED_HANDLERS as Handlers<{ type: string }>)[type]?.(message);
    const handle = (SQUAD_HANDLERS as Handlers<{ type: string }>)[type];
    handle?.(message);
    return handle !== undefined;
  },
  // A copy, so a caller can't change the options themselves.
  joinOptions: () => ({ ...joinOptions }),
  join,
  leave,
  state: () => ({
    players: squad.players,
    mode: squad.mode,
    authority: ops.isFlyingWithSquad() && !ops.isSquadClient(),
    active: ops.isFlyingWithSquad(),
    downed: run.isDown,
    remotes: teammateCount(),
    me: myId(),
  }),
});
