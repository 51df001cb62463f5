/** How scores and times are written. */

const WHOLE = new Intl.NumberFormat("en-US", { maximumFractionDigits: 0 });

/** A whole score, never negative, with commas between thousands. */
export function formatScore(value: number): string {
  return WHOLE.format(Math.max(0, Math.round(Number(value) || 0)));
}

/** Seconds as in "2:05". */
export function formatSeconds(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
}
