/** Lets scenery that is not moved in every frame keep its pace. */
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";

/** A meter for one moving thing: each call says how many steps' lengths have passed since the last, at most 12. */
export function frameScaleOf(): (now: number) => number {
  let last = 0;
  return (now) => {
    const passed = last === 0 ? SIMULATION_STEP_MS : now - last;
    last = now;
    return Math.min(12, Math.max(0, passed / SIMULATION_STEP_MS));
  };
}
