/**
 * What fails, fails alone. An error in one feature is logged once, and the simulation, the picture and the saved
 * progress go on.
 */

/**
 * The same function, but its errors don't reach the caller; the first one is logged. After an error it is called again
 * the next time, unless `isRetried` is false.
 */
export function contained<A extends unknown[]>(
  name: string,
  call: (...args: A) => void,
  isRetried = true,
): (...args: A) => void {
  let hasFailed = false;
  return (...args) => {
    if (hasFailed && !isRetried) return;
    try {
      call(...args);
    } catch (error) {
      if (!hasFailed) console.error(`${name} failed:`, error);
      hasFailed = true;
    }
  };
}

/** `frameScale` is the length of the frame in simulation steps; 1 in a simulation step. */
type Step = (now: number, frameScale: number) => void;

/**
 * One function that runs all these steps, in this order. A step that throws is missing from then on. Only the `vital`
 * ones, without which the game couldn't go on, are tried again the next time.
 */
export function inOrder<K extends string>(steps: Record<K, Step>, vital: readonly NoInfer<K>[] = []) {
  const list = Object.entries<Step>(steps).map(([name, step]) => contained(name, step, vital.includes(name as K)));
  return (now: number, frameScale = 1) => {
    for (const step of list) step(now, frameScale);
  };
}
