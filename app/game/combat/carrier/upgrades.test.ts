/** Tests the levels and prices of carrier upgrades, and the drones that they provide. */
import { expect, test } from "vitest";
import { progress } from "../../core/state/progress";
import { fleetOf } from "./fleet";
import { getWarTotalLevel, getWarUpgradeCost, getWarUpgradeLevel } from "./upgrades";
import { WAR_CARRIER_UPGRADES } from "./upgrades.data";

test("invalid stored levels are clamped", () => {
  // Radar is cut to its maximum of 3; the negative, the word and null become 0, as do the ids left
  // out. No row has the id "cellar", so its 7 is missing from the total of 2 + 3.
  const stored: Record<string, unknown> = { hull: 2, radar: 9, drone: -1, repair: "two", salvage: null, cellar: 7 };
  progress.carrierBaseUpgrades = stored as Record<string, number>;
  const levels = WAR_CARRIER_UPGRADES.map(({ id }) => getWarUpgradeLevel(id));
  expect([levels, getWarTotalLevel()]).toEqual([[2, 0, 0, 0, 0, 0, 0, 3], 5]);
});

test.each([
  ["hull", [180, 303, 509, 854, 1434]],
  ["repair", [300, 504, 847, 1423]],
  ["drone", [420, 706, 1186, 1992, 3346]],
] as const)("the prices of %s are %j", (id, prices) => {
  const row = WAR_CARRIER_UPGRADES.find((upgrade) => upgrade.id === id) as (typeof WAR_CARRIER_UPGRADES)[number];
  // The index of a price serves as the level already owned, so the first price is that of level 1.
  // Each list is as long as the upgrade's max, which keeps these levels below the clamp.
  const asked = prices.map((_, level) => {
    progress.carrierBaseUpgrades = { [id]: level };
    return getWarUpgradeCost(row);
  });
  expect(asked).toEqual(prices);
});

const NONE = { drone: 0, turret: 0, missile: 0, repair: 0, shield: 0 };

// A fleet doesn't need a drone level: the third row has none and still gets seven.
test.each([
  [NONE, []],
  [{ ...NONE, drone: 1 }, ["laser"]],
  [
    { drone: 0, turret: 3, missile: 2, repair: 1, shield: 3 },
    ["repair", "missile", "shield", "laser", "repair", "missile", "shield"],
  ],
  [{ ...NONE, drone: 5, turret: 5 }, Array(8).fill("laser")],
])("levels %j provide the drones %j", (levels, fleet) => expect(fleetOf(levels)).toEqual(fleet));
