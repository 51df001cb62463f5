/** Three tiers of limits for phones, and the pixel ratio to render at on any device. */
import type { QualityName, QualityPreset } from "../../core/tables";

type PhonePreset = QualityPreset & { targetFps?: number };

/** From the fastest phones to the slowest. */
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

/** Parses a stored tier. An invalid value becomes 0, the fastest. */
export function readTier(stored: unknown): 0 | 1 | 2 {
  const tier = Math.floor(Number(stored)) || 0;
  return Math.min(2, Math.max(0, tier)) as 0 | 1 | 2;
}

const phonePresets = new Map<Readonly<QualityPreset>, PhonePreset[]>();

/** The quality preset with the limits of a phone tier applied. Computed once for each preset. */
export function phonePreset(preset: Readonly<QualityPreset>, tier: number): PhonePreset {
  let presets = phonePresets.get(preset);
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
    phonePresets.set(preset, presets);
  }
  return presets[tier] as PhonePreset;
}

/** Maximum pixels per frame, by quality. */
const MAX_PIXELS: Record<"phone" | "desktop", Record<QualityName, number>> = {
  phone: { low: 1_400_000, medium: 2_200_000, high: 3_000_000, cinematic: 2_200_000 },
  desktop: { low: 1_600_000, medium: 2_800_000, high: 4_300_000, cinematic: 2_800_000 },
};

interface Display {
  /** Size in CSS pixels. */
  width: number;
  height: number;
  /** Device pixels per CSS pixel. */
  deviceRatio: number;
  isPhone: boolean;
}

/** Rendered pixels per CSS pixel: the most that device, quality and pixel budget allow, times the adaptive scale. */
export function pixelRatioFor(
  { width, height, deviceRatio, isPhone }: Display,
  quality: QualityName,
  presetRatio: number,
  budget: { scale: number; tier: number },
): number {
  const pixels = isPhone
    ? Math.min(MAX_PIXELS.phone[quality], TIERS[budget.tier]?.pixels ?? Number.POSITIVE_INFINITY)
    : MAX_PIXELS.desktop[quality];
  const affordable = Math.sqrt(pixels / Math.max(1, width * height));
  const ratio = Math.max(isPhone ? 0.55 : 0.4, Math.min(deviceRatio || 1, presetRatio, affordable));
  return Math.max(isPhone ? 0.45 : 0.4, ratio * budget.scale);
}
