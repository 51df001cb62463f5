/*
 * Pins the exact wording and order of the figures that builderStats derives from a stored loadout.
 */
import { expect, test } from "vitest";
import { builderStats } from "./builder-stats";

test.each([
  ["the plain parts", null, "Armor -5% | Fire rate +2%"],
  [
    "a carrier's body",
    '{"body":"carrier","wings":"wide","engine":"void"}',
    "Armor +10% | Carrier repair +8% | Evasion +3% | Pierce +1",
  ],
  ["a loadout that is switched off", '{"enabled":false}', "No change"],
])("%s: what acts is told", (_, loadout, text) => {
  // A null loadout doesn't trigger the parameter's default, so storage is not read.
  expect(builderStats(loadout)).toBe(text);
});
