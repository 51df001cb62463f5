/** The rules of flying together: who holds the sky, what the others hear of it, and how a squad's run begins and ends. */
import type { Message } from "./messages.ts";
import { freeLostPlaces, isFlying, isPresent, noteResult, type Pilot, type Room, type Tally, tell } from "./room.ts";
import { prepareSiege } from "./weekly.ts";

/** Whoever holds the sky and keeps silent for so long gives it to another who flies. */
const SKY_SILENCE_MS = 2000;
/** The squad's report waits no longer for a ship that tells nothing. */
const REPORT_SILENCE_MS = 60_000;
const RACE_MS = 180_000;
const COUNTDOWN_MS = 3000;
/** In kills, for the squad's most valuable pilot. */
const REVIVE_WORTH = 5;
/** The authority clears its sky without a word; of what is left over, the oldest is forgotten. */
const MOST_METEORS = 300;

/** What the pilot has done in the squad's run, which the first ship in the air begins. */
export function tallyOf(room: Room, { id, name }: Pilot, now: number): Tally {
  const known = room.tallies.find((tally) => tally.id === id);
  if (known) return known;
  if (room.tallies.length === 0) {
    room.meteors.clear();
    room.raceEndsAt = room.mode === "race" ? now + RACE_MS : 0;
    prepareSiege(room, now);
  }
  const tally = { id, name, kills: 0, damage: 0, revives: 0, score: 0, sectors: 0, hits: 0 };
  room.tallies.push(tally);
  return tally;
}

/** The page flies, or does not. A page that flies already has begun anew, or is back after its line broke. */
export function setReady(room: Room, pilot: Pilot, now: number, { ready, alone }: Message<"ready">): void {
  room.changed = true; // the page waits for the answer
  pilot.alone = alone && !ready;
  if (alone) pilot.lobbyReady = false;
  const { missedEnd } = pilot;
  pilot.missedEnd = false;
  if (!ready) {
    if (pilot.flying) land(pilot);
    return;
  }
  if (missedEnd) {
    tell(room, [pilot], { type: "race-over" });
    return;
  }
  if (!pilot.flying) pilot.fullHealth = 0;
  Object.assign(pilot, { flying: true, downed: false, runEnded: false, lobbyReady: false, heardAt: now });
  tallyOf(room, pilot, now);
}

function land(pilot: Pilot): void {
  Object.assign(pilot, { flying: false, downed: false, runEnded: true });
}

export function endRun(room: Room, pilot: Pilot, now: number, { score }: Message<"run-end">): void {
  if (!pilot.flying) return;
  const tally = tallyOf(room, pilot, now);
  tally.score = Math.max(tally.score, score);
  land(pilot);
  room.changed = true;
}

export function takeInput(room: Room, pilot: Pilot, now: number, input: Message<"input">): void {
  if (!pilot.flying) return;
  pilot.position = input.position;
  pilot.yaw = input.yaw;
  pilot.roll = input.roll;
  pilot.wave = input.wave;
  pilot.health = input.health;
  pilot.fullHealth = Math.max(pilot.fullHealth, input.health);
  pilot.heardAt = now;
  const tally = tallyOf(room, pilot, now);
  tally.score = Math.max(tally.score, input.score);
}

/** Passes on what has happened in the shared sky. Meteors and the carrier are the authority's to tell of. */
export function shareWorld(room: Room, pilot: Pilot, now: number, { ev }: Message<"world">): void {
  if (!pilot.flying) return;
  const holdsSky = pilot.id === room.authority;
  const tally = tallyOf(room, pilot, now);
  const shared = ev.filter(([kind, id, value]) => {
    if (kind === "h") tally.damage += value as number;
    if (kind === "k" && room.meteors.delete(id)) tally.kills++; // of two who claim it, the first
    if (kind === "s" && holdsSky) {
      room.meteors.add(id);
      if (room.meteors.size > MOST_METEORS) room.meteors.delete(room.meteors.values().next().value as string);
    }
    if (kind === "g" && holdsSky) room.meteors.delete(id);
    return holdsSky || !"sgc".includes(kind);
  });
  if (shared.length === 0) return;
  const others = room.pilots.filter((other) => other !== pilot && other.flying);
  tell(room, others, { type: "world", ev: shared, from: pilot.id });
}

