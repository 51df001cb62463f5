/** The weekly operation: a boss with one hull that all pilots of a room shoot at. */
import type { WeeklyBossState } from "../../app/game/core/online-messages.ts";
import { BOSS_SECTOR_PROFILES } from "../../app/game/core/tables/bosses.data.ts";
import { pickHash, weekId } from "../../app/game/core/values/calendar.ts";
import { isFlying, type Pilot, type Room, recordResult } from "./room.ts";

/** In hits while the core is closed. A squad needs about ten minutes for it. */
const BOSS_HULL = 8000;
/** A pilot's faster hits don't count, so that all guns do the same damage to this boss. */
const HIT_INTERVAL_MS = 250;
const CORE_OPEN_MS = 10_000;
/** The room's state shows the destroyed boss for this long. After that, sectors have their usual bosses again. */
const SHOWN_DESTROYED_MS = 10_000;

/** How often the core opens, and how much a hit counts while it is open. */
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

/** The operation of the week that `now` is in. It is the same for everybody. */
export function weeklyOperation(now: number) {
  const week = weekId(now);
  const { objectiveLabel, modifier } = coreOf(week);
  const { name = "" } = BOSS_SECTOR_PROFILES[pickHash(`boss ${week}`) % BOSS_SECTOR_PROFILES.length] ?? {};
  return { weekId: week, boss: name, objectiveLabel, modifier, reward: { coins: 1200 }, seed: week };
}

/** The weekly boss of one room. */
export interface WeeklyBoss extends ReturnType<typeof weeklyOperation> {
  hull: number;
  maxHull: number;
  /** 0 until then. */
  destroyedAt: number;
}

/** Call it at the start of a run. A damaged boss stays damaged; a destroyed one or last week's is replaced. */
export function prepareWeeklyBoss(room: Room, now: number, maxHull = room.weeklyBoss?.maxHull ?? BOSS_HULL): void {
  if (room.difficulty !== "weekly") return;
  const operation = weeklyOperation(now);
  const isCurrent = room.weeklyBoss && room.weeklyBoss.hull > 0 && room.weeklyBoss.weekId === operation.weekId;
  if (!isCurrent) room.weeklyBoss = { ...operation, hull: maxHull, maxHull, destroyedAt: 0 };
}

function isCoreOpen({ weekId }: WeeklyBoss, now: number): boolean {
  return now % coreOf(weekId).everyMs < CORE_OPEN_MS;
}

export function hitWeeklyBoss(room: Room, pilot: Pilot, now: number): void {
  const { weeklyBoss } = room;
  const stats = room.stats.find(({ id }) => id === pilot.id);
  if (!weeklyBoss || !stats || !isFlying(pilot) || now - pilot.bossHitAt < HIT_INTERVAL_MS) return;
  pilot.bossHitAt = now;
  stats.bossHits++;
  damageWeeklyBoss(room, now, isCoreOpen(weeklyBoss, now) ? coreOf(weeklyBoss.weekId).factor : 1);
}

/** Artillery support takes 2 % of the hull at once. */
export function bombardWeeklyBoss(room: Room, now: number): void {
  damageWeeklyBoss(room, now, (room.weeklyBoss?.maxHull ?? 0) / 50);
}

function damageWeeklyBoss(room: Room, now: number, damage: number): void {
  const { weeklyBoss } = room;
  if (!weeklyBoss?.hull) return;
  weeklyBoss.hull = Math.max(0, weeklyBoss.hull - damage);
  if (weeklyBoss.hull > 0) return;
  weeklyBoss.destroyedAt = now;
  recordResult(room); // pays the reward now, not at the end of the run
}

/** The boss as the room's state shows it. */
export function weeklyBossState({ weeklyBoss }: Room, now: number): WeeklyBossState | undefined {
  if (!weeklyBoss) return undefined;
  const { boss, objectiveLabel, hull, maxHull, destroyedAt } = weeklyBoss;
  if (destroyedAt && now - destroyedAt > SHOWN_DESTROYED_MS) return undefined;
  return {
    boss,
    objectiveLabel,
    progress: 100 * (1 - hull / maxHull),
    weakpointOpen: isCoreOpen(weeklyBoss, now),
    bossHealth: hull,
    bossMaxHealth: maxHull,
  };
}
