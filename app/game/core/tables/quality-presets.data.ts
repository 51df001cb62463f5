/** The graphics quality presets. */

export type QualityName = "low" | "medium" | "high" | "cinematic";

export interface QualityPreset {
  label: string;
  /** Maximum device pixels per CSS pixel. */
  pixelRatio: number;
  /** The canvas is created with it, so a change takes effect when the page is opened again. */
  antialias: boolean;
  shadows: boolean;
  /** Width and height in pixels. */
  shadowMapSize: number;
  /** Maximum number of objects of each kind. */
  maxParticles: number;
  maxProjectiles: number;
  maxEnemyProjectiles: number;
  maxCoins: number;
  maxPickups: number;
  maxGroundHazards: number;
  /** Number of near stars. Changing the quality has no effect on it until the page is reloaded. */
  starCount: number;
  /** For textures that are created at start-up. */
  worldAnisotropy: number;
  /** For textures that are created later. */
  anisotropy: number;
  /** The sky, the shield and other slow effects are updated every n-th frame. */
  visualUpdateStep: number;
}

const LIVE_CAPS = {
  maxProjectiles: 46,
  maxEnemyProjectiles: 48,
  maxCoins: 70,
  maxPickups: 24,
  maxGroundHazards: 34,
};

export const GRAPHICS_QUALITY_PRESETS: Readonly<Record<QualityName, Readonly<QualityPreset>>> = {
  low: {
    label: "Low",
    pixelRatio: 0.72,
    antialias: false,
    shadows: false,
    shadowMapSize: 256,
    maxParticles: 78,
    ...LIVE_CAPS,
    starCount: 300,
    worldAnisotropy: 2,
    anisotropy: 1,
    visualUpdateStep: 4,
  },
  medium: {
    label: "Medium",
    pixelRatio: 1,
    antialias: true,
    shadows: false,
    shadowMapSize: 512,
    maxParticles: 145,
    ...LIVE_CAPS,
    starCount: 600,
    worldAnisotropy: 4,
    anisotropy: 1,
    visualUpdateStep: 2,
  },
  high: {
    label: "High",
    pixelRatio: 1.28,
    antialias: true,
    shadows: true,
    shadowMapSize: 768,
    maxParticles: 230,
    ...LIVE_CAPS,
    starCount: 950,
    worldAnisotropy: 8,
    anisotropy: 2,
    visualUpdateStep: 1,
  },
  cinematic: {
    label: "Cinematic",
    pixelRatio: 1.55,
    antialias: true,
    shadows: true,
    shadowMapSize: 1024,
    maxParticles: 420,
    ...LIVE_CAPS,
    starCount: 1300,
    worldAnisotropy: 12,
    anisotropy: 12,
    visualUpdateStep: 1,
  },
};
