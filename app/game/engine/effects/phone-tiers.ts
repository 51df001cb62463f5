/** What a phone may draw, in three tiers, and the pixel ratio that a device can bear. */
import type { QualityName, QualityPreset } from "../../core/tables";

export type PhonePreset = QualityPreset & { targetFps?: number };

/** Caps of the tiers, from the fastest phones to the slowest. */
const TIERS = [
  {
    maxParticles: 54,
    maxProjectiles: 18,
    maxCoins: 20,
    maxPickups: 10,
    maxEnemyProjectiles: 20,
    maxGroundHazards: 14,
    starCount: 190,
    visualUpdateStep: 4,
    pixelRatio: 1.5,
    targetFps: 60,
    pixels: 1_700_000,
  },
  {
    maxParticles: 40,
    maxProjectiles: 15,
    maxCoins: 17,
    maxPickups: 8,
    maxEnemyProjectiles: 17,
    maxGroundHazards: 11,
    starCount: 150,
    visualUpdateStep: 5,
    pixelRatio: 1.25,
    targetFps: 30,
    pixels: 1_250_000,
  },
  {
    maxParticles: 28,
    maxProjectiles: 12,
    maxCoins: 14,
    maxPickups: 7,
    maxEnemyProjectiles: 14,
    maxGroundHazards: 9,
    starCount: 115,
    visualUpdateStep: 6,
    pixelRatio: 1.05,
    targetFps: 30,
    pixels: 900_000,
  },
] as const;

const CAPPED = [
  "maxParticles",
  "maxProjectiles",
  "maxCoins",
  "maxPickups",
  "maxEnemyProjectiles",
  "maxGroundHazards",
  "starCount",
] as const;

/** A stored tier; anything unreadable counts as the best. */
export function readTier(stored: unknown): 0 | 1 | 2 {
  const tier = Math.floor(Number(stored)) || 0;
  return Math.min(2, Math.max(0, tier)) as 0 | 1 | 2;
}

const derived = new Map<Readonly<QualityPreset>, PhonePreset[]>();

/** A quality's numbers on a phone of this tier, worked out once. */
export function phonePreset(preset: Readonly<QualityPreset>, tier: number): PhonePreset {
  let presets = derived.get(preset);
  if (!presets) {
    presets = TIERS.map((caps) => {
      const capped: PhonePreset = {
        ...preset,
        antialias: false,
        shadows: false,
        shadowMapSize: 256,
        worldAnisotropy: 1,
        anisotropy: 1,
        pixelRatio: caps.pixelRatio,
        targetFps: caps.targetFps,
        visualUpdateStep: Math.max(preset.visualUpdateStep, caps.visualUpdateStep),
      };
      for (const key of CAPPED) capped[key] = Math.min(preset[key], caps[key]);
      return capped;
    });
    derived.set(preset, presets);
  }
  return presets[tier] as PhonePreset;
}

/** Most pixels in one picture, by quality. */
const PIXELS: Record<"phone" | "desktop", Record<QualityName, number>> = {
  phone: { low: 1_400_000, medium: 2_200_000, high: 3_000_000, cinematic: 2_200_000 },
  desktop: { low: 1_600_000, medium: 2_800_000, high: 4_300_000, cinematic: 2_800_000 },
};

export interface Display {
  /** Size in page pixels. */
  width: number;
  height: number;
  /** The device's own pixels per page pixel. */
  deviceRatio: number;
  isPhone: boolean;
}

/** Pixels drawn per page pixel: as many as device, quality and pixel budget allow, times the present scale. */
export function pixelRatioFor(
  { width, height, deviceRatio, isPhone }: Display,
  quality: QualityName,
  presetRatio: number,
  budget: { scale: number; tier: number },
): number {
  const pixels = isPhone
    ? Math.min(PIXELS.phone[quality], TIERS[budget.tier]?.pixels ?? Number.POSITIVE_INFINITY)
    : PIXELS.desktop[quality];
  const bearable = Math.sqrt(pixels / Math.max(1, width * height));
  const ratio = Math.max(isPhone ? 0.55 : 0.4, Math.min(deviceRatio || 1, presetRatio, bearable));
  return Math.max(isPhone ? 0.45 : 0.4, ratio * budget.scale);
}
