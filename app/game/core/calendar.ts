/** Days and weeks of the game, in UTC, and the challenge that each of them brings. */
import { type ChallengeRow, DAILY_CHALLENGES, WEEKLY_CHALLENGES } from "./tables";

const DAY_MS = 86_400_000;

/** The UTC date, as in "2026-01-31". */
export function getDailyChallengeDateKey(now = new Date()): string {
  return now.toISOString().slice(0, 10);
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
  return rowOfKey(DAILY_CHALLENGES, getDailyChallengeDateKey(now));
}

export function getWeeklyChallenge(now = new Date()): ChallengeRow {
  return rowOfKey(WEEKLY_CHALLENGES, getWeeklyChallengeKey(now));
}
