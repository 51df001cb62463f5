/**
 * Every WebSocket message between the page and the online service, in both directions. Both sides are typed by this
 * file, so a wrong or missing field doesn't compile. Each message is one JSON object in a frame of its own.
 *
 * In a squad, the page that simulates the shared meteors and the carrier is the host. The others are clients.
 */
import type { FleetRoleId } from "./tables/fleet-roles.data";

/** Squad modes. The service takes the first one in place of a mode that it doesn't know. */
export const SQUAD_MODES = ["coop", "survival", "race"] as const;
export type SquadMode = (typeof SQUAD_MODES)[number];

/** In the lobby, those who are ready wait this long for the others. */
export const LOBBY_WAIT_MS = 15_000;

/**
 * The WebSocket close code of a page that no longer receives anything. It opens a new socket, so the pilot stays in the
 * room.
 */
export const LINE_LOST = 4000;

// ---- From the page to the service ------------------------------------------------------------------------------------

export type PageMessage =
  /** Signs the socket in. Nothing else is accepted before it. The session is the one that the page claims leases for. */
  | { type: "chat-connect"; accountToken: string; gameSessionId?: string }
  /** Does nothing in the service. Sending it lets an otherwise silent page notice that the connection is dead. */
  | { type: "keepalive" }
  | { type: "chat"; text: string }
  /** Joins a squad: any open one (`quick`), the one with this code, or a new one if `room` is empty. */
  | {
      type: "join";
      room: string;
      quick: boolean;
      mode: SquadMode;
      private: boolean;
      hero: string;
      role: FleetRoleId;
      /** An expedition's difficulty, or "weekly" for the weekly operation. */
      difficulty: string;
      /** From the last `joined` message. Gives the pilot the same place again. */
      reconnectToken: string;
    }
  | RoomMessage;

/** What a pilot sends to the room they are in. The service ignores these outside a room. */
export type RoomMessage =
  // The lobby
  /** The Ready button. The launch countdown starts once everybody in the lobby is ready. */
  | { type: "lobby-ready"; ready: boolean }
  /** The pilot has changed the role or the ship. */
  | { type: "profile"; role: FleetRoleId; hero: string }
  /** `ms` is the last measured ping, for the other pilots' lists. The service answers with `pong`. */
  | { type: "ping"; t: number; ms: number }

  // The run
  /**
   * A run has started or ended. `ready`: it is flown with the squad. `alone`: it is one that isn't shared, such as a
   * daily run. The session proves that this page holds the pilot's play lease. The service may have been restarted
   * during the run, so the message includes what it has counted for this pilot until now.
   */
  | ({ type: "ready"; ready: boolean; alone: boolean; gameSessionId: string; gameSessionToken: string } & Achievements)
  /** The ship's state, up to 15 times a second. `health` is in hull points. */
  | ({ type: "input"; score: number } & ShipState)
  /** What happened to the shared meteors and the carrier, and what this ship did. At most 40 events. */
  | { type: "world"; ev: WorldEvent[] }
  /** The pilot has paused the run, or goes on with it. */
  | { type: "pause"; paused: boolean }
  /**
   * The pilot is between two waves. Repeated every second. The page has no meteors until it sends `input` again, so it
   * can't be the host.
   */
  | { type: "rest" }
  | { type: "downed"; down: boolean }
  /** This pilot has stayed close to a downed teammate for long enough. */
  | { type: "revive"; target: string }
  | { type: "run-end"; score: number }
  /** Calls fleet support. Its effect depends on the pilot's role. */
  | { type: "support" }
  | { type: "expedition-choice"; route: string; event: string }
  /** The pilot has cleared a sector. */
  | { type: "complete-wave" }
  /** A hit on the weekly boss. All hits count the same, so there is no damage value. */
  | { type: "operation-hit" };

// ---- From the service to the page ------------------------------------------------------------------------------------

export type ServiceMessage =
  | { type: "chat-connected"; accountId: string; name: string }
  | { type: "global-chat-history"; messages: readonly ChatLine[] }
  | { type: "global-chat"; message: ChatLine }
  | { type: "joined"; room: string; id: string; reconnectToken: string }
  /** Sent on every change in the room, and ten times a second while somebody flies. */
  | RoomState
  | { type: "support-used"; playerName: string; effect: SupportEffect }
  | { type: "support-cooldown"; remainingMs: number }
  /** The service has already added the reward to the pilot's profile. */
  | { type: "weekly-reward"; coins: number; medal: string }
  /** `message` is a sentence for the player. */
  | { type: "error"; code: ErrorCode; message: string }
  | SquadMessage;

/** Messages about flying together. */
export type SquadMessage =
  /** Another pilot's `world` message. `from` is that pilot's id. */
  | { type: "world"; from: string; ev: WorldEvent[] }
  /** Everybody's run starts at this time of the service's clock. */
  | { type: "start-countdown"; at: number; serverTime: number }
  /** Two pilots called fleet support within seconds of each other. */
  | { type: "team-combo"; names: string[] }
  /** A teammate has revived this ship. `by` is their name. */
  | { type: "revived"; by: string }
  /** `t` is the one from the `ping` message. */
  | { type: "pong"; t: number }
  | { type: "race-over" }
  /** The squad's last run has ended. `winner` (races only) and `mvp` are pilot ids. */
  | {
      type: "run-summary";
      mode: SquadMode;
      winner?: string;
      mvp?: string;
      teamScore: number;
      players: PilotSummary[];
    };

