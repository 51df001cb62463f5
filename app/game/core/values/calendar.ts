/** Days and weeks in UTC, and their challenges. */
import { type ChallengeRow, DAILY_CHALLENGES, WEEKLY_CHALLENGES } from "../tables/challenges.data.ts"; // with its extension, because the online service imports this file, too

const DAY_MS = 86_400_000;

/** The date, such as "2026-01-31". Results of the daily challenge are stored under it. */
export function dayId(time = Date.now()): string {
  return new Date(time).toISOString().slice(0, 10);
}

/** The year and its week, counted from 0, such as "2026-W4". */
export function getWeeklyChallengeKey(now = new Date()): string {
  const year = now.getUTCFullYear();
  const days = Math.floor((now.getTime() - Date.UTC(year, 0, 1)) / DAY_MS);
  return `${year}-W${Math.floor(days / 7)}`;
}

function challengeFor(rows: readonly ChallengeRow[], key: string): ChallengeRow {
  let sum = 0;
  for (let i = 0; i < key.length; i++) sum += key.charCodeAt(i);
  return rows[sum % rows.length] as ChallengeRow;
}

export function getDailyChallenge(now = new Date()): ChallengeRow {
  return challengeFor(DAILY_CHALLENGES, dayId(now.getTime()));
}

export function getWeeklyChallenge(now = new Date()): ChallengeRow {
  return challengeFor(WEEKLY_CHALLENGES, getWeeklyChallengeKey(now));
}

/** The date of the week's Monday. Weekly results are stored under it. */
export function weekId(time = Date.now()): string {
  const sinceMonday = (new Date(time).getUTCDay() + 6) % 7;
  return dayId(time - sinceMonday * DAY_MS);
}

/** Milliseconds until the next day. */
export function msLeftToday(time = Date.now()): number {
  return DAY_MS - (time % DAY_MS);
}

/** Days since 1970. */
export function dayNumber(time = Date.now()): number {
  return Math.floor(time / DAY_MS);
}

/** A hash (FNV-1a, 32 bits) that picks the same challenge on every device. */
export function pickHash(text: string): number {
  let hash = 2166136261;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 16777619);
  return hash >>> 0;
}
