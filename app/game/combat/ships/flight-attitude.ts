/**
 * How a ship lies in its flight. The group turns toward where it flies, and
 * only about the vertical axis; bank and pitch are kept for the hull, which
 * turns about its own middle. Positive roll lowers the right side, positive
 * pitch the nose.
 */
import type { Group, Vector3 } from "three";
import { clock } from "../../core/loop/clock";
import { define } from "../../core/operations";
import { clamp, shortTurn } from "../../core/values/rounding";

declare module "../../core/operations" {
  interface Operations {
    /** One step of a ship's heading, bank and pitch, by its velocity per step. */
    animateShipFlight(ship: Group, velocity: Vector3, maxSpeed: number): void;
  }
}

/** Stands under `flight` in the ship group's user data. */
export interface FlightState {
  roll: number;
  pitch: number;
  /** Heading from +z toward +x. */
  yaw: number;
  /** The last step's velocity. */
  prev: Vector3;
}

/** Slower than this the heading holds, in units per step. */
const LEAST_SPEED = 0.012;

let dodgeEndsAt = 0;

/** While a dodge plays, the heading holds and the hull levels its own bank. */
export function holdAttitudeUntil(time: number): void {
  dodgeEndsAt = time;
}

define("animateShipFlight", (ship, velocity) => {
  ship.userData.flight ??= { roll: 0, pitch: 0, yaw: ship.rotation.y, prev: velocity.clone() };
  const flight = ship.userData.flight as FlightState;
  const dodging = clock.now() < dodgeEndsAt;

  let yawRate = 0;
  if (velocity.length() > LEAST_SPEED && !dodging) {
    const gap = Math.atan2(velocity.x, velocity.z) - flight.yaw;
    yawRate = clamp(shortTurn(gap) * 0.16, -0.11, 0.11);
    flight.yaw += yawRate;
  }
  const forwardX = Math.sin(flight.yaw);
  const forwardZ = Math.cos(flight.yaw);
  const forwardAcceleration = (velocity.x - flight.prev.x) * forwardX + (velocity.z - flight.prev.z) * forwardZ;
  const sideVelocity = velocity.x * forwardZ - velocity.z * forwardX;
  flight.prev.copy(velocity);

  const roll = dodging ? 0 : clamp(-yawRate * 5 - sideVelocity * 1.8, -0.45, 0.45);
  const pitch = dodging ? 0 : clamp(-forwardAcceleration * 5, -0.12, 0.1);
  flight.roll += (roll - flight.roll) * 0.12;
  flight.pitch += (pitch - flight.pitch) * 0.1;
  ship.rotation.set(0, flight.yaw, 0, "YXZ");
});
