/** How scores are written. */

const WHOLE = new Intl.NumberFormat("en-US", { maximumFractionDigits: 0 });

/** A whole score, never negative, with commas between thousands. */
export function formatScore(value: number): string {
  return WHOLE.format(Math.max(0, Math.round(Number(value) || 0)));
}
