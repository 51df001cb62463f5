/**
 * A room: up to four pilots and what they share. It is a plain record that is changed by plain functions, which are given
 * the time. Messages to the pilots wait in its outbox until `rooms.ts` sends them. All times are ms since the epoch.
 */
import type {
  Achievements,
  MessageOf,
  PageMessage,
  ServiceMessage,
  ShipState,
  SquadMode,
} from "../../app/game/core/online-messages.ts";
import type { FleetRoleId } from "../../app/game/core/tables/fleet-roles.data.ts";
import type { WeeklyBoss } from "./weekly.ts";

export const MAX_PILOTS = 4;
/** How long a disconnected pilot's place is reserved. */
const RECONNECT_MS = 30_000;

export interface Pilot {
  /** The account's id. */
  id: string;
  name: string;
  hero: string;
  role: FleetRoleId;
  /** 0 while the pilot is connected. */
  disconnectedAt: number;
  lobbyReady: boolean;
  /** When the pilot got ready. */
  lobbyReadyAt: number;
  /** In a run with the squad. */
  flying: boolean;
  /** In a run that isn't the squad's. The lobby only waits for this pilot if they are ready to leave it. */
  alone: boolean;
  paused: boolean;
  /** Between two waves. */
  resting: boolean;
  downed: boolean;
  /** The last run has ended, and no new one has started. */
  runEnded: boolean;
  /** The score race ended while the pilot was disconnected, so their page doesn't know yet. */
  missedRaceEnd: boolean;
  /** When the page last sent the state of the ship or the run. */
  heardAt: number;
  /** As the page last sent it. */
  ship: ShipState;
  /** The highest health in this run, in hull points. */
  maxHealth: number;
  ping: number;
  supportUsedAt: number;
  /** The last hit on the weekly boss that counted. */
  bossHitAt: number;
}

/** What one pilot has achieved in the squad's run. Kept when the pilot leaves. */
export interface PilotStats extends Achievements {
  id: string;
  name: string;
  score: number;
  sectorsCleared: number;
  bossHits: number;
}

/** The outcome of a squad's run, for the leaderboards and the weekly reward. */
export interface SquadResult {
  mode: SquadMode;
  /** Only for the weekly operation. */
  weeklyBoss?: WeeklyBoss;
  stats: PilotStats[];
}

export interface Room {
  code: string;
  mode: SquadMode;
  difficulty: string;
  /** Pilots can only join by the code. */
  isPrivate: boolean;
  /** In the order in which they joined; the first one is the leader. */
  pilots: Pilot[];
  /** The pilot whose page simulates the shared meteors and the carrier. Empty if nobody flies. */
  hostId: string;
  /** When the launch countdown ends; 0 if none is running. */
  countdownAt: number;
  raceEndsAt: number;
  route: string;
  event: string;
  /** Of the squad's run; empty if there is none. */
  stats: PilotStats[];
  /** Ids of the shared meteors. */
  meteors: Set<string>;
  /** Only in weekly rooms. */
  weeklyBoss?: WeeklyBoss;
  outbox: { to: Pilot[]; message: ServiceMessage }[];
  /** These wait here until `rooms.ts` saves them. */
  results: SquadResult[];
  /** The pilots haven't received the room's current state yet. */
  hasChanged: boolean;
  /** When the room was last updated only because time has passed. */
  updatedAt: number;
}

export const isConnected = (pilot: Pilot) => pilot.disconnectedAt === 0;
export const isFlying = (pilot: Pilot) => pilot.flying && isConnected(pilot);

export function createRoom(code: string, options: Pick<Room, "mode" | "difficulty" | "isPrivate">): Room {
  return {
    ...options,
    code,
    pilots: [],
    hostId: "",
    countdownAt: 0,
    raceEndsAt: 0,
    route: "safe",
    event: "",
    stats: [],
    meteors: new Set(),
    outbox: [],
    results: [],
    hasChanged: true,
    updatedAt: 0,
  };
}

/** Records the outcome of the squad's run so far. */
export function recordResult({ mode, weeklyBoss, stats, results }: Room): void {
  results.push(structuredClone({ mode, weeklyBoss, stats }));
}

/** Sends a message to those of the pilots who are connected. */
export function sendTo(room: Room, pilots: Pilot[], message: ServiceMessage): void {
  room.outbox.push({ to: pilots.filter(isConnected), message });
}

/** Adds a pilot to the room. One who was disconnected gets their place back. */
export function addPilot(
  room: Room,
  { id, name }: { id: string; name: string },
  { hero, role }: MessageOf<PageMessage, "join">,
): Pilot {
  room.hasChanged = true;
  const known = room.pilots.find((pilot) => pilot.id === id);
  if (known) return Object.assign(known, { name, hero, role, disconnectedAt: 0 });
  const pilot: Pilot = {
    id,
    name,
    hero,
    role,
    disconnectedAt: 0,
    lobbyReady: false,
    lobbyReadyAt: 0,
    flying: false,
    alone: false,
    paused: false,
    resting: false,
    downed: false,
    runEnded: false,
    missedRaceEnd: false,
    heardAt: 0,
    ship: { position: { x: 0, y: 0, z: 0 }, yaw: 0, roll: 0, health: 0, sector: 0, wave: 1 },
    maxHealth: 0,
    ping: 0,
    supportUsedAt: 0,
    bossHitAt: 0,
  };
  room.pilots.push(pilot);
  return pilot;
}

export function removePilot(room: Room, id: string): void {
  room.pilots = room.pilots.filter((pilot) => pilot.id !== id);
  room.hasChanged = true;
}

/** The pilot lost the connection. Their place is reserved for a while. */
export function disconnectPilot(room: Room, pilot: Pilot, now: number): void {
  pilot.disconnectedAt = now;
  room.hasChanged = true;
}

export function removeLostPilots(room: Room, now: number): void {
  for (const pilot of room.pilots) {
    if (pilot.disconnectedAt && now - pilot.disconnectedAt >= RECONNECT_MS) removePilot(room, pilot.id);
  }
}

/** The furthest sector that a pilot of the squad has reached, counted from 1. */
export function currentSector(room: Room): number {
  return 1 + Math.max(0, ...room.stats.map(({ sectorsCleared }) => sectorsCleared));
}