export function setDowned(room: Room, pilot: Pilot, _now: number, { down }: Message<"downed">): void {
  pilot.downed = down && pilot.flying;
  room.changed = true;
}

export function revive(room: Room, pilot: Pilot, now: number, { target }: Message<"revive">): void {
  const mate = room.pilots.find(({ id }) => id === target);
  if (!isFlying(pilot) || pilot.downed || mate === pilot || !mate?.downed) return;
  mate.downed = false;
  tallyOf(room, pilot, now).revives++;
  tell(room, [mate], { type: "revived", by: pilot.name });
  room.changed = true;
}

export function setLobbyReady(room: Room, pilot: Pilot, now: number, { ready }: Message<"lobby-ready">): void {
  pilot.lobbyReady = ready && !pilot.flying;
  room.changed = true;
  // Who is ready before the others have set out goes with them.
  if (pilot.lobbyReady && room.countdownAt > now) tellOfLaunch(room, [pilot], now);
}

function tellOfLaunch(room: Room, pilots: Pilot[], now: number): void {
  tell(room, pilots, { type: "start-countdown", at: room.countdownAt, serverTime: now });
}

/** Brings the room to where it should be at this moment. Call it after every change, and as time passes. */
export function settle(room: Room, now: number): void {
  freeLostPlaces(room, now);
  launch(room, now);
  if (room.raceEndsAt && now >= room.raceEndsAt) {
    tell(room, room.pilots.filter(isFlying), { type: "race-over" });
    for (const pilot of room.pilots) {
      if (!pilot.flying) continue;
      pilot.missedEnd = !isPresent(pilot);
      land(pilot);
    }
  }
  report(room, now);
  handOverSky(room, now);
}

/** Once all who do not fly are ready, they start together. */
function launch(room: Room, now: number): void {
  const lobby = room.pilots.filter((pilot) => isPresent(pilot) && !pilot.flying && !pilot.alone);
  const isCalledOff = lobby.length > 0 && !lobby.some(({ lobbyReady }) => lobbyReady);
  if (room.countdownAt && (isCalledOff || now >= room.countdownAt)) {
    room.countdownAt = 0;
    for (const pilot of lobby) pilot.lobbyReady = false;
    room.changed = true;
  } else if (!room.countdownAt && lobby.length > 0 && lobby.every(({ lobbyReady }) => lobbyReady)) {
    room.countdownAt = now + COUNTDOWN_MS;
    tellOfLaunch(room, lobby, now);
    room.changed = true;
  }
}

/** The squad's run ends with its last ship: those who have flown learn how it went. */
function report(room: Room, now: number): void {
  if (room.tallies.length === 0) return;
  const flying = room.pilots.filter((pilot) => pilot.flying);
  const landed = room.pilots.filter((pilot) => !pilot.flying && room.tallies.some(({ id }) => id === pilot.id));
  if (flying.some(({ heardAt }) => now - heardAt < REPORT_SILENCE_MS)) return;
  if (flying.length > 0 && !landed.some(isPresent)) return; // nobody waits for it

  const byKills = room.tallies.toSorted((a, b) => b.kills - a.kills || b.damage - a.damage);
  const helped = (tally: Tally) => tally.kills + REVIVE_WORTH * tally.revives;
  const byHelp = byKills.toSorted((a, b) => helped(b) - helped(a));
  tell(room, landed, {
    type: "run-summary",
    mode: room.mode,
    winner: room.mode === "race" ? byKills[0]?.id : undefined,
    mvp: byHelp[0]?.id,
    teamScore: room.tallies.reduce((sum, { score }) => sum + score, 0),
    players: byKills.map(({ id, name, kills, damage, revives }) => ({
      id,
      name,
      kills,
      damage: Math.round(damage),
      revives,
    })),
  });
  noteResult(room);
  room.tallies = [];
  room.raceEndsAt = 0;
  room.changed = true;
}

function handOverSky(room: Room, now: number): void {
  const flying = room.pilots.filter(isFlying);
  const heard = flying.filter(({ heardAt }) => now - heardAt < SKY_SILENCE_MS);
  const holder = flying.find(({ id }) => id === room.authority);
  if (holder && (heard.length === 0 || heard.includes(holder))) return;
  const next = (heard[0] ?? flying[0])?.id ?? "";
  if (next !== room.authority) room.changed = true;
  room.authority = next;
}