export type ErrorCode =
  /** The sign-in or the play lease is no longer valid. */
  | "authentication-required"
  | "game-session-lost"
  | "account-already-playing"
  /** The room didn't let the pilot in. */
  | "room-not-found"
  | "room-full"
  /** The pilot has joined a squad from another page. */
  | "joined-elsewhere";

/** One message of a union by its type: `MessageOf<RoomMessage, "revive">`. */
export type MessageOf<Message extends { type: string }, Type extends Message["type"]> = Extract<
  Message,
  { type: Type }
>;

// ---- What the messages hold ------------------------------------------------------------------------------------------

/** Scene coordinates: y is up, the deck lies in the x-z plane. */
export interface Position {
  x: number;
  y: number;
  z: number;
}

/** What the others in the room receive of each ship. A new field only needs a check in `service/rooms/messages.ts`. */
export interface ShipState {
  position: Position;
  yaw: number;
  roll: number;
  health: number;
  /** Counted from 1. 0 if it isn't known: older pages don't send it. */
  sector: number;
  /** Counted within the sector. */
  wave: number;
}

export interface ChatLine {
  id: string;
  playerId: string;
  name: string;
  text: string;
  /** Milliseconds since the epoch. */
  sentAt: number;
}

export interface RoomState {
  type: "room-state";
  players: readonly RoomPilot[];
  mode: SquadMode;
  /** When the launch countdown ends, on the service's clock; 0 if none is running. */
  countdownAt: number;
  /** When the score race ends, on the service's clock; 0 if there is none. */
  raceEndsAt: number;
  /** A pilot whose ship is up has just lost the connection and may be back in a moment. */
  awaitsShip: boolean;
  serverTime: number;
  expedition: Expedition;
}

/** What a pilot has achieved in the squad's run. */
export interface Achievements {
  kills: number;
  damage: number;
  revives: number;
}

/** A pilot in the room whose connection is up. Here, `health` is the hull in percent. */
export interface RoomPilot extends ShipState, Achievements {
  id: string;
  name: string;
  hero: string;
  role: FleetRoleId;
  connected: boolean;
  /** This pilot's page is the squad's host. */
  authority: boolean;
  isLeader: boolean;
  lobbyReady: boolean;
  /** In a run with the squad. */
  ready: boolean;
  /** In a run that isn't shared with the squad. */
  alone: boolean;
  /** In a menu, at a checkpoint or in another tab, while the run waits. */
  paused: boolean;
  /** Between two waves. */
  resting: boolean;
  /** The run isn't paused, but the page has sent nothing for some seconds. The line may be broken. */
  silent: boolean;
  downed: boolean;
  runEnded: boolean;
  /** Milliseconds. */
  ping: number;
  /** When the service last received this ship's state, on its own clock. */
  heardAt: number;
}

export interface Expedition {
  difficulty: string;
  route: string;
  event: string;
  /** The furthest sector that a pilot of the squad has reached, counted from 1. */
  wave: number;
  phase: "briefing" | "launch" | "combat";
  /** Only in weekly rooms. Missing from ten seconds after the boss was destroyed until the next run. */
  operation?: WeeklyBossState;
}

/** The weekly boss. Its hull is shared by the pilots of the room. */
export interface WeeklyBossState {
  boss: string;
  objectiveLabel: string;
  /** Damage dealt, in percent. */
  progress: number;
  weakpointOpen: boolean;
  bossHealth: number;
  bossMaxHealth: number;
}

export interface SupportEffect {
  id: string;
  label: string;
  /** Factor on the weapons' damage. */
  damageMultiplier?: number;
  /** Any value between 0 and 1 gives the ship its shield. */
  damageReduction?: number;
  /** In points of integrity. */
  carrierRepair?: number;
  durationMs?: number;
}

export interface PilotSummary extends Achievements {
  id: string;
  name: string;
}

// ---- World events ----------------------------------------------------------------------------------------------------

/** World events are arrays that start with a letter, because they make up most of the traffic. */
export type WorldEvent = SpawnEvent | HitEvent | KillEvent | RemoveEvent | CarrierEvent | ActionEvent;

/** These only count when they come from the host. */
export const HOST_EVENTS: readonly WorldEvent[0][] = ["s", "g", "c"];

/** A new meteor. Mind the order x, z, y. `traits` are ids joined by "-", or 0 for an ordinary meteor. */
export type SpawnEvent = readonly [
  "s",
  id: string,
  x: number,
  z: number,
  y: number,
  speed: number,
  health: number,
  size: number,
  isBoss: number,
  drift: number,
  traits: string | 0,
];
export type HitEvent = readonly ["h", id: string, damage: number];
/** Shot down in the air. */
export type KillEvent = readonly ["k", id: string];
/** The meteor is gone without having been shot down in the air. */
export type RemoveEvent = readonly ["g", id: string];
/** The carrier's integrity. */
export type CarrierEvent = readonly ["c", integrity: number, maxIntegrity: number];
/**
 * What a ship does: "s" is a shot at a place, "a" an ability, "d" a dodge. "rp" asks the host to repair the carrier by
 * `x` points. `hero` is only set for abilities.
 */
export type ActionEvent = readonly ["f", action: string, x: number, y: number, z: number, hero: string];
