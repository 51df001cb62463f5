/** Runs work that can wait: a little at a time, so that the process can handle other events in between. */
import { Turns } from "./turns.ts";

/**
 * Returns a function that adds work to a queue, and resolves when it is done. Between two slices of this length, Node
 * handles all other events and accepts one new connection. Callers take turns.
 */
export function inSlices(sliceMs: number): (work: () => void, caller?: string) => Promise<void> {
  const waiting = new Turns<() => void>();
  let isScheduled = false;
  const schedule = () => {
    if (!isScheduled) setImmediate(doSome);
    isScheduled = true;
  };
  const doSome = () => {
    isScheduled = false;
    const end = performance.now() + sliceMs;
    do {
      const work = waiting.takeNext();
      if (!work) return;
      schedule(); // before the work, since that may throw an error
      work();
    } while (performance.now() < end);
  };
  return (work, caller = "") =>
    new Promise((resolve) => {
      waiting.add(caller, () => {
        resolve();
        work();
      });
      schedule();
    });
}

export const doLater = inSlices(1);
