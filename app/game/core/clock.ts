/** The game's one clock, in milliseconds. It runs with the page; tests hold it and move it by hand. */

let skipped = 0;
let held: number | null = null;

export const clock = {
  /** The time now, never going backwards. */
  now(): number {
    return held ?? performance.now() + skipped;
  },

  /** A display frame's timestamp on this clock. */
  frameTime(timestamp: number): number {
    return held ?? timestamp + skipped;
  },

  /** Moves the clock forward at once. */
  skip(ms: number): void {
    if (held === null) skipped += ms;
    else held += ms;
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
