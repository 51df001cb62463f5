/**
 * A limit for waiting on an answer. It is counted in ticks: a page that stands
 * still, as for its first picture, hears neither the answer nor the ticks.
 */
const TICKS = 8;

/** Acts once the time is up; the result calls it off. */
export function afterWaiting(ms: number, act: () => void): () => void {
  let ticks = 0;
  const timer = setInterval(() => {
    if (++ticks < TICKS) return;
    clearInterval(timer);
    act();
  }, ms / TICKS);
  return () => clearInterval(timer);
}
