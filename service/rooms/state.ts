/** What all pages in a room are told of it, again and again. */
import { isFlying, isPresent, type Room, waveOf } from "./room.ts";
import { bossState } from "./weekly.ts";

/**
 * Builds the snapshot of a room that its pages receive: the pilots who are present, the room's
 * timers and the state of the expedition. It only reads the room. Numbers are shortened to two
 * decimals, such as 1.236 to 1.24, to keep the message small.
 */
const rounded = (value: number) => Math.round(value * 100) / 100;

export function stateOf(room: Room, now: number): object {
  // The first one in this list is shown as leader, so the role passes on as soon as that pilot is
  // no longer present.
  const present = room.pilots.filter(isPresent);
  // Health is a percentage: 80 of 120 gives 67. Before any full health is known it is 100, which
  // also avoids a division by zero.
  return {
    type: "room-state",
    players: present.map((pilot, index) => ({
      id: pilot.id,
      name: pilot.name,
      hero: pilot.hero,
      role: pilot.role,
      connected: true,
      authority: pilot.id === room.authority,
      isLeader: index === 0,
      lobbyReady: pilot.lobbyReady,
      ready: pilot.flying,
      alone: pilot.alone,
      downed: pilot.downed,
      runEnded: pilot.runEnded,
      kills: room.tallies.find(({ id }) => id === pilot.id)?.kills ?? 0,
      position: { x: rounded(pilot.position.x), y: rounded(pilot.position.y), z: rounded(pilot.position.z) },
      yaw: rounded(pilot.yaw),
      roll: rounded(pilot.roll),
      wave: pilot.wave,
      health: pilot.fullHealth ? Math.round((pilot.health / pilot.fullHealth) * 100) : 100,
      ping: pilot.ping,
      heardAt: pilot.heardAt,
    })),
    mode: room.mode,
    countdownAt: room.countdownAt,
    raceEndsAt: room.raceEndsAt,
    // Who goes down need not give up: this ship may be back in a moment.
    awaitsShip: room.pilots.some((pilot) => pilot.flying && !pilot.downed && !isPresent(pilot)),
    serverTime: now,
    expedition: {
      difficulty: room.difficulty,
      route: room.route,
      event: room.event,
      wave: waveOf(room),
      phase: present.some(isFlying) ? "combat" : room.countdownAt ? "launch" : "briefing",
      operation: bossState(room, now),
    },
  };
}
