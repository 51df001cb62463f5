/*
 * Pins the sector and rules picked for fixed dates, so that a change in how they are drawn can't
 * go unnoticed, and checks the countdown to the next challenge.
 */
import { expect, test } from "vitest";
import { challengeFor } from "./daily-challenge";
import { rulesFor } from "./endless-run";
import { timeToNextDay } from "./mode-cards";

test.each([
  ["2025-01-05", 6, "strange"],
  ["2026-02-28", 7, "storm"],
])("the challenge of %s is in sector %i with the rule %s", (id, sector, rule) => {
  expect(challengeFor(id)).toEqual({ id, sector, rule });
});

test.each([
  ["2024-12-30", ["heavy", "perks"]],
  ["2025-01-06", ["elite", "storm"]],
  ["2024-01-01", ["glass", "lean"]],
  // Both picks hit the same rule here, so the second one changes.
  ["2025-02-10", ["lean", "strange"]],
  ["2025-03-17", ["elite", "storm"]],
])("the week of %s has the rules %j", (week, rules) => {
  expect(rulesFor(week)).toEqual(rules);
});

// The time left is rounded to the nearest minute: 23:59:50 shows as 24 h 00 min, and 10 seconds as
// 0 h 00 min.
test.each([
  ["2025-01-05T18:53:00Z", "5 h 07 min"],
  ["2025-01-05T00:00:10Z", "24 h 00 min"],
  ["2025-01-05T23:59:50Z", "0 h 00 min"],
])("at %s the next challenge comes in %s", (moment, text) => {
  expect(timeToNextDay(Date.parse(moment))).toBe(text);
});
