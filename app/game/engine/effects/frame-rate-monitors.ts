/**
 * Three monitors that detect a slow machine, one for each countermeasure: lower resolution, fewer effects, no bloom.
 * They only decide; their callers apply the change.
 */

// ---- Lower resolution -----------------------------------------------------------

/** Statistics of about one second of frames. */
interface FrameWindow {
  /** The 95th percentile of the frame times, in ms. */
  p95: number;
  /** The running average. */
  fps: number;
  /** When the window ended. */
  now: number;
}

/** The resolution scale on desktops, and the tier of limits on phones (0 best, 2 lowest). */
interface RenderBudget {
  scale: number;
  tier: number;
}

/** Frame times (p95) above this are slow, below the second one smooth. */
const SLOW_MS = 22;
const SMOOTH_MS = 17.5;
const MIN_SCALE = 0.65;
/** Smooth windows in a row before the budget is raised, and the minimum time since its last change. */
const SMOOTH_WINDOWS = 10;
const RAISE_GAP_MS = 12000;

export class ResolutionMonitor {
  /** Slow and smooth windows in a row. */
  private slow = 0;
  private smooth = 0;
  private changedAt = 0;

  constructor(readonly budget: RenderBudget) {}

  /** Evaluates a window and changes the budget by at most one step. Returns true if it changed. */
  update({ p95, fps, now }: FrameWindow, isPhone: boolean, isAllowed: boolean): boolean {
    const { budget } = this;
    if (!isAllowed) {
      this.reset();
      const wasReduced = this.setScale(1, now) || budget.tier > 0;
      budget.tier = 0;
      return wasReduced;
    }
    const isSlow = p95 > SLOW_MS || (isPhone && fps < 42);
    const isSmooth = !isSlow && p95 < SMOOTH_MS && fps >= 55;
    this.slow = isSlow ? this.slow + 1 : 0;
    this.smooth = isSmooth ? this.smooth + 1 : 0;
    if (this.slow >= (isPhone ? 1 : 2) && now - this.changedAt >= (isPhone ? 5000 : 6000)) {
      this.slow = 0;
      return isPhone ? this.setTier(budget.tier + 1, now) : this.setScale(budget.scale - 0.08, now);
    }
    if (this.smooth >= SMOOTH_WINDOWS && now - this.changedAt >= RAISE_GAP_MS) {
      const wasRaised = isPhone ? this.setTier(budget.tier - 1, now) : this.setScale(budget.scale + 0.04, now);
      if (wasRaised) this.smooth = 0;
      return wasRaised;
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
    const scale = Math.min(1, Math.max(MIN_SCALE, Math.round(value * 100) / 100));
    if (Math.abs(scale - this.budget.scale) < 0.01) return false;
    this.budget.scale = scale;
    this.changedAt = now;
    return true;
  }

  reset(): void {
    this.slow = this.smooth = 0;
  }
}

// ---- Fewer effects ----------------------------------------------------------------

/** Measures the frame rate during play, second by second, and decides when to change the effects level. */
export class EffectsMonitor {
  /** The last measured frame rate. */
  fps = 60;
  private startedAt: number | null = null;
  private frames = 0;
  private slowSeconds = 0;
  private goodSeconds = 0;

  /** Records a frame. Returns -1 for fewer effects, 1 for more, 0 for no change. */
  addFrame(now: number, isPlaying: boolean, isAllowed: boolean): -1 | 0 | 1 {
    if (!isPlaying) {
      this.startedAt = null;
      return 0;
    }
    if (this.startedAt === null || now - this.startedAt > 4000) {
      // Start a new second: play has just begun, or the page was suspended.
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
      this.reset();
      return 0;
    }
    // Capped at 5, so that a long slow phase doesn't delay the recovery.
    this.slowSeconds = this.fps < 30 ? Math.min(5, this.slowSeconds + 1) : Math.max(0, this.slowSeconds - 1);
    this.goodSeconds = this.fps >= 50 ? this.goodSeconds + 1 : 0;
    if (this.slowSeconds >= 5) return -1;
    return this.goodSeconds >= 20 ? 1 : 0;
  }

  reset(): void {
    this.startedAt = null;
    this.slowSeconds = this.goodSeconds = 0;
  }
}

// ---- No bloom -----------------------------------------------------------------------

const BLOOM_MIN_FPS = 36;
const BLOOM_MAX_SLOW_MS = 5000;

export class BloomMonitor {
  private slowSince: number | null = null;

  /** Whether the frame rate has been too low for too long. */
  isTooSlow(fps: number, now: number): boolean {
    if (fps >= BLOOM_MIN_FPS) this.slowSince = null;
    else this.slowSince ??= now;
    return this.slowSince !== null && now - this.slowSince > BLOOM_MAX_SLOW_MS;
  }

  reset(): void {
    this.slowSince = null;
  }
}
