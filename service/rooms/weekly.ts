/** The weekly operation: a boss whose hull the pilots of a room bring down together. */

import { BOSS_SECTOR_PROFILES } from "../../app/game/core/tables/bosses.data.ts";
import { pickHash, weekId } from "../../app/game/core/values/calendar.ts";
import { isFlying, noteResult, type Pilot, type Room } from "./room.ts";

/** Hits that the hull stands while the core is closed. A squad needs some ten minutes for it. */
const BOSS_HULL = 8000;
/** Hits that come faster count as one: all guns are equal here. */
const HIT_GAP_MS = 250;
const CORE_OPEN_MS = 10_000;
/** So long pages hear that the boss has fallen. The sectors that follow have bosses of their own. */
const FALL_MS = 10_000;

/** How often the core opens, and what a hit counts then. */
const CORES = [
  {
    everyMs: 30_000,
    factor: 2,
    objectiveLabel: "Break the core",
    modifier: "Its core opens for 10 of every 30 seconds, and hits count double then.",
  },
  {
    everyMs: 60_000,
    factor: 4,
    objectiveLabel: "Wait for the gap",
    modifier: "Its core opens for 10 seconds in a minute, and hits count fourfold then.",
  },
  {
    everyMs: 20_000,
    factor: 1.5,
    objectiveLabel: "Keep up the fire",
    modifier: "Its core is open half of the time, and hits count half as much again then.",
  },
] as const;

function coreOf(week: string) {
  return CORES[pickHash(week) % CORES.length] ?? CORES[0];
}

/** The operation of the week that a moment lies in, the same for everybody. */
export function weeklyOperation(now: number) {
  const week = weekId(now);
  const { objectiveLabel, modifier } = coreOf(week);
  const { name = "" } = BOSS_SECTOR_PROFILES[pickHash(`boss ${week}`) % BOSS_SECTOR_PROFILES.length] ?? {};
  return { weekId: week, boss: name, objectiveLabel, modifier, reward: { coins: 1200 }, seed: week };
}

/** The hull as the pilots of one room have left it. */
export interface Siege extends ReturnType<typeof weeklyOperation> {
  hull: number;
  fullHull: number;
  /** 0 while the boss stands. */
  fallenAt: number;
}

/** A run finds the boss as the last one left it; a beaten one, or last week's, is followed by a whole one. */
export function prepareSiege(room: Room, now: number, fullHull = room.siege?.fullHull ?? BOSS_HULL): void {
  if (room.difficulty !== "weekly") return;
  const operation = weeklyOperation(now);
  const isOn = room.siege && room.siege.hull > 0 && room.siege.weekId === operation.weekId;
  if (!isOn) room.siege = { ...operation, hull: fullHull, fullHull, fallenAt: 0 };
}

function isCoreOpen({ weekId }: Siege, now: number): boolean {
  return now % coreOf(weekId).everyMs < CORE_OPEN_MS;
}

export function hitBoss(room: Room, pilot: Pilot, now: number): void {
  const tally = room.tallies.find(({ id }) => id === pilot.id);
  if (!room.siege || !tally || !isFlying(pilot) || now - pilot.hitAt < HIT_GAP_MS) return;
  pilot.hitAt = now;
  tally.hits++;
  wearDown(room, now, isCoreOpen(room.siege, now) ? coreOf(room.siege.weekId).factor : 1);
}

/** Artillery support takes a share of the hull at once. */
export function bombardBoss(room: Room, now: number): void {
  wearDown(room, now, (room.siege?.fullHull ?? 0) / 50);
}

function wearDown(room: Room, now: number, points: number): void {
  const { siege } = room;
  if (!siege?.hull) return;
  siege.hull = Math.max(0, siege.hull - points);
  if (siege.hull > 0) return;
  siege.fallenAt = now;
  noteResult(room); // the reward does not wait for the run's end
}

/** What pages are told of the boss. */
export function bossState({ siege }: Room, now: number): object | undefined {
  if (!siege || (siege.fallenAt && now - siege.fallenAt > FALL_MS)) return undefined;
  return {
    boss: siege.boss,
    objectiveLabel: siege.objectiveLabel,
    progress: 100 * (1 - siege.hull / siege.fullHull),
    weakpointOpen: isCoreOpen(siege, now),
    bossHealth: siege.hull,
    bossMaxHealth: siege.fullHull,
  };
}
