/**
 * The three judges of a slow machine. Each looks at the frame rate in its own
 * way and has its own remedy: fewer pixels, fewer effects, no bloom. They only
 * judge; whoever asks them acts.
 */

// ---- Fewer pixels ---------------------------------------------------------------

/** A closed second of frames. */
export interface FrameWindow {
  /** The 95th percentile of its frame times, in ms. */
  p95: number;
  /** The running average. */
  fps: number;
  /** When it closed. */
  now: number;
}

/** What holds for the picture's size: a scale on desktops, a tier of caps (0 best, 2 least) on phones. */
export interface PictureBudget {
  scale: number;
  tier: number;
}

const POOR_MS = 22;
const STABLE_MS = 17.5;
const LEAST_SCALE = 0.65;
const STABLE_WINDOWS = 10;
const RISE_GAP_MS = 12000;

export class PictureWatch {
  private poor = 0;
  private stable = 0;
  private changedAt = 0;

  constructor(readonly budget: PictureBudget) {}

  /** Judges a window and changes the budget by at most one step; true when it did. */
  judge({ p95, fps, now }: FrameWindow, isPhone: boolean, isAllowed: boolean): boolean {
    const { budget } = this;
    if (!isAllowed) {
      this.forget();
      const wasReduced = this.setScale(1, now) || budget.tier > 0;
      budget.tier = 0;
      return wasReduced;
    }
    const isPoor = p95 > POOR_MS || (isPhone && fps < 42);
    const isStable = !isPoor && p95 < STABLE_MS && fps >= 55;
    this.poor = isPoor ? this.poor + 1 : 0;
    this.stable = isStable ? this.stable + 1 : 0;
    if (this.poor >= (isPhone ? 1 : 2) && now - this.changedAt >= (isPhone ? 5000 : 6000)) {
      this.poor = 0;
      return isPhone ? this.setTier(budget.tier + 1, now) : this.setScale(budget.scale - 0.08, now);
    }
    if (this.stable >= STABLE_WINDOWS && now - this.changedAt >= RISE_GAP_MS) {
      const hasRisen = isPhone ? this.setTier(budget.tier - 1, now) : this.setScale(budget.scale + 0.04, now);
      if (hasRisen) this.stable = 0;
      return hasRisen;
    }
    return false;
  }

  private setTier(tier: number, now: number): boolean {
    if (tier < 0 || tier > 2) return false;
    this.budget.tier = tier;
    this.changedAt = now;
    return true;
  }

  private setScale(value: number, now: number): boolean {
    const scale = Math.min(1, Math.max(LEAST_SCALE, Math.round(value * 100) / 100));
    if (Math.abs(scale - this.budget.scale) < 0.01) return false;
    this.budget.scale = scale;
    this.changedAt = now;
    return true;
  }

  /** Windows counted so far say nothing about what comes next. */
  forget(): void {
    this.poor = this.stable = 0;
  }
}

// ---- Fewer effects ----------------------------------------------------------------

/** Counts the frames of play, second by second, and says when the effects should change by a level. */
export class EffectsWatch {
  /** Frames per second, last measured. */
  fps = 60;
  private startedAt: number | null = null;
  private frames = 0;
  private low = 0;
  private good = 0;

  /** One frame: -1 for fewer effects, 1 for more, 0 to leave them. */
  frame(now: number, isPlaying: boolean, isAllowed: boolean): -1 | 0 | 1 {
    if (!isPlaying) {
      this.startedAt = null;
      return 0;
    }
    if (this.startedAt === null || now - this.startedAt > 4000) {
      // The second starts here: with the play, or after the page has slept.
      this.startedAt = now;
      this.frames = 0;
      return 0;
    }
    this.frames += 1;
    const elapsed = now - this.startedAt;
    if (elapsed < 1000) return 0;
    this.fps = (this.frames * 1000) / elapsed;
    this.startedAt = now;
    this.frames = 0;
    if (!isAllowed) {
      this.forget();
      return 0;
    }
    // Slow seconds beyond those that count would only hold up the way back.
    this.low = this.fps < 30 ? Math.min(5, this.low + 1) : Math.max(0, this.low - 1);
    this.good = this.fps >= 50 ? this.good + 1 : 0;
    if (this.low >= 5) return -1;
    return this.good >= 20 ? 1 : 0;
  }

  /** What was counted so far says nothing about what comes next. */
  forget(): void {
    this.startedAt = null;
    this.low = this.good = 0;
  }
}

// ---- No bloom -----------------------------------------------------------------------

const BLOOM_FPS = 36;
const BLOOM_PATIENCE_MS = 5000;

export class BloomWatch {
  private lowSince: number | null = null;

  /** Whether the frame rate has now been too low for too long. */
  isTooSlow(fps: number, now: number): boolean {
    if (fps >= BLOOM_FPS) this.lowSince = null;
    else this.lowSince ??= now;
    return this.lowSince !== null && now - this.lowSince > BLOOM_PATIENCE_MS;
  }

  forget(): void {
    this.lowSince = null;
  }
}
