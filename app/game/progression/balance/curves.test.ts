import { describe, expect, it } from "vitest";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import * as curves from "./curves";
import { assertBalance } from "./self-check";
import { playerUpgradeCostFor } from "./ship-strength";

const { assistFor, virizaStatsFor, wavePlanFor } = curves;
const WAVES = [1, 2, 3];

describe("a sector's figures", () => {
  it.each([
    // sector, meteors, raiders and meteor health by wave, meteor speed, raider, boss, damage, special chance
    [1, [17, 19, 22], [1, 2, 2], [5, 6, 6], 0.026, 8, 110, 0.6, 0],
    [2, [23, 27, 32], [1, 2, 2], [6, 7, 8], 0.0273, 9.09, 123.96, 0.657, 0],
    [4, [37, 43, 50], [1, 2, 2], [8, 9, 10], 0.0299, 11.22, 150.82, 0.771, 0.06],
    [8, [45, 54, 62], [1, 2, 2], [12, 14, 15], 0.0351, 15.3, 201.42, 1, 0.108],
    [11, [52, 61, 71], [2, 3, 3], [16, 17, 19], 0.0378, 18.24, 237.38, 1.036, 0.144],
    [20, [72, 85, 98], [2, 3, 3], [22, 24, 27], 0.039, 24.15, 308.52, 1.144, 0.252],
    [34, [91, 108, 124], [4, 4, 4], [28, 31, 34], 0.0408, 28.97, 365.63, 1.312, 0.3],
    [51, [115, 136, 157], [4, 4, 4], [34, 38, 41], 0.043, 33.61, 419.96, 1.5, 0.3],
  ])("sector %i", (sector, meteors, raiders, health, speed, raider, boss, damage, special) => {
    expect(WAVES.map((wave) => wavePlanFor(sector, wave).regularTarget)).toEqual(meteors);
    expect(WAVES.map((wave) => wavePlanFor(sector, wave).enemyTarget)).toEqual(raiders);
    expect(WAVES.map((wave) => virizaStatsFor(sector, wave).health)).toEqual(health);
    expect(virizaStatsFor(sector).speed).toBeCloseTo(speed, 4);
    expect(curves.enemyHealthFor(sector)).toBeCloseTo(raider, 1);
    expect(curves.bossHealthFor(sector)).toBeCloseTo(boss, 1);
    expect(curves.damageScaleFor(sector)).toBeCloseTo(damage, 3);
    expect(curves.specialVirizaChanceFor(sector)).toBeCloseTo(special, 3);
  });

  it.each([
    ["an elite route", wavePlanFor(31, 3, false, true), { enemyTarget: 5, boss: true }],
    ["the training", wavePlanFor(9, 2, true), { regularTarget: 5, enemyTarget: 1, boss: false, totalTarget: 6 }],
    ["nonsense", wavePlanFor(Number.NaN, 0), { regularTarget: 17, enemyTarget: 1, totalTarget: 18 }],
    ["the cap", wavePlanFor(54, 3), { regularTarget: 160 }],
  ])("plan for %s", (_what, plan, expected) => expect(plan).toMatchObject(expected));

  it("phases in an iron meteor's extra health until sector 16", () => {
    expect(curves.specialHealthFor(4, 2.35)).toBeCloseTo(1.27);
    expect(curves.specialHealthFor(16, 2.35)).toBeCloseTo(2.35);
  });

  it.each([
    [1, 0, 1],
    [2, 1, 0.8],
    [4, 2, 0.65],
  ])("%i failed attempts bring help %i", (failures, level, damage) => {
    expect(assistFor(failures)).toMatchObject({ level, damage });
  });
});

it("passes the balance self-check", () => {
  expect(assertBalance()).toMatchObject({ errors: [], metrics: { starterUpgradePath: 184_552 } });
});

it.each([
  ["health", [116, 567, 3121, 0]],
  ["armor", [105, 522, 2879, 0]],
])("levels 1, 10, 44 and 45 of %s cost %j", (type, prices) => {
  expect([1, 10, 44, 45].map((level) => playerUpgradeCostFor(level, type))).toEqual(prices);
});

it.each([
  [1, 100, 40],
  [2, 121, 59],
  [10, 329, 242],
  [45, 1471, 1240],
])("at level %i the ship has %i hull and %i armour", (level, hull, armor) => {
  progress.healthLevel = progress.armorLevel = level;
  expect([ops.getMaxHealth(), ops.getMaxArmor()]).toEqual([hull, armor]);
});
