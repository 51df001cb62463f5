/** The game's one clock, in milliseconds. It runs with the page; tests hold it and move it by hand. */

let skipped = 0;
let held: number | null = null;
/** The time of the step that is going on. */
let stepTime: number | null = null;

export const clock = {
  /** The time now, never going backwards. */
  now(): number {
    return held ?? stepTime ?? performance.now() + skipped;
  },

  /** A display frame's timestamp on this clock. */
  frameTime(timestamp: number): number {
    return held ?? timestamp + skipped;
  },

  /** Moves the clock forward at once. */
  skip(ms: number): void {
    if (held !== null) held += ms;
    else {
      skipped += ms;
      if (stepTime !== null) stepTime += ms;
    }
  },

  /** All that one step does happens at one time: it asks for it hundreds of times, and the page's clock is slow. */
  duringStep(step: () => void): void {
    stepTime = this.now();
    try {
      step();
    } finally {
      stepTime = null;
    }
  },

  /** Stops the clock: from here on only `skip` moves it. */
  hold(): void {
    held = this.now();
  },

  /** Lets the clock run on from where it stands. */
  release(): void {
    if (held === null) return;
    skipped = held - performance.now();
    held = null;
  },
};
