/** How scores are written. */

/** A whole score, never negative, with commas between thousands. */
export function formatScore(value: number): string {
  return Math.max(0, Math.round(Number(value) || 0)).toLocaleString("en-US");
}
