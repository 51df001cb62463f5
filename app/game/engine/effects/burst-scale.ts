/** Scales particle bursts and glows by quality, the player's particle amount, reduced motion and the effects level. */
import { ops } from "../../core/operations";
import { gameplay } from "../../core/state/settings";
import type { QualityName } from "../../core/tables";
import { effectsLevel } from "./effects-level";

export interface BurstConditions {
  quality: QualityName;
  /** The player's particle amount setting, 0.25 to 1.5. */
  amount: number;
  reducedMotion: boolean;
  level: 0 | 1 | 2;
}

const QUALITY_FACTOR = { low: 0.58, medium: 0.78, high: 1, cinematic: 0.78 };
const LEVEL_FACTOR = [0.35, 0.6, 1] as const;

function effectScale({ quality, amount, reducedMotion }: BurstConditions): number {
  return QUALITY_FACTOR[quality] * amount * (reducedMotion ? 0.55 : 1);
}

/**
 * How many particles a burst of `count` really emits. The particle amount setting is applied twice, at the start and at
 * the end.
 */
export function burstSize(count: number, conditions: BurstConditions): number {
  const scaled = Math.max(1, Math.round(effectScale(conditions) * (count || 1)));
  const thinned = scaled > 1 ? Math.ceil(scaled * LEVEL_FACTOR[conditions.level]) : scaled;
  return Math.round(thinned * conditions.amount);
}

/** The size of a glow flash requested at `scale`. */
export function glowSize(scale: number, conditions: BurstConditions): number {
  return Math.min(1.15, scale * Math.max(0.62, effectScale(conditions)));
}

/** The lifetime in steps of a glow flash requested with `life`. */
export function glowLife(life: number, reducedMotion: boolean): number {
  return Math.min(life, reducedMotion ? 9 : 18);
}

const current: BurstConditions = { quality: "medium", amount: 1, reducedMotion: false, level: 2 };
let motionQuery: MediaQueryList | undefined;

/** Whether the operating system is set to reduced motion. */
export function prefersReducedMotion(): boolean {
  motionQuery ??= window.matchMedia("(prefers-reduced-motion: reduce)");
  return motionQuery.matches;
}

/** The current conditions. The object is reused by the next call, so don't keep it. */
export function burstConditions(): Readonly<BurstConditions> {
  current.quality = ops.getGraphicsQuality();
  current.amount = gameplay.particleScale;
  current.reducedMotion = prefersReducedMotion();
  current.level = effectsLevel();
  return current;
}
