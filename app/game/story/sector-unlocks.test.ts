/*
 * Checks which groups `newsAt` marks as known from now on, and when it has a text for them.
 */
import { expect, test } from "vitest";
import { newsAt } from "./sector-unlocks";

// At sector 6 the last opened group belongs to sector 5, so all three keys come back without a
// text.
test.each([
  [2, {}, [], ""],
  [3, {}, ["checkpoint"], "Unlocked: Shop, Repair and expedition events at checkpoints."],
  [3, { checkpoint: true }, [], ""],
  [4, { checkpoint: true }, ["directives"], "Unlocked: mission directives. Complete them for bonus coins."],
  [
    5,
    {},
    ["checkpoint", "directives", "routes"],
    "Unlocked: Shop, Repair and expedition events at checkpoints. " +
      "Unlocked: mission directives. Complete them for bonus coins. " +
      "Unlocked: sector routes, fleet roles and expedition modes.",
  ],
  [6, {}, ["checkpoint", "directives", "routes"], ""],
])("at sector %i, knowing %j", (sector, known, keys, text) => expect(newsAt(sector, known)).toEqual({ keys, text }));
