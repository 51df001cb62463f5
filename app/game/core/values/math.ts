/** Small functions for numbers and angles. */

/** Rounds up, but ignores floating-point errors: 25 × 2.2 is 55, not 56. */
export function roundUp(value: number): number {
  return Math.ceil(value - 1e-9);
}

export const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));

export const clamp01 = (value: number) => Math.min(1, Math.max(0, value));

/** From a at t = 0 to b at t = 1. */
export const lerp = (a: number, b: number, t: number) => a + (b - a) * t;

/** From 0 to 1, with a slow start and end. */
export const smoothstep = (t: number) => t * t * (3 - 2 * t);

/** The same angle between −π and π, so that a turn takes the shorter way. */
export const wrapAngle = (angle: number) => Math.atan2(Math.sin(angle), Math.cos(angle));
