/*
 * Pins exact results for a hit split between armour and hull, a weapon hit on a boss, and the
 * combo multiplier.
 */
import { Group } from "three";
import { expect, it } from "vitest";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { comboFactor } from "./combo";
import "./hit-damage";
import "./ship-damage";

// The parts can add up to more than the hit: 34 takes 26 armour and 16 hull. Armour taken stops at
// what is left, as with 5.
it.each([
  [34, 100, 26, 16],
  [34, 5, 5, 31],
  [34, 0, 0, 34],
  [34 * 0.9, 100, 23, 15],
])("a hit of %f with %i armour takes %i of it and %i hull", (amount, armor, fromArmor, fromHull) => {
  expect(ops.splitHit(amount, armor)).toEqual({ armor: fromArmor, hull: fromHull });
});

it("damage includes weapon affinity, exposure and the boss bonus", () => {
  const boss = { isBoss: true, faction: "sentinels", statusExposedUntil: clock.now() + 1000, mesh: new Group() };
  const result = ops.applyCombatDamage(boss as unknown as EnemyRecord, 10, 0xffffff, false, { weaponId: "rail" });
  expect(result).toEqual({ damage: 18.28, critical: false, color: 0x7df9ff, affinity: "weakness" });
});

it("a combo up to doubles the reward for a kill", () => {
  // Only full groups of four count, so 3 still gives 1. At 52, 13 * 0.08 = 1.04 is capped at 1,
  // giving 2.
  expect([1, 3, 4, 8, 52, 90].map((streak) => comboFactor(streak))).toEqual([1, 1, 1.08, 1.16, 2, 2]);
  expect(comboFactor(1, 0.12)).toBe(1.12);
});
