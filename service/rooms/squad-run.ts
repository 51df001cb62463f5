/** The rules of flying together: who is the host, what the others receive, and how a squad's run starts and ends. */
import {
  type Achievements,
  HOST_EVENTS,
  LOBBY_WAIT_MS,
  type MessageOf,
  type RoomMessage,
  type WorldEvent,
} from "../../app/game/core/online-messages.ts";
import {
  isConnected,
  isFlying,
  type Pilot,
  type PilotStats,
  type Room,
  recordResult,
  removeLostPilots,
  sendTo,
} from "./room.ts";
import { prepareWeeklyBoss } from "./weekly.ts";

/** A host that sends nothing for this long is replaced by another pilot who flies. */
const HOST_TIMEOUT_MS = 2000;
/** The squad's report doesn't wait for a ship that has sent nothing for this long. */
const REPORT_TIMEOUT_MS = 60_000;
const RACE_MS = 180_000;
const COUNTDOWN_MS = 3000;
/** A revive counts as this many kills in the choice of the MVP. */
const REVIVE_WORTH = 5;
/** A host doesn't report the meteors that it clears between waves. Beyond this number the oldest are forgotten. */
const MAX_METEORS = 300;

const NO_ACHIEVEMENTS: Achievements = { kills: 0, damage: 0, revives: 0 };

/**
 * Returns the pilot's stats in the squad's run. A pilot who isn't in it yet joins it, and the first one starts it.
 * The last argument is what a pilot who joins has achieved so far: the run may have started before the service did.
 */
export function joinRun(
  room: Room,
  { id, name }: Pilot,
  now: number,
  { kills, damage, revives } = NO_ACHIEVEMENTS,
): PilotStats {
  const known = room.stats.find((stats) => stats.id === id);
  if (known) return known;
  if (room.stats.length === 0) {
    room.meteors.clear();
    room.raceEndsAt = room.mode === "race" ? now + RACE_MS : 0;
    prepareWeeklyBoss(room, now);
  }
  const stats = { id, name, kills, damage, revives, score: 0, sectorsCleared: 0, bossHits: 0 };
  room.stats.push(stats);
  return stats;
}

/** The page has started or ended a run. If it was flying already, it has restarted the run or was disconnected. */
export function setReady(
  room: Room,
  pilot: Pilot,
  now: number,
  { ready, alone, ...achieved }: Pick<MessageOf<RoomMessage, "ready">, "ready" | "alone" | keyof Achievements>,
): void {
  room.hasChanged = true; // the page waits for the room's state as an answer
  if (alone && !pilot.alone) pilot.lobbyReady = false; // a pilot who gets ready during such a run stays ready
  pilot.alone = alone && !ready;
  const { missedRaceEnd } = pilot;
  pilot.missedRaceEnd = false;
  if (!ready) {
    if (pilot.flying) stopFlying(pilot);
    if (alone) pilot.runEnded = false;
    return;
  }
  if (missedRaceEnd) {
    sendTo(room, [pilot], { type: "race-over" });
    return;
  }
  if (!pilot.flying) pilot.maxHealth = 0;
  pilot.paused = pilot.resting = false;
  Object.assign(pilot, { flying: true, downed: false, runEnded: false, lobbyReady: false, heardAt: now });
  joinRun(room, pilot, now, achieved);
}

function stopFlying(pilot: Pilot): void {
  Object.assign(pilot, { flying: false, downed: false, runEnded: true });
}

export function endRun(room: Room, pilot: Pilot, now: number, { score }: MessageOf<RoomMessage, "run-end">): void {
  if (!pilot.flying) return;
  const stats = joinRun(room, pilot, now);
  stats.score = Math.max(stats.score, score);
  stopFlying(pilot);
  room.hasChanged = true;
}

export function updateShip(
  room: Room,
  pilot: Pilot,
  now: number,
  { type: _type, score, ...ship }: MessageOf<RoomMessage, "input">,
): void {
  if (!pilot.flying) return;
  pilot.ship = ship;
  pilot.maxHealth = Math.max(pilot.maxHealth, ship.health);
  pilot.heardAt = now;
  pilot.resting = false;
  const stats = joinRun(room, pilot, now);
  stats.score = Math.max(stats.score, score);
}

/** Passes world events on to the others who fly. */
export function relayWorldEvents(room: Room, pilot: Pilot, now: number, { ev }: MessageOf<RoomMessage, "world">): void {
  if (!pilot.flying) return;
  const stats = joinRun(room, pilot, now);
  const isHost = pilot.id === room.hostId;
  const accepted = ev.filter(([kind]) => isHost || !HOST_EVENTS.includes(kind));
  if (accepted.length === 0) return;
  for (const event of accepted) countEvent(room, stats, event);
  const others = room.pilots.filter((other) => other !== pilot && other.flying);
  sendTo(room, others, { type: "world", ev: accepted, from: pilot.id });
}

function countEvent({ meteors }: Room, stats: PilotStats, event: WorldEvent): void {
  const [kind, id] = event;
  if (kind === "h") stats.damage += event[2];
  else if (kind === "k") {
    if (meteors.delete(id)) stats.kills++; // if two pilots report the same kill, only the first one counts
  } else if (kind === "g") meteors.delete(id);
  else if (kind === "s") {
    meteors.add(id);
    if (meteors.size > MAX_METEORS) meteors.delete(meteors.values().next().value as string);
  }
}

export function setDowned(room: Room, pilot: Pilot, _now: number, { down }: MessageOf<RoomMessage, "downed">): void {
  pilot.downed = down && pilot.flying;
  room.hasChanged = true;
}

