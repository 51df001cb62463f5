const TICKS = 8;

/**
 * Calls `act` after this time, and returns a function that cancels it. It counts several short ticks instead of using
 * one long timer: while the page is frozen, for example when it renders its first frame, a single timer would expire
 * before the page could process an answer that has already arrived.
 */
export function startTimeout(ms: number, act: () => void): () => void {
  let ticks = 0;
  const timer = setInterval(() => {
    if (++ticks < TICKS) return;
    clearInterval(timer);
    act();
  }, ms / TICKS);
  return () => clearInterval(timer);
}
