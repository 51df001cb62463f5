/** How scores and stat gains are written. */

/** A whole score, never negative, with commas between thousands. */
export function formatScore(value: number): string {
  return Math.max(0, Math.round(Number(value) || 0)).toLocaleString("en-US");
}

/** A gain to two decimals, never negative. */
export function formatStatDelta(value: number): number {
  return Math.max(0, Math.round(value * 100) / 100);
}
