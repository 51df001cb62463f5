/**
 * The game's clock, in milliseconds. Game code uses it instead of the browser's, so that tests can stop and move it.
 */

let skipped = 0;
/** The time at which the clock is stopped. */
let held: number | null = null;
/** The time of the current simulation step. */
let stepTime: number | null = null;

export const clock = {
  /** The current time. It never goes backwards. */
  now(): number {
    return held ?? stepTime ?? performance.now() + skipped;
  },

  /** Converts the timestamp of an animation frame to this clock. */
  frameTime(timestamp: number): number {
    return held ?? timestamp + skipped;
  },

  /** Moves the clock forward. */
  skip(ms: number): void {
    if (held !== null) held += ms;
    else {
      skipped += ms;
      if (stepTime !== null) stepTime += ms;
    }
  },

  /**
   * Runs a simulation step, during which `now()` stays the same. It is called hundreds of times there, and
   * `performance.now()` is slow.
   */
  duringStep(step: () => void): void {
    stepTime = this.now();
    try {
      step();
    } finally {
      stepTime = null;
    }
  },

  /** Stops the clock. From then on, only `skip` moves it. */
  hold(): void {
    held = this.now();
  },
};
