/*
 * Checks the scaling of bursts and glows against fixed results, with cases that override parts of
 * one usual set of conditions.
 */
import { expect, it } from "vitest";
import { type BurstConditions, burstSize, glowSize } from "./burst-scale";

const usual: BurstConditions = { quality: "high", amount: 1, reducedMotion: false, level: 2 };

// At amount 1.5, 10 becomes 15, then 22.5, rounded to 23; at 0.25 a single particle rounds down to
// 0.
it.each<[number, Partial<BurstConditions>, number]>([
  [10, {}, 10],
  [10, { quality: "low" }, 6],
  [10, { quality: "low", reducedMotion: true }, 3],
  [1, { quality: "low", reducedMotion: true, level: 0 }, 1],
  [0, {}, 1],
  [10, { level: 1 }, 6],
  [10, { level: 0 }, 4],
  // The particle amount setting counts twice.
  [10, { amount: 1.5 }, 23],
  [1, { amount: 0.25 }, 0],
])("a burst of %i with %j has %i particles", (count, conditions, size) => {
  expect(burstSize(count, { ...usual, ...conditions })).toBe(size);
});

// Low quality gives 0.58, below the floor of 0.62, so 0.5 becomes 0.31.
it("a glow keeps most of its size on low quality and has a maximum size", () => {
  expect(glowSize(3, usual)).toBe(1.15);
  expect(glowSize(0.5, { ...usual, quality: "low" })).toBeCloseTo(0.31);
});
