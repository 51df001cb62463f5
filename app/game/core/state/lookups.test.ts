/*
 * Checks the pilot lookups by writing to the shared `progress` and `run` records and reading the
 * results back. The expected numbers come from the game's tables and formulas, so rebalancing
 * those changes them too.
 */
import { beforeEach, expect, it } from "vitest";
import { ops } from "../operations";
import { getHero, getWeapon, getWeaponLevel } from "./lookups";
import { pilotLevelFor } from "./pilot-level";
import { createDefaultProgress, progress } from "./progress";
import { run } from "./run";

beforeEach(() => {
  Object.assign(progress, createDefaultProgress());
  run.activeWaveModule = "";
});

it("falls back to the first rows for unknown ids", () => {
  Object.assign(progress, { hero: "?", cosmetic: "?", weapon: "?" });
  expect([getHero().id, ops.getCosmetic().id, getWeapon().id]).toEqual(["scout", "default", "pulse"]);
});

// 0 counts as no number and becomes 1, 60 is cut to 45, and nova has no entry.
it("keeps weapon levels within 1 and 45", () => {
  progress.weaponLevels = { pulse: 0, rail: 60 };
  expect(["pulse", "rail", "nova"].map((id) => getWeaponLevel(id))).toEqual([1, 45, 1]);
});

it.each([
  [1, 2200],
  [2, 2223],
  [10, 2438],
  [25, 2881],
  [45, 3507],
])("armor level %i gives the carrier %i", (level, integrity) => {
  // Level 2 is one upgrade: 18 + 5.5 = 23.5, floored to 23 on top of 2200.
  progress.armorLevel = level;
  expect(ops.getCarrierMaxIntegrity()).toBe(integrity);
});

it.each([
  [-5, 1],
  [139, 1],
  [140, 2],
  [560, 3],
  [1260, 4],
])("%i experience is level %i", (experience, level) => expect(pilotLevelFor(experience)).toBe(level));

it("adds the bonuses of the ship's skills and the run module to the gun", () => {
  // An id without a skill node adds nothing, and neither do the skills of a ship that isn't
  // selected.
  progress.shipSkills = { scout: ["mastery", "reactor", "unknown"], knight: ["survival"] };
  expect(ops.getShipSkillBonuses()).toEqual({ damageMultiplier: 1.08, coinMultiplier: 1.16, pierceBonus: 1 });
  run.activeWaveModule = "reactorCore";
  expect(ops.getRunModuleBonuses()).toEqual({ damageMultiplier: 1.12, fireRateMultiplier: 1.08 });
  // The damage factors multiply to 1.08 × 1.12 = 1.2096; 1000 / 350 ms rounds to 2.9 shots.
  expect(getWeapon()).toMatchObject({ damage: 0.7, fireRate: 350, firePerSecond: 2.9 });
});

it("repeats the bosses every 24 sectors", () => {
  // The index wraps around: 50 % 24 = 2, the third boss.
  expect([0, 24, 48, 50].map((index) => ops.getBossProfile(index).name)).toEqual([
    "Azure Dreadnought",
    "Azure Dreadnought",
    "Azure Dreadnought",
    "Verdant Reaver",
  ]);
});
