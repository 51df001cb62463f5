/** The short slow motion after a perfect dodge: the simulation's steps are thinned out, their times stay. */
import { run } from "../../core/state/run";

declare module "../../core/state/run" {
  interface RunState {
    slowMotionAt?: number;
  }
}

const SLOWEST = 0.3;
const HOLD_MS = 240;
/** From the slowest back to full speed. */
const RETURN_MS = 200;

/** The part of a step that has come together since the last one that ran. */
let share = 0;

export function startSlowMotion(now: number): void {
  run.slowMotionAt = now;
}

/** The speed of the simulation: 1, or down to 0.3. */
export function timeScale(now: number): number {
  const returning = (now - (run.slowMotionAt ?? Number.NEGATIVE_INFINITY) - HOLD_MS) / RETURN_MS;
  if (returning >= 1) return 1;
  return returning < 0 ? SLOWEST : SLOWEST + (1 - SLOWEST) * returning;
}

/** Whether the step that is offered now runs; one call for each. */
export function isStepDue(now: number): boolean {
  const scale = timeScale(now);
  if (scale >= 0.999) {
    share = 0;
    return true;
  }
  share += scale;
  if (share < 1) return false;
  share--;
  return true;
}

/** How far the picture is between two steps, from the frame loop's own fraction. */
export function slowedFraction(fraction: number, now: number): number {
  const scale = timeScale(now);
  return scale >= 0.999 ? fraction : Math.min(1, share + fraction * scale);
}
