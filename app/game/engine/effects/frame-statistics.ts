/** Measures the frame rate: a running average, and second by second how evenly the frames came. */
/** A frame longer than this, in ms, is seen as a hitch. */
const HITCH_MS = 1000 / 30;
const WINDOW_MS = 1000;
const LEAST_FRAMES = 10;

const EVEN_MS = 1000 / 60;

export class FrameStatistics {
  /** Mean rate of the last frames, in frames per second. */
  average = 60;
  p95 = EVEN_MS;
  p99 = EVEN_MS;
  /** Hitches of the last closed window, and of all. */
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

  /** Adds one frame; true when it closed a window. */
  frame(now: number): boolean {
    if (this.lastFrameAt === 0) {
      this.lastFrameAt = this.windowAt = now;
      return false;
    }
    const time = now - this.lastFrameAt;
    this.lastFrameAt = now;
    // The page's first frame is drawn out of turn, so the display's next one may bear an earlier time.
    if (time <= 0) return false;
    this.addRate(1000 / time);
    this.times.push(time);
    if (time > HITCH_MS) {
      this.hitches += 1;
      this.totalHitches += 1;
    }
    if (now - this.windowAt < WINDOW_MS || this.times.length < LEAST_FRAMES) return false;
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

  /** Measures afresh from the next frame on; the total of hitches stays. */
  restart(): void {
    this.average = 60;
    this.lastFrameAt = this.hitches = this.lastHitches = 0;
    this.times.length = this.filled = this.next = this.sum = 0;
    this.rates.fill(0);
  }
}

const ascending = (a: number, b: number) => a - b;

/** The value below which a share of the sorted times lies. */
function percentile(sorted: readonly number[], share: number): number {
  return sorted[Math.min(sorted.length, Math.ceil(sorted.length * share)) - 1] ?? 0;
}
