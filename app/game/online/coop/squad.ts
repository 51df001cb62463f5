/** The squad: the pilots of the room, and which of their pages is the host. */
import { clock } from "../../core/loop/clock";
import type { RoomPilot, RoomState } from "../../core/online-messages";
import { define, ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { inRoom, isCampaignRun, roomToRejoin } from "../rooms/online-client";
import { NO_ROOM } from "../rooms/room-state";

/** How far the service's clock is ahead of this page's, in ms. */
let clockOffset = 0;

export const squad = {
  /** The connected pilots of the room, this one included. */
  players: NO_ROOM.players,
  /** The others. */
  mates: NO_ROOM.players,
  me: undefined as RoomPilot | undefined,
  mode: NO_ROOM.mode,
  /** When the launch countdown ends, on the service's clock; 0 if none is running. */
  countdownAt: 0,
  raceEndsAt: 0,
  /** Whether a teammate may be back in a moment, because their connection or this page's was lost during the run. */
  awaitsShip: false,
  /** The time that a message to the service and its answer take, in ms; 0 if not measured yet. */
  ping: 0,
};

export const serviceNow = () => Date.now() + clockOffset;

export function setServiceTime(serverTime: number): void {
  clockOffset = serverTime - Date.now();
}

export const myId = () => services.virizaOnlineCoopV48?.getPlayerId() ?? "";

/** When each pilot was last the host. */
const lastHostAt = new Map<string, number>();
/** After a change of host, messages that the last one has already sent are still accepted for this long. */
const HANDOVER_MS = 2000;

/** Teammates whose ships were up when this page lost the connection, and until when to wait for them. */
const awaited = new Map<string, number>();
const RETURN_MS = 30_000;

export function updateSquad(state: RoomState): void {
  const { players, mode, countdownAt, raceEndsAt, awaitsShip, serverTime } = state;
  squad.players = players.filter(({ connected }) => connected);
  squad.me = squad.players.find(({ id }) => id === myId());
  squad.mates = squad.players.filter((player) => player !== squad.me);
  Object.assign(squad, { mode, countdownAt, raceEndsAt });
  for (const { id, ready, alone, runEnded } of squad.players) if (ready || alone || runEnded) awaited.delete(id);
  squad.awaitsShip = awaitsShip || [...awaited.values()].some((until) => clock.now() < until);
  if (serverTime) setServiceTime(serverTime);
  for (const { id, authority } of squad.players) if (authority) lastHostAt.set(id, clock.now());
}

/** The pilot has left the room or lost the connection. In the second case the teammates are still flying. */
export function clearSquad(): void {
  if (roomToRejoin() === "") awaited.clear();
  else for (const { id } of squad.mates.filter(isUp)) awaited.set(id, clock.now() + RETURN_MS);
  updateSquad(NO_ROOM);
  lastHostAt.clear();
}

const hasHost = () => squad.players.some(({ authority }) => authority);

/** Whether this pilot's events about meteors and the carrier are accepted. Without a host, everybody's are. */
export function isTrustedAsHost(id: string): boolean {
  if (!hasHost()) return true;
  const isHost = squad.players.some((player) => player.id === id && player.authority);
  return isHost || clock.now() - (lastHostAt.get(id) ?? Number.NEGATIVE_INFINITY) < HANDOVER_MS;
}

/** Whether a teammate is flying and able to help. */
export const isUp = ({ ready, downed, runEnded }: RoomPilot) => ready && !downed && !runEnded;

/** Whether a pilot is in the middle of a wave, and so needs meteors. */
export const isFighting = ({ ready, paused, resting }: RoomPilot) => ready && !paused && !resting;

/** Why a teammate's ship is missing or doesn't move. Empty if it is flying or down. */
export function idleReason({ ready, alone, downed, paused, resting, silent }: RoomPilot): string {
  if (!ready) return alone ? "flying alone" : "in lobby";
  if (downed) return "";
  if (paused) return "paused";
  if (silent) return "no signal";
  return resting ? "next wave" : "";
}

declare module "../../core/operations" {
  interface Operations {
    /** Whether this run shares its meteors and its carrier with other pilots. */
    isFlyingWithSquad(): boolean;
    /** Whether another page is the squad's host, and simulates the shared meteors and the carrier. */
    isSquadClient(): boolean;
    /** Whether a teammate is in the middle of a wave. */
    hasFightingMate(): boolean;
  }
}

define("isFlyingWithSquad", () => squad.mates.length > 0 && inRoom() && isCampaignRun());
define("hasFightingMate", () => ops.isFlyingWithSquad() && squad.mates.some(isFighting));
// Until the room has confirmed this pilot's run, the host's meteors don't arrive here.
define("isSquadClient", () => ops.isFlyingWithSquad() && Boolean(squad.me?.ready) && !squad.me?.authority && hasHost());

// There is no training in a room, because friends can join the run at any time. Pilots who haven't cleared a sector there
// get it with their first run outside.
wrap("needsTraining", "coop", (next) => () => next() && !inRoom());
