/** Days and weeks of the game, in UTC, and the challenge that each of them brings. */
import { type ChallengeRow, DAILY_CHALLENGES, WEEKLY_CHALLENGES } from "../tables/challenges.data.ts"; // by its full name: the service reads this file as well

const DAY_MS = 86_400_000;

/** The UTC date of a moment, as in "2026-01-31". A day's challenge is ranked under it. */
export function dayId(time = Date.now()): string {
  return new Date(time).toISOString().slice(0, 10);
}

/** The UTC year and its week counted from 0, as in "2026-W4". */
export function getWeeklyChallengeKey(now = new Date()): string {
  const year = now.getUTCFullYear();
  const days = Math.floor((now.getTime() - Date.UTC(year, 0, 1)) / DAY_MS);
  return `${year}-W${Math.floor(days / 7)}`;
}

function rowOfKey(rows: readonly ChallengeRow[], key: string): ChallengeRow {
  let sum = 0;
  for (let i = 0; i < key.length; i++) sum += key.charCodeAt(i);
  return rows[sum % rows.length] as ChallengeRow;
}

export function getDailyChallenge(now = new Date()): ChallengeRow {
  return rowOfKey(DAILY_CHALLENGES, dayId(now.getTime()));
}

export function getWeeklyChallenge(now = new Date()): ChallengeRow {
  return rowOfKey(WEEKLY_CHALLENGES, getWeeklyChallengeKey(now));
}

/** The date of the Monday that began the UTC week of a moment. A week's results are ranked under it. */
export function weekId(time = Date.now()): string {
  const sinceMonday = (new Date(time).getUTCDay() + 6) % 7;
  return dayId(time - sinceMonday * DAY_MS);
}

/** Milliseconds that are left of a moment's UTC day. */
export function leftOfDay(time = Date.now()): number {
  return DAY_MS - (time % DAY_MS);
}

/** Days since 1970 in UTC. */
export function dayNumber(time = Date.now()): number {
  return Math.floor(time / DAY_MS);
}

/** Makes a number of a text, the same on every device (FNV-1a, 32 bits): what a day or a week brings is picked by it. */
export function pickHash(text: string): number {
  let hash = 2166136261;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 16777619);
  return hash >>> 0;
}
