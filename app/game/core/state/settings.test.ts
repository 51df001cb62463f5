/*
 * Runs cleanGameplay on a table of stored records and compares each result with the defaults plus
 * the fields that should differ.
 */
import { expect, it } from "vitest";
import { cleanGameplay } from "./settings";

// A number that isn't finite becomes the row's minimum, as with NaN and 0.75 for `hudScale`, while
// a switch of the wrong type keeps its initial value.
it.each([
  ["nothing", {}, {}],
  ["one value", { screenShake: 0.3 }, { screenShake: 0.3 }],
  ["invalid numbers", { screenShake: "loud", hudScale: Number.NaN }, { screenShake: 0, hudScale: 0.75 }],
  ["numbers that are out of range", { particleScale: 9, hudScale: 1.31 }, { particleScale: 1.5, hudScale: 1.3 }],
  [
    "switches that aren't boolean",
    { damageNumbers: 0, bossTelegraphs: false, colorblindWarnings: 1 },
    { bossTelegraphs: false },
  ],
  ["unknown keys", { cheats: true }, {}],
])("a stored record with %s becomes valid settings", (_, stored, changed) => {
  expect(cleanGameplay(stored)).toEqual({ ...cleanGameplay({}), ...changed });
});
