/** Measures the frame rate: a running average, and frame time percentiles for windows of one second. */

/** Longer frames count as hitches. */
const HITCH_MS = 1000 / 30;
const WINDOW_MS = 1000;
const MIN_WINDOW_FRAMES = 10;

const DEFAULT_FRAME_MS = 1000 / 60;

export class FrameStatistics {
  /** Average frames per second over the last 120 frames. */
  average = 60;
  p95 = DEFAULT_FRAME_MS;
  p99 = DEFAULT_FRAME_MS;
  /** Hitches in the last complete window, and since the page was opened. */
  lastHitches = 0;
  totalHitches = 0;
  private lastFrameAt = 0;
  private windowAt = 0;
  private hitches = 0;
  private readonly times: number[] = [];
  private readonly rates = new Float64Array(120);
  private filled = 0;
  private next = 0;
  private sum = 0;

  /** Records a frame. Returns true if it completed a window. */
  addFrame(now: number): boolean {
    if (this.lastFrameAt === 0) {
      this.lastFrameAt = this.windowAt = now;
      return false;
    }
    const time = now - this.lastFrameAt;
    this.lastFrameAt = now;
    // The first frame isn't drawn by requestAnimationFrame, so the next timestamp may be earlier.
    if (time <= 0) return false;
    this.addRate(1000 / time);
    this.times.push(time);
    if (time > HITCH_MS) {
      this.hitches += 1;
      this.totalHitches += 1;
    }
    if (now - this.windowAt < WINDOW_MS || this.times.length < MIN_WINDOW_FRAMES) return false;
    this.times.sort(ascending);
    this.p95 = percentile(this.times, 0.95);
    this.p99 = percentile(this.times, 0.99);
    this.lastHitches = this.hitches;
    this.hitches = 0;
    this.times.length = 0;
    this.windowAt = now;
    return true;
  }

  private addRate(rate: number): void {
    const { rates } = this;
    this.sum += rate - (rates[this.next] as number);
    rates[this.next] = rate;
    this.next = (this.next + 1) % rates.length;
    this.filled = Math.min(rates.length, this.filled + 1);
    this.average = this.sum / this.filled;
  }

  /** Starts measuring again with the next frame. The total number of hitches is kept. */
  restart(): void {
    this.average = 60;
    this.lastFrameAt = this.hitches = this.lastHitches = 0;
    this.times.length = this.filled = this.next = this.sum = 0;
    this.rates.fill(0);
  }
}

const ascending = (a: number, b: number) => a - b;

function percentile(sorted: readonly number[], fraction: number): number {
  return sorted[Math.min(sorted.length, Math.ceil(sorted.length * fraction)) - 1] ?? 0;
}
