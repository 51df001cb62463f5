/*
 * Runs the pure functions behind the saved difficulties and the checkpoint events on fixed inputs.
 * The day is passed in, so the results don't depend on the clock.
 */
import { expect, it } from "vitest";
import { eventFor } from "./expedition-events";
import { parseExpedition, withCampaignDone } from "./expedition-record";

const ALL = ["standard", "veteran", "nightmare", "daily"];
const stored = (difficulty: unknown, unlockedDifficulties?: unknown) =>
  JSON.stringify({ difficulty, unlockedDifficulties });

// A selected mode counts only if it is also unlocked, Standard is added to any list, and a value
// that is no array unlocks nothing more.
it.each([
  [null, "standard", ["standard"]],
  ["{broken", "standard", ["standard"]],
  ["null", "standard", ["standard"]],
  [stored("veteran", ["standard"]), "standard", ["standard"]],
  [stored("veteran", ["veteran"]), "veteran", ["standard", "veteran"]],
  [stored("veteran", "all"), "standard", ["standard"]],
])("the stored text %s selects the mode %s", (text, difficulty, unlockedDifficulties) => {
  expect(parseExpedition(text, "today")).toMatchObject({ difficulty, unlockedDifficulties, dailySeed: "today" });
});

it.each([
  ["standard", ["standard"], ALL],
  ["veteran", ["standard", "veteran"], ["standard", "veteran"]],
])("a campaign finished in %s", (difficulty, before, after) => {
  // Finishing twice must list the mode only once.
  const done = withCampaignDone(withCampaignDone(parseExpedition(stored(difficulty, before), "today")));
  expect([done.unlockedDifficulties, done.completedDifficulties]).toEqual([after, [difficulty]]);
});

// The seed's character codes add up to 494. With ":0:2:0" the sum is 814, and 814 % 4 = 2 picks
// the third event.
it.each([
  [0, 2, 0, "reroute"],
  [0, 3, 1, "repair"],
  [4, 3, 0, "sacrifice"],
])("at level %i, wave %i with %i modules the checkpoint asks for %s", (level, wave, modules, id) => {
  expect(eventFor("2026-12-25", level, wave, modules).id).toBe(id);
});
