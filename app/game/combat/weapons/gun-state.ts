/** What the guns fired at last, and the state of a charging shot. */

import { on } from "../../core/moments";
import type { CombatTarget } from "../../core/state/records";

export const gunState = {
  lastTarget: null as CombatTarget | null,
  lastAt: Number.NEGATIVE_INFINITY,
  /** The pointer that holds the fire button, and for how long, in ms of simulated time. */
  press: null as { id: number; held: number } | null,
  /** 0 to 1. */
  charge: 0,
  chargeTarget: null as CombatTarget | null,
};

on("shotFired", ({ target }, now) => {
  gunState.lastTarget = target;
  gunState.lastAt = now;
});
