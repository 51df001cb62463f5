/** Rounding, bounding, mixing and easing of numbers. */

/** Rounds up, forgiving the hair that binary fractions add: 25 × 2.2 is 55, not 56. */
export function roundUp(value: number): number {
  return Math.ceil(value - 1e-9);
}

export const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

export const clamp01 = (value: number) => Math.min(1, Math.max(0, value));

/** From a at 0 to b at 1. */
export const mix = (a: number, b: number, t: number) => a + (b - a) * t;

/** From 0 to 1, slow at both ends. */
export const ease = (t: number) => t * t * (3 - 2 * t);

/** The same turn by the shorter way, from −π to π. */
export const shortTurn = (angle: number) => Math.atan2(Math.sin(angle), Math.cos(angle));
