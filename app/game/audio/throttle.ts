/** Keeps sounds of one kind apart, so that many events at once are one clean sound. */
import { clock } from "../core/clock";

const lastPlayed = new Map<string, number>();

/** Whether a sound may play now. One that is refused is dropped, and does not hold back the next. */
export function mayPlay(kind: string, gapMs: number): boolean {
  const now = clock.now();
  if (now - (lastPlayed.get(kind) ?? Number.NEGATIVE_INFINITY) < gapMs) return false;
  lastPlayed.set(kind, now);
  return true;
}
