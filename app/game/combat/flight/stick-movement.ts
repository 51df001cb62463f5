/** Movement input from a stick, on the screen or on a gamepad. While a stick is active, movement keys are ignored. */

import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { clamp01 } from "../../core/values/math";

interface StickMovement {
  /** −1 to 1, left to right, without the dead zone. */
  x: number;
  /** −1 to 1, forward to backward. */
  y: number;
  active: boolean;
}

declare module "../../core/services" {
  interface Services {
    __virizaTouchMovement: StickMovement;
  }
}

export const stickMovement: StickMovement = { x: 0, y: 0, active: false };

publish("__virizaTouchMovement", stickMovement);

interface Stick {
  /** Below this deflection the stick is ignored, 0 to 1. */
  deadZone: number;
  /** From this deflection on, the matching movement key counts as pressed. */
  keyThreshold: number;
}

export const THUMB_STICK: Stick = { deadZone: 0.12, keyThreshold: 0.2 };
export const PAD_STICK: Stick = { deadZone: 0.22, keyThreshold: 0.35 };

/** The stick in use. Releasing the other one changes nothing. */
let activeStick: Stick | null = null;

/** Takes a stick's deflection as movement input: (0, 0) is its centre, a length of 1 its edge. */
export function pushStick(stick: Stick, x: number, y: number): void {
  activeStick = stick;
  const { deadZone, keyThreshold } = stick;
  const length = Math.hypot(x, y);
  const strength = clamp01((length - deadZone) / (1 - deadZone));
  stickMovement.x = strength && (x / length) * strength;
  stickMovement.y = strength && (y / length) * strength;
  stickMovement.active = true;
  Object.assign(run.keys, { a: x < -keyThreshold, d: x > keyThreshold, w: y < -keyThreshold, s: y > keyThreshold });
}

export function releaseStick(stick: Stick): void {
  if (activeStick !== stick) return;
  activeStick = null;
  Object.assign(stickMovement, { x: 0, y: 0, active: false });
  Object.assign(run.keys, { a: false, d: false, w: false, s: false });
}
