/** Keeps the speed of scenery constant, although it isn't updated in every frame. */
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";

/** Creates a function that returns the time since its last call, in simulation steps, at most 12. */
export function createFrameScale(): (now: number) => number {
  let last = 0;
  return (now) => {
    const elapsed = last === 0 ? SIMULATION_STEP_MS : now - last;
    last = now;
    return Math.min(12, Math.max(0, elapsed / SIMULATION_STEP_MS));
  };
}
