/** Enforces a minimum gap between sounds of one kind, so that simultaneous events make one clean sound. */

const lastPlayed = new Map<string, number>();

/**
 * Real time in ms. The game's clock would be wrong here, since tests and the benchmark run it faster than real time.
 */
export function realTime(): number {
  return performance.now();
}

/**
 * Returns true if a sound of this kind may start now, and then starts its gap. A refused sound doesn't extend the gap.
 */
export function claimSound(kind: string, gapMs: number): boolean {
  const now = realTime();
  if (now - (lastPlayed.get(kind) ?? Number.NEGATIVE_INFINITY) < gapMs) return false;
  lastPlayed.set(kind, now);
  return true;
}
