/** The movement asked for by a stick, on the screen or on a gamepad. While it is active, keys do not count. */

import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { clamp01 } from "../../core/values/rounding";

export interface StickMovement {
  /** −1 to 1, to the right, the dead zone taken off. */
  x: number;
  /** −1 to 1, toward the viewer. */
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
  /** Shares of the full push: below the first nothing moves, from the second on a direction counts as pressed. */
  deadZone: number;
  keyFrom: number;
}

export const THUMB_STICK: Stick = { deadZone: 0.12, keyFrom: 0.2 };
export const PAD_STICK: Stick = { deadZone: 0.22, keyFrom: 0.35 };

/** The stick that moves the ship now. Another one that is let go changes nothing. */
let steering: Stick | null = null;

/** Moves the ship by a stick's place: (0, 0) is its centre, 1 its rim. */
export function pushStick(stick: Stick, x: number, y: number): void {
  steering = stick;
  const { deadZone, keyFrom } = stick;
  const length = Math.hypot(x, y);
  const strength = clamp01((length - deadZone) / (1 - deadZone));
  stickMovement.x = strength && (x / length) * strength;
  stickMovement.y = strength && (y / length) * strength;
  stickMovement.active = true;
  Object.assign(run.keys, { a: x < -keyFrom, d: x > keyFrom, w: y < -keyFrom, s: y > keyFrom });
}

export function releaseStick(stick: Stick): void {
  if (steering !== stick) return;
  steering = null;
  Object.assign(stickMovement, { x: 0, y: 0, active: false });
  Object.assign(run.keys, { a: false, d: false, w: false, s: false });
}
