/** Runs work that can wait: a little at a time, so that the process can handle other events in between. */

/** Node accepts one new connection between two slices. */
const SLICE_MS = 1;

const waiting: (() => void)[] = [];

/** Resolves when the work is done. */
export function doLater(work: () => void): Promise<void> {
  if (waiting.length === 0) setImmediate(doSome);
  return new Promise((resolve) => {
    waiting.push(() => {
      resolve();
      work();
    });
  });
}

function doSome(): void {
  const end = performance.now() + SLICE_MS;
  let done = 0;
  try {
    while (done < waiting.length && performance.now() < end) waiting[done++]?.();
  } finally {
    waiting.splice(0, done);
    if (waiting.length > 0) setImmediate(doSome);
  }
}
