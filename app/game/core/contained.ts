/**
 * What fails, fails alone. An error in one feature is logged once, and the simulation, the picture and the saved
 * progress go on.
 */

/** The same function, but its errors don't reach the caller. The first one is logged. */
export function contained<A extends unknown[]>(name: string, call: (...args: A) => void): (...args: A) => void {
  let hasFailed = false;
  return (...args) => {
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

/** One function that runs all these steps, in this order. A step that throws doesn't stop the others. */
export function inOrder(steps: Record<string, Step>) {
  const list = Object.entries(steps).map(([name, step]) => contained(name, step));
  return (now: number, frameScale = 1) => {
    for (const step of list) step(now, frameScale);
  };
}
