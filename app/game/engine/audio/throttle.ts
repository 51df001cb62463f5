/** Keeps sounds of one kind apart, so that many events at once are one clean sound. */

const lastPlayed = new Map<string, number>();

/** Milliseconds as the ear counts them: they go on evenly, also when a test or the benchmark runs the game faster. */
export function earTime(): number {
  return performance.now();
}

/** Whether a sound may play now. One that is refused is dropped, and does not hold back the next. */
export function mayPlay(kind: string, gapMs: number): boolean {
  const now = earTime();
  if (now - (lastPlayed.get(kind) ?? Number.NEGATIVE_INFINITY) < gapMs) return false;
  lastPlayed.set(kind, now);
  return true;
}
