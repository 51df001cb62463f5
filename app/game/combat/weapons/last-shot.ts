/** What the guns worked on last, and the shot that they are being charged for. */

import { on } from "../../core/moments";
import type { CombatTarget } from "../../core/state/records";

export const lastShot = {
  lastTarget: null as CombatTarget | null,
  lastAt: Number.NEGATIVE_INFINITY,
  /** The pointer that holds a charge, and for how many ms of the fight. */
  press: null as { id: number; held: number } | null,
  /** 0 to 1. */
  charge: 0,
  chargeTarget: null as CombatTarget | null,
};

on("shotFired", ({ target }, now) => {
  lastShot.lastTarget = target;
  lastShot.lastAt = now;
});
