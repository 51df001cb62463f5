/*
 * Checks which sector unlocks are new to a pilot's record, and whether they are recent enough to
 * show.
 */
import { expect, test } from "vitest";
import { newUnlocksAt } from "./unlock-news";

test.each([
  [2, {}, [], false],
  [3, {}, ["checkpoint"], true],
  [3, { checkpoint: true }, [], false],
  [4, { checkpoint: true }, ["directives"], true],
  [5, {}, ["checkpoint", "directives", "routes"], true],
  [6, {}, ["checkpoint", "directives", "routes"], false],
])("at sector %i, with %j known, the new unlocks are %j; shown: %s", (sector, known, ids, isNews) => {
  // Comparing the rest as an object also fails if the result gains another field.
  const { rows, ...news } = newUnlocksAt(sector, known);
  expect([rows.map(({ id }) => id), news]).toEqual([ids, { isNews }]);
});
