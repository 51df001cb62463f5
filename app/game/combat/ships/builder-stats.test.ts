/*
 * Checks the summed figures and the body label for an omitted loadout, one with all four parts,
 * and one whose ids match no part.
 */
import { expect, test } from "vitest";
import { getBuilderStats } from "./builder-stats";

test.each([
  ["the default loadout", undefined, [12, 0, 0, -2], "Sleek body: faster movement"],
  [
    "a heavy build",
    { body: "heavy", wings: "ring", engine: "ion", effect: "halo" },
    [-4, 36, 5, -10],
    "Heavy body: more armor and impact",
  ],
  ["unknown parts", { body: "toString", wings: "fang" }, [0, 0, 0, 0], "Standard body"],
])("%s", (_, loadout, figures, label) => {
  const { speed, armor, damage, heat, label: text } = getBuilderStats(loadout);
  // Rounding to whole numbers hides the floating-point error of adding fractions.
  expect([100 * speed, armor, 100 * damage, 100 * heat].map(Math.round)).toEqual(figures);
  expect(text).toBe(label);
});
