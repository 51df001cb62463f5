/** The phone trembles with the heavy guns, if the pilot likes it. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { shooting } from "../../core/state/settings";

const VIBRATION_GAP_MS = 200;
let lastVibration = Number.NEGATIVE_INFINITY;

/** Lets the phone tremble for so many ms, if the pilot likes it. */
export function vibrate(ms: number): void {
  const now = clock.now();
  if (!shooting.vibrate || now - lastVibration < VIBRATION_GAP_MS) return;
  const isPhone = runtimeProfile.isMobile || matchMedia("(pointer: coarse)").matches;
  if (isPhone && navigator.vibrate?.(ms)) lastVibration = now;
}

exposeToConsole({ vibrate });
