const WHOLE = new Intl.NumberFormat("en-US", { maximumFractionDigits: 0 });

/** A score such as "12,345". Negative ones become 0. */
export function formatScore(value: number): string {
  return WHOLE.format(Math.max(0, Math.round(Number(value) || 0)));
}

/** A duration such as "2:05". */
export function formatSeconds(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
}
