/*
 * Pins chosen rows and results of the game tables to exact numbers, so that an accidental change
 * of balance fails here. Sector rows and the difficulty curve come first, then the damage, fire
 * rate and level prices of guns, and last the row counts, quest texts and rarities. The expected
 * values are written out, not computed, so a deliberate change of a table or formula needs new
 * numbers here as well. The tests only read the tables and don't depend on their order.
 */
import { describe, expect, it } from "vitest";
import {
  CAMPAIGN_ROUTES,
  calculateWeaponStats,
  getItemRarity,
  getSoftLateDifficultyIndex,
  LEVELS,
  QUESTS,
  RUN_MODULES,
  WEAPONS,
  type WeaponRow,
  weaponBasePrice,
  weaponUpgradeCostFor,
} from ".";

/**
 * The cast hides the undefined that `find` returns for an unknown id. A mistyped id therefore
 * compiles, and fails only when a field of the row is read.
 */
const weapon = (id: string) => WEAPONS.find((row) => row.id === id) as WeaponRow;

describe("sectors", () => {
  it("there are 51", () => expect(LEVELS).toHaveLength(51));

  it.each([
    [1, "Orbital Gate", 1500, 0.075, undefined],
    [6, "Black Hole Core", 700, 0.175, undefined],
    [7, "Solar Shipyard 1", 633, 0.198, "standard"],
    [12, "Comet Foundry 1", 530, 0.2306, "armorDraft"],
    [17, "Solar Shipyard 2", 486, 0.2446, "armorDraft"],
    [26, "Jupiter Slipstream 2", 440, 0.2592, "raiderAmbush"],
    [36, "Jupiter Slipstream 3", 408, 0.2693, "virizaSurge"],
    [47, "Solar Shipyard 5", 384, 0.2772, "raiderAmbush"],
    [51, "Talmera Gate", 376, 0.2795, "standard"],
  ])("sector %i is %s", (sector, name, spawnEvery, obstacleSpeed, modifier) => {
    // Sectors count from 1 and the array from 0, so sector 1 is `LEVELS[0]`.
    const row = LEVELS[sector - 1];
    expect(row).toMatchObject({ name, spawnEvery });
    // Four places allow a difference below 0.00005, so speeds in the table may have more digits
    // than the ones listed here.
    expect(row?.obstacleSpeed).toBeCloseTo(obstacleSpeed, 4);
    // Undefined in the list means that the sector has no modifier. A missing row can't pass for
    // that, because the `toMatchObject` check before it would already have failed.
    expect(row?.modifier).toBe(modifier);
    // The last sector has its own prefix instead of a number. The others need their own number,
    // some text and a full stop at the end.
    expect(row?.message).toMatch(sector === 51 ? /^Final Sector: / : new RegExp(`^Sector ${sector}: .+\\.$`));
  });

  // Negative and NaN input must both give 0. The other two cases show the curve flattening: 5
  // keeps about 77% of its value, 45 only about 18%.
  it.each([
    [-3, 0],
    [Number.NaN, 0],
    [5, 3.8523],
    [45, 8.2316],
  ])("the difficulty index of %d is %d", (raw, soft) => expect(getSoftLateDifficultyIndex(raw)).toBeCloseTo(soft, 4));
});

describe("weapons", () => {
  // Pulse at level 45 is 44 levels past the first, split 18 + 16 + 10. Growth is 1 + 1.8 + 0.8 +
  // 0.25 = 3.85 and the tier factor 1.24 × 1.4 = 1.736, so damage is 0.58 × 3.85 × 1.736, rounded
  // to 3.88. Damage to meteors starts from that rounded number: 3.88 × 1.504 × 1.35 gives 7.88,
  // where the unrounded damage would give 7.87.
  it.each([
    // id, level, damage, milliseconds, damage to meteors
    ["pulse", 1, 0.58, 378, 0.97],
    ["pulse", 45, 3.88, 250, 7.88],
    ["tri", 11, 2.24, 1302, 3.66],
    ["nova", 26, 5.24, 1098, 9.11],
  ])("%s at level %i", (id, level, damage, fireRate, virizaDamage) => {
    expect(calculateWeaponStats(weapon(id), level)).toMatchObject({ level, damage, fireRate, virizaDamage });
  });

  // Levels 44 and 45 mark the end of the upgrades: the last one is paid at 44, and 45 costs 0. At
  // level 1, nova costs 756 more than the free pulse, which is 7% of its price of 10800. The price
  // scale cancels out in that part, since `weaponBasePrice()` divides by it and the cost formula
  // multiplies by it again.
  it.each([
    ["pulse", 1, 92],
    ["pulse", 10, 522],
    ["pulse", 44, 2930],
    ["pulse", 45, 0],
    ["nova", 1, 848],
  ])("%s at level %i: the next level costs %i coins", (id, level, coins) => {
    expect(weaponUpgradeCostFor(level, weaponBasePrice(weapon(id)))).toBe(coins);
  });
});

it("tables have all rows, and no duplicate ids", () => {
  for (const table of [QUESTS, RUN_MODULES, CAMPAIGN_ROUTES, WEAPONS]) {
    // A set drops repeated ids, so a duplicate makes it smaller than the table.
    expect(new Set(table.map((row) => row.id)).size).toBe(table.length);
  }
  // Adding or removing a row means changing its count here, in the same order as the tables are
  // listed.
  expect([QUESTS.length, RUN_MODULES.length, CAMPAIGN_ROUTES.length, WEAPONS.length]).toEqual([38, 16, 8, 10]);
});

it("quests show their progress", () => {
  // An unknown id gives undefined instead of throwing, and the comparison with the expected text
  // then fails.
  const text = (id: string, value: number) => QUESTS.find((row) => row.id === id)?.progressText(value);
  // The value may have a fraction, but the text shows whole numbers with a comma for thousands.
  expect(text("score_150", 1234.4)).toBe("1,234/3,000 score");
  // A goal of 1 takes the singular, "level".
  expect(text("clear_1", 0)).toBe("0/1 level");
});

it("rarity depends on the price", () => {
  // 79 and 80 lie on either side of the step from standard to rare.
  expect([79, 80, 250, 500].map(getItemRarity)).toEqual(["standard", "rare", "epic", "legendary"]);
});
