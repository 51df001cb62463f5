/** Runs work that can wait: a little at a time, so that the process can handle other events in between. */

/**
 * Returns a function that adds work to a queue, and resolves when it is done. Between two slices of this length, Node
 * handles all other events and accepts one new connection.
 */
export function inSlices(sliceMs: number): (work: () => void) => Promise<void> {
  const waiting: (() => void)[] = [];
  const doSome = () => {
    const end = performance.now() + sliceMs;
    let done = 0;
    try {
      while (done < waiting.length && performance.now() < end) waiting[done++]?.();
    } finally {
      waiting.splice(0, done);
      if (waiting.length > 0) setImmediate(doSome);
    }
  };
  return (work) => {
    if (waiting.length === 0) setImmediate(doSome);
    return new Promise((resolve) => {
      waiting.push(() => {
        resolve();
        work();
      });
    });
  };
}

export const doLater = inSlices(1);
