/**
 * How large bursts and glows turn out: by quality, by the pilot's particle
 * amount and comfort settings, with reduced motion, and by the effects level.
 */
import { ops } from "../../core/operations";
import { gameplay } from "../../core/state/settings";
import type { QualityName } from "../../core/tables";
import { effectsLevel } from "./effects-level";

/** What the scale depends on. */
export interface BurstConditions {
  quality: QualityName;
  /** The pilot's particle amount, 0.25 to 1.5. */
  amount: number;
  reducedMotion: boolean;
  level: 0 | 1 | 2;
}

const QUALITY_FACTOR = { low: 0.58, medium: 0.78, high: 1, cinematic: 0.78 };
const LEVEL_FACTOR = [0.35, 0.6, 1] as const;

function effectScale({ quality, amount, reducedMotion }: BurstConditions): number {
  return QUALITY_FACTOR[quality] * amount * (reducedMotion ? 0.55 : 1);
}

/** Particles of a burst of `count`. The pilot's amount acts twice: on the burst's size and on what is left of it. */
export function burstSize(count: number, conditions: BurstConditions): number {
  const scaled = Math.max(1, Math.round(effectScale(conditions) * (count || 1)));
  const thinned = scaled > 1 ? Math.ceil(scaled * LEVEL_FACTOR[conditions.level]) : scaled;
  return Math.round(thinned * conditions.amount);
}

/** Size of a glow flash that was asked for at `scale`. */
export function glowSize(scale: number, conditions: BurstConditions): number {
  return Math.min(1.15, scale * Math.max(0.62, effectScale(conditions)));
}

/** Steps that a glow flash lives when `life` were asked for. */
export function glowLife(life: number, reducedMotion: boolean): number {
  return Math.min(life, reducedMotion ? 9 : 18);
}

const present: BurstConditions = { quality: "medium", amount: 1, reducedMotion: false, level: 2 };
let motionQuery: MediaQueryList | undefined;

/** Whether the system asks for less motion. */
export function prefersReducedMotion(): boolean {
  motionQuery ??= window.matchMedia("(prefers-reduced-motion: reduce)");
  return motionQuery.matches;
}

/** The conditions at this moment; read them at once. */
export function burstConditions(): Readonly<BurstConditions> {
  present.quality = ops.getGraphicsQuality();
  present.amount = gameplay.particleScale;
  present.reducedMotion = prefersReducedMotion();
  present.level = effectsLevel();
  return present;
}
