/** Vibrates phones, if the pilot has that turned on. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { shooting } from "../../core/state/settings";

const MIN_INTERVAL_MS = 200;
/**
 * Minus infinity makes the time since the last vibration infinite, so the first call always passes
 * the interval check.
 */
let lastVibration = Number.NEGATIVE_INFINITY;

export function vibrate(ms: number): void {
  const now = clock.now();
  if (!shooting.vibrate || now - lastVibration < MIN_INTERVAL_MS) return;
  const isPhone = runtimeProfile.isMobile || matchMedia("(pointer: coarse)").matches;
  // Only an accepted vibration starts the 200 ms wait; a missing or refusing `navigator.vibrate`
  // leaves the time as it was.
  if (isPhone && navigator.vibrate?.(ms)) lastVibration = now;
}

exposeToConsole({ vibrate });
