/** The phone trembles with the heavy guns, if the pilot likes it. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { clock } from "../../core/loop/clock";
import { define } from "../../core/operations";
import { shooting } from "../../core/state/settings";

declare module "../../core/operations" {
  interface Operations {
    /** Lets the phone tremble for so many ms, if the pilot likes it. */
    vibrate(ms: number): void;
  }
}

const VIBRATION_GAP_MS = 200;
let lastVibration = Number.NEGATIVE_INFINITY;

define("vibrate", (ms) => {
  const now = clock.now();
  if (!shooting.vibrate || now - lastVibration < VIBRATION_GAP_MS) return;
  const isPhone = runtimeProfile.isMobile || matchMedia("(pointer: coarse)").matches;
  if (isPhone && navigator.vibrate?.(ms)) lastVibration = now;
});
