/*
 * Pins the calendar's keys and picks to fixed results, so that a change to the arithmetic or to
 * the order of the challenge tables shows up here.
 */
import { expect, test } from "vitest";
import { dayId, getDailyChallenge, getWeeklyChallenge, getWeeklyChallengeKey, pickHash, weekId } from "./calendar";

// The last second of a Sunday belongs to the Monday six days earlier, even across New Year.
test.each([
  ["2024-12-31T23:59:59Z", "2024-12-31", "2024-12-30"],
  ["2025-01-05T23:59:59Z", "2025-01-05", "2024-12-30"],
  ["2025-01-06T00:00:00Z", "2025-01-06", "2025-01-06"],
])("%s is on the day %s, in the week of %s", (moment, day, week) => {
  expect([dayId(Date.parse(moment)), weekId(Date.parse(moment))]).toEqual([day, week]);
});

test("the hash is FNV-1a", () => {
  expect([pickHash(""), pickHash("a"), pickHash("foobar")]).toEqual([0x811c9dc5, 0xe40c292c, 0xbf9cf968]);
});

// These weeks count from 1 January, not from a Monday: 6 January is day 5, so still W0, and 8
// January is day 7, so W1.
test.each([
  ["2025-01-05", "survivor_shift", "2025-W0", "weekly_carrier"],
  ["2025-01-06", "starter_heat", "2025-W0", "weekly_carrier"],
  ["2025-01-08", "salvage_day", "2025-W1", "weekly_combo"],
  ["2025-12-31", undefined, "2025-W52", "weekly_bossline"],
])("the challenges of %s", (date, daily, week, weekly) => {
  const now = new Date(date);
  // A row without a daily id checks the week only.
  if (daily) expect(getDailyChallenge(now).id).toBe(daily);
  expect([getWeeklyChallengeKey(now), getWeeklyChallenge(now).id]).toEqual([week, weekly]);
});
