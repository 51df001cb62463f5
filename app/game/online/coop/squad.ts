/** The squad: the pilots of the room, and whose sky and carrier count for all of them. */
import { clock } from "../../core/loop/clock";
import { define, ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { fliesWithSquad, inRoom, type RoomPilot, roomToKeep } from "../rooms/online-client";
import type { SquadMode } from "./modes.data";

/** A pilot of the room, as the service tells of them. */
export interface SquadPilot extends RoomPilot {
  role?: string;
  connected?: boolean;
  /** Their page makes the meteors and keeps the carrier's account. */
  authority?: boolean;
  isLeader?: boolean;
  lobbyReady?: boolean;
  /** In a run that is not the squad's. */
  alone?: boolean;
  downed?: boolean;
  runEnded?: boolean;
  kills?: number;
  /** Hull in percent. */
  health?: number;
  yaw?: number;
  roll?: number;
  /** Milliseconds. */
  ping?: number;
  /** When the ship last told of itself, on the service's clock. */
  heardAt?: number;
}

export interface RoomState {
  players?: SquadPilot[];
  mode?: string;
  countdownAt?: number;
  raceEndsAt?: number;
  awaitsShip?: boolean;
  serverTime?: number;
}

/** The service's clock is ahead by this, in ms. */
let clockGap = 0;

export const squad = {
  /** All in the room whose line stands, the pilot too. */
  players: [] as SquadPilot[],
  /** The others. */
  mates: [] as SquadPilot[],
  me: undefined as SquadPilot | undefined,
  mode: "coop" as SquadMode,
  /** On the service's clock; 0 without one. */
  countdownAt: 0,
  raceEndsAt: 0,
  /** A mate is up, but out of touch: one of the lines has just broken. */
  awaitsShip: false,
  /** Milliseconds to the service and back; 0 before it is known. */
  ping: 0,
};

export const serviceNow = () => Date.now() + clockGap;

export function setServiceTime(serverTime: number): void {
  clockGap = serverTime - Date.now();
}

export const myId = () => services.virizaOnlineCoopV48?.getPlayerId() ?? "";

/** The last time that each pilot was said to have the sky. */
const heldSkyAt = new Map<string, number>();
/** What was on its way when the sky changed hands still counts, for so many ms. */
const LATE_MS = 2000;

/** Mates who were up when this page's line broke, and until when they are awaited: after a restart each takes off by itself. */
const missed = new Map<string, number>();
const RETURN_MS = 30_000;

export function takeRoomState(state: RoomState): void {
  const { players, mode, countdownAt, raceEndsAt, awaitsShip = false, serverTime } = state;
  squad.players = Array.isArray(players) ? players.filter(({ connected }) => connected) : [];
  squad.me = squad.players.find(({ id }) => id === myId());
  squad.mates = squad.players.filter((player) => player !== squad.me);
  squad.mode = (mode || "coop") as SquadMode;
  squad.countdownAt = countdownAt || 0;
  squad.raceEndsAt = raceEndsAt || 0;
  for (const { id, ready, runEnded } of squad.players) if (ready || runEnded) missed.delete(id);
  squad.awaitsShip = awaitsShip || [...missed.values()].some((until) => clock.now() < until);
  if (serverTime) setServiceTime(serverTime);
  for (const { id, authority } of squad.players) if (authority) heldSkyAt.set(id, clock.now());
}

/** The pilot has left the room, or this page's line has broken: then the mates fly on unseen. */
export function forgetSquad(): void {
  if (roomToKeep() === "") missed.clear();
  else for (const { id } of squad.mates.filter(isUp)) missed.set(id, clock.now() + RETURN_MS);
  takeRoomState({});
  heldSkyAt.clear();
}

const isMarked = () => squad.players.some(({ authority }) => authority);

/** Whether a pilot's word on meteors and the carrier counts. Without a mark anybody's does. */
export function maySpeakOfSky(id: string): boolean {
  if (!isMarked()) return true;
  const isHolder = squad.players.some((player) => player.id === id && player.authority);
  return isHolder || clock.now() - (heldSkyAt.get(id) ?? Number.NEGATIVE_INFINITY) < LATE_MS;
}

/** Whether a mate is in the fight and can help. */
export const isUp = ({ ready, downed, runEnded }: SquadPilot) => Boolean(ready && !downed && !runEnded);

declare module "../../core/operations" {
  interface Operations {
    /** Whether others fly over the same deck: one sky and one carrier are everybody's. */
    isInCompany(): boolean;
    /** Whether those are decided on another pilot's page, not here. */
    isSquadClient(): boolean;
  }
}

define("isInCompany", () => squad.mates.length > 0 && inRoom() && fliesWithSquad());
define("isSquadClient", () => ops.isInCompany() && !squad.me?.authority && isMarked());

/** The training comes with the first flight alone. */
wrap("needsTraining", "coop", (next) => () => next() && !(inRoom() && squad.mates.length > 0));
