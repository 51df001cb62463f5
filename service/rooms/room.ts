/**
 * A room: up to four pilots and what they share. It is a plain record that plain
 * functions change, with the clock handed in; what they have to say lies in its
 * mail until somebody carries it. All times are ms since the epoch.
 */
import type { Message, Mode, Role } from "./messages.ts";
import type { Siege } from "./weekly.ts";

export const MOST_PILOTS = 4;
/** How long the place of a pilot whose line broke is kept. */
const PLACE_MS = 30_000;

export interface Pilot {
  /** The account's id. */
  id: string;
  name: string;
  hero: string;
  role: Role;
  /** When the line broke; 0 while it stands. */
  lostAt: number;
  lobbyReady: boolean;
  flying: boolean;
  /** In a run that is not the squad's: nobody waits for this pilot. */
  alone: boolean;
  downed: boolean;
  /** The last run has ended, and no new one begun. */
  runEnded: boolean;
  /** The race ended while the line was broken: the page has yet to hear of it. */
  missedEnd: boolean;
  /** When the ship last told of itself. */
  heardAt: number;
  position: { x: number; y: number; z: number };
  yaw: number;
  roll: number;
  /** Counted within the sector. */
  wave: number;
  /** Hull points, and the most of them in this run. */
  health: number;
  fullHealth: number;
  ping: number;
  supportAt: number;
  /** The last hit on the weekly boss that counted. */
  hitAt: number;
}

/** What one pilot adds to the squad's run. It stays when the pilot leaves. */
export interface Tally {
  id: string;
  name: string;
  kills: number;
  damage: number;
  revives: number;
  score: number;
  /** Sectors behind the pilot. */
  sectors: number;
  /** Hits on the weekly boss. */
  hits: number;
}

/** How a squad has fared, for what outlasts the room. */
export interface Result {
  mode: Mode;
  /** The weekly operation, if it was one. */
  operation?: Siege;
  tallies: Tally[];
}

export interface Room {
  code: string;
  mode: Mode;
  difficulty: string;
  /** Only its code leads here. */
  isPrivate: boolean;
  /** In the order of coming; the first one leads. */
  pilots: Pilot[];
  /** Whose sky and carrier count: always somebody who flies, and nobody when no one does. */
  authority: string;
  /** 0 while none runs. */
  countdownAt: number;
  raceEndsAt: number;
  route: string;
  event: string;
  /** The squad's run; empty while there is none. */
  tallies: Tally[];
  /** Meteors in the shared sky. */
  meteors: Set<string>;
  /** In weekly rooms. */
  siege?: Siege;
  mail: { to: Pilot[]; message: object }[];
  /** Like the mail, these wait for whoever writes them down. */
  results: Result[];
  /** Pages have not been told yet. */
  changed: boolean;
  /** When they last were. */
  toldAt: number;
}

export const isPresent = (pilot: Pilot) => pilot.lostAt === 0;
export const isFlying = (pilot: Pilot) => pilot.flying && isPresent(pilot);

export function openRoom(code: string, kind: Pick<Room, "mode" | "difficulty" | "isPrivate">): Room {
  return {
    ...kind,
    code,
    pilots: [],
    authority: "",
    countdownAt: 0,
    raceEndsAt: 0,
    route: "safe",
    event: "",
    tallies: [],
    meteors: new Set(),
    mail: [],
    results: [],
    changed: true,
    toldAt: 0,
  };
}

/** Notes how the squad has fared up to this moment. */
export function noteResult({ mode, siege, tallies, results }: Room): void {
  results.push(structuredClone({ mode, operation: siege, tallies }));
}

export function tell(room: Room, to: Pilot[], message: { type: string; [field: string]: unknown }): void {
  room.mail.push({ to: to.filter(isPresent), message });
}

/** Gives the pilot a place, or the one that was kept. */
export function enter(room: Room, { id, name }: { id: string; name: string }, { hero, role }: Message<"join">): Pilot {
  room.changed = true;
  const known = room.pilots.find((pilot) => pilot.id === id);
  if (known) return Object.assign(known, { name, hero, role, lostAt: 0 });
  const pilot: Pilot = {
    id,
    name,
    hero,
    role,
    lostAt: 0,
    lobbyReady: false,
    flying: false,
    alone: false,
    downed: false,
    runEnded: false,
    missedEnd: false,
    heardAt: 0,
    position: { x: 0, y: 0, z: 0 },
    yaw: 0,
    roll: 0,
    wave: 1,
    health: 0,
    fullHealth: 0,
    ping: 0,
    supportAt: 0,
    hitAt: 0,
  };
  room.pilots.push(pilot);
  return pilot;
}

export function leave(room: Room, id: string): void {
  room.pilots = room.pilots.filter((pilot) => pilot.id !== id);
  room.changed = true;
}

/** The line broke: for a while the pilot may come back into the same place. */
export function lose(room: Room, pilot: Pilot, now: number): void {
  pilot.lostAt = now;
  room.changed = true;
}

export function freeLostPlaces(room: Room, now: number): void {
  for (const pilot of room.pilots) if (pilot.lostAt && now - pilot.lostAt >= PLACE_MS) leave(room, pilot.id);
}

/** How far the squad has come, counted in sectors from 1. */
export function waveOf(room: Room): number {
  return 1 + Math.max(0, ...room.tallies.map(({ sectors }) => sectors));
}
