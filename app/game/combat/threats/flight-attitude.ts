/**
 * The pilot's ship turns, banks and pitches with its flight. The group only yaws, toward where it flies; roll and pitch
 * are stored for the hull, which rotates about its own centre. Positive roll lowers the right side, positive pitch the
 * nose.
 */
import type { Group, Vector3 } from "three";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { clamp, wrapAngle } from "../../core/values/math";

/** Stored as `flight` in the ship group's user data. */
export interface FlightState {
  roll: number;
  pitch: number;
  /** Heading from +z toward +x. */
  yaw: number;
  /** The last step's velocity. */
  prev: Vector3;
}

/** Below this speed the heading stays, in units per step. */
const MIN_TURN_SPEED = 0.012;

let dodgeEndsAt = 0;

/** While a dodge animation plays, the heading stays and the hull levels out. */
export function holdAttitudeUntil(time: number): void {
  dodgeEndsAt = time;
}

/** One step of a ship's heading, roll and pitch; the velocity is in units per step. */
export function animateShipFlight(ship: Group, velocity: Vector3): void {
  ship.userData.flight ??= { roll: 0, pitch: 0, yaw: ship.rotation.y, prev: velocity.clone() };
  const flight = ship.userData.flight as FlightState;
  const dodging = clock.now() < dodgeEndsAt;

  let yawRate = 0;
  if (velocity.length() > MIN_TURN_SPEED && !dodging) {
    const gap = Math.atan2(velocity.x, velocity.z) - flight.yaw;
    yawRate = clamp(wrapAngle(gap) * 0.16, -0.11, 0.11);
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
}

exposeToConsole({ animateShipFlight });
