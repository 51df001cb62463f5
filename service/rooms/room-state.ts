/*
 * Builds the snapshot of a room that `rooms.ts` sends to its pilots, joining each pilot's own
 * record with their achievements in the squad's run. It changes nothing in the room itself, and
 * takes the time as an argument so that silence and `serverTime` agree.
 */
import type { RoomState } from "../../app/game/core/online-messages.ts";
import { currentSector, isConnected, isFlying, type Pilot, type Room } from "./room.ts";
import { weeklyBossState } from "./weekly.ts";

/** Longer than the usual gaps of a weak line. */
const SILENCE_MS = 3000;

/**
 * A pause is no silence, and exactly 3000 ms isn't either.
 */
function isSilent({ flying, paused, heardAt }: Pilot, now: number): boolean {
  return flying && !paused && now - heardAt > SILENCE_MS;
}

/** The message by which all pages in a room follow its state. */
export function roomState(room: Room, now: number): RoomState {
  // The order of joining is kept, so if the first pilot loses the connection, the next connected
  // one is shown as the leader.
  const connected = room.pilots.filter(isConnected);
  const statsOf = (pilot: Pilot) => room.stats.find(({ id }) => id === pilot.id);
  // Health goes out as a percentage: 45 of 60 hull points give 75, and 100 stands in while no
  // maximum is known. It must follow the spread of the ship, whose raw hull points would otherwise
  // replace it.
  return {
    type: "room-state",
    players: connected.map((pilot, index) => ({
      id: pilot.id,
      name: pilot.name,
      hero: pilot.hero,
      role: pilot.role,
      connected: true,
      authority: pilot.id === room.hostId,
      isLeader: index === 0,
      lobbyReady: pilot.lobbyReady,
      ready: pilot.flying,
      alone: pilot.alone,
      paused: pilot.paused,
      resting: pilot.resting,
      silent: isSilent(pilot, now),
      downed: pilot.downed,
      runEnded: pilot.runEnded,
      kills: statsOf(pilot)?.kills ?? 0,
      damage: Math.round(statsOf(pilot)?.damage ?? 0),
      revives: statsOf(pilot)?.revives ?? 0,
      ping: pilot.ping,
      heardAt: pilot.heardAt,
      ...pilot.ship, // Node is much slower if this is the first line
      health: pilot.maxHealth ? Math.round((pilot.ship.health / pilot.maxHealth) * 100) : 100,
    })),
    mode: room.mode,
    countdownAt: room.countdownAt,
    raceEndsAt: room.raceEndsAt,
    awaitsShip: room.pilots.some((pilot) => pilot.flying && !pilot.downed && !isConnected(pilot)),
    serverTime: now,
    expedition: {
      difficulty: room.difficulty,
      route: room.route,
      event: room.event,
      wave: currentSector(room),
      phase: connected.some(isFlying) ? "combat" : room.countdownAt ? "launch" : "briefing",
      operation: weeklyBossState(room, now),
    },
  };
}
