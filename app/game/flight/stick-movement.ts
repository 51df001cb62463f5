/** The movement asked for by a stick, on the screen or on a gamepad. While it is active, keys do not count. */
import { publish } from "../core/services";

export interface StickMovement {
  /** −1 to 1, to the right, the dead zone taken off. */
  x: number;
  /** −1 to 1, toward the viewer. */
  y: number;
  active: boolean;
}

declare module "../core/services" {
  interface Services {
    __virizaTouchMovement: StickMovement;
  }
}

export const stickMovement: StickMovement = { x: 0, y: 0, active: false };

publish("__virizaTouchMovement", stickMovement);