export function revivePilot(room: Room, pilot: Pilot, now: number, { target }: MessageOf<RoomMessage, "revive">): void {
  const teammate = room.pilots.find(({ id }) => id === target);
  if (!isFlying(pilot) || pilot.downed || teammate === pilot || !teammate?.downed) return;
  teammate.downed = false;
  joinRun(room, pilot, now).revives++;
  sendTo(room, [teammate], { type: "revived", by: pilot.name });
  room.hasChanged = true;
}

export function setLobbyReady(
  room: Room,
  pilot: Pilot,
  now: number,
  { ready }: MessageOf<RoomMessage, "lobby-ready">,
): void {
  pilot.lobbyReady = ready && !pilot.flying;
  pilot.lobbyReadyAt = now;
  room.hasChanged = true;
  // A pilot who gets ready during the countdown still launches with the others.
  if (pilot.lobbyReady && room.countdownAt > now) sendCountdown(room, [pilot], now);
}

function sendCountdown(room: Room, pilots: Pilot[], now: number): void {
  sendTo(room, pilots, { type: "start-countdown", at: room.countdownAt, serverTime: now });
}

/** Applies the rules that depend on the room's state or on time. Call it after every change and at regular intervals. */
export function updateRoom(room: Room, now: number): void {
  removeLostPilots(room, now);
  updateCountdown(room, now);
  if (room.raceEndsAt && now >= room.raceEndsAt) endRace(room);
  endSquadRun(room, now);
  updateHost(room, now);
}

/**
 * The countdown starts once everybody in the lobby is ready. Those who aren't can join the run later, so the others
 * don't wait long for them, and a pilot whose squad is already flying doesn't wait at all. It is cancelled when nobody
 * is ready any more.
 */
function updateCountdown(room: Room, now: number): void {
  const lobby = room.pilots.filter(
    (pilot) => isConnected(pilot) && !pilot.flying && (!pilot.alone || pilot.lobbyReady),
  );
  const ready = lobby.filter(({ lobbyReady }) => lobbyReady);
  const isCancelled = lobby.length > 0 && ready.length === 0;
  if (room.countdownAt && (isCancelled || now >= room.countdownAt)) {
    // Who got ready a moment too late for this launch stays ready for the next one.
    for (const pilot of ready) pilot.lobbyReady = pilot.lobbyReadyAt >= room.countdownAt;
    room.countdownAt = 0;
    room.hasChanged = true;
  } else if (!room.countdownAt && ready.length > 0 && mayLaunch(room, lobby, ready, now)) {
    room.countdownAt = now + COUNTDOWN_MS;
    sendCountdown(room, ready, now);
    room.hasChanged = true;
  }
}

function mayLaunch(room: Room, lobby: Pilot[], ready: Pilot[], now: number): boolean {
  const lastReadyAt = Math.max(...ready.map(({ lobbyReadyAt }) => lobbyReadyAt));
  return ready.length === lobby.length || room.pilots.some(isFlying) || now - lastReadyAt >= LOBBY_WAIT_MS;
}

function endRace(room: Room): void {
  sendTo(room, room.pilots.filter(isFlying), { type: "race-over" });
  for (const pilot of room.pilots) {
    if (!pilot.flying) continue;
    pilot.missedRaceEnd = !isConnected(pilot);
    stopFlying(pilot);
  }
}

/** Ends the squad's run if nobody flies any more, and sends the report to those who have. */
function endSquadRun(room: Room, now: number): void {
  if (room.stats.length === 0) return;
  const flying = room.pilots.filter((pilot) => pilot.flying);
  const finished = room.pilots.filter((pilot) => !pilot.flying && room.stats.some(({ id }) => id === pilot.id));
  if (flying.some(({ heardAt }) => now - heardAt < REPORT_TIMEOUT_MS)) return;
  if (flying.length > 0 && !finished.some(isConnected)) return; // nobody is waiting for the report

  const byKills = room.stats.toSorted((a, b) => b.kills - a.kills || b.damage - a.damage);
  const mvpPoints = (stats: PilotStats) => stats.kills + REVIVE_WORTH * stats.revives;
  const byMvpPoints = byKills.toSorted((a, b) => mvpPoints(b) - mvpPoints(a));
  sendTo(room, finished, {
    type: "run-summary",
    mode: room.mode,
    winner: room.mode === "race" ? byKills[0]?.id : undefined,
    mvp: byMvpPoints[0]?.id,
    teamScore: room.stats.reduce((sum, { score }) => sum + score, 0),
    players: byKills.map(({ id, name, kills, damage, revives }) => ({
      id,
      name,
      kills,
      damage: Math.round(damage),
      revives,
    })),
  });
  recordResult(room);
  room.stats = [];
  room.raceEndsAt = 0;
  room.hasChanged = true;
}

/**
 * The host stays the same until it stops flying, pauses, ends its wave or falls silent, while another pilot flies on. The
 * most advanced pilot comes next: waves are longer in later sectors, so their next break is the furthest away.
 */
function updateHost(room: Room, now: number): void {
  const flying = room.pilots.filter(isFlying);
  const responsive = flying.filter((pilot) => {
    return !pilot.paused && !pilot.resting && now - pilot.heardAt < HOST_TIMEOUT_MS;
  });
  const host = flying.find(({ id }) => id === room.hostId);
  if (host && (responsive.length === 0 || responsive.includes(host))) return;
  const [next = flying[0]] = responsive.sort((a, b) => b.ship.sector - a.ship.sector);
  const nextId = next?.id ?? "";
  if (nextId !== room.hostId) room.hasChanged = true;
  room.hostId = nextId;
}
