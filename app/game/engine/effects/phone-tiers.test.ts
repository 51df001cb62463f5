/*
 * Checks how stored phone tiers are parsed, how screen, quality and tier lead to a pixel ratio,
 * and that a tier caps a quality preset, using the real preset tables, so changed limits there can
 * change the expected numbers.
 */
import { expect, it } from "vitest";
import { GRAPHICS_QUALITY_PRESETS, type QualityName } from "../../core/tables";
import { phonePreset, pixelRatioFor, readTier } from "./phone-tiers";

it.each([
  ["0", 0],
  ["1.9", 1],
  ["7", 2],
  ["abc", 0],
  [null, 0],
])("a stored tier %j is read as %i", (stored, tier) => {
  expect(readTier(stored)).toBe(tier);
});

// The 4K screen is held back by its pixel budget: the root of 2,800,000 / 8,294,400 is 0.581. The
// video wall could afford only 0.172 and ends at the lower limit.
it.each<[string, number, number, number, QualityName, number, number | null, number]>([
  ["a full HD screen", 1920, 1080, 1, "high", 1, null, 1],
  ["the same, scaled down", 1920, 1080, 1, "high", 0.65, null, 0.65],
  ["a 4K screen", 3840, 2160, 2, "medium", 1, null, 0.581],
  ["a slow phone", 412, 915, 3, "high", 1, 2, 1.05],
  ["a huge video wall", 9000, 6000, 1, "low", 0.65, null, 0.4],
])("pixel ratio of %s", (_, width, height, deviceRatio, quality, scale, tier, ratio) => {
  const isPhone = tier !== null;
  const preset = GRAPHICS_QUALITY_PRESETS[quality];
  const { pixelRatio } = isPhone ? phonePreset(preset, tier) : preset;
  const display = { width, height, deviceRatio, isPhone };
  expect(pixelRatioFor(display, quality, pixelRatio, { scale, tier: tier ?? 0 })).toBeCloseTo(ratio, 3);
});

it("a phone tier limits the values of the quality preset", () => {
  const preset = phonePreset(GRAPHICS_QUALITY_PRESETS.high, 1);
  expect(preset).toMatchObject({ maxParticles: 40, shadows: false, targetFps: 30, visualUpdateStep: 5 });
});
