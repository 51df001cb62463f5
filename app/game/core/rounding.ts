/** Rounds up, forgiving the hair that binary fractions add: 25 × 2.2 is 55, not 56. */
export function roundUp(value: number): number {
  return Math.ceil(value - 1e-9);
}

export const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));
