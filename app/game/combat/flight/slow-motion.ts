/** The short slow motion after a perfect dodge. It skips some simulation steps; the others keep their length. */
import { run } from "../../core/state/run";

declare module "../../core/state/run" {
  interface RunState {
    slowMotionAt?: number;
  }
}

const SLOWEST = 0.3;
const HOLD_MS = 240;
/** Time to get from the slowest back to full speed. */
const RECOVERY_MS = 200;

/** Share of a step that has accumulated since the last one that ran. */
let accumulated = 0;

export function startSlowMotion(now: number): void {
  run.slowMotionAt = now;
}

/** The speed of the simulation: 1, or down to 0.3. */
export function timeScale(now: number): number {
  const recovery = (now - (run.slowMotionAt ?? Number.NEGATIVE_INFINITY) - HOLD_MS) / RECOVERY_MS;
  if (recovery >= 1) return 1;
  return recovery < 0 ? SLOWEST : SLOWEST + (1 - SLOWEST) * recovery;
}

/** Whether this step runs. Call it exactly once per step, since it counts them. */
export function isStepDue(now: number): boolean {
  const scale = timeScale(now);
  if (scale >= 0.999) {
    accumulated = 0;
    return true;
  }
  accumulated += scale;
  if (accumulated < 1) return false;
  accumulated--;
  return true;
}

/** Converts the frame loop's fraction of a step to slow motion, for render interpolation. */
export function slowedFraction(fraction: number, now: number): number {
  const scale = timeScale(now);
  return scale >= 0.999 ? fraction : Math.min(1, accumulated + fraction * scale);
}
