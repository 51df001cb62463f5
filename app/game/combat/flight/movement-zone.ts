/** The part of the sky over the deck that the ship can reach: a rounded rectangle round the deck's centre. */
import type { Vector3 } from "three";

const MOVEMENT_ZONE = {
  halfWidth: 14.5,
  halfLength: 15.1,
  /** 2 would make it an ellipse; more makes it squarer. */
  shapePower: 2.6,
  /** What the rim leaves of the velocity: a soft push back. */
  softBounce: -0.08,
};

/** Pulls a ship that has left the zone back to its rim, toward the centre; true when it had to. */
export function clampToCarrierMovementZone(position: Vector3, velocity: Vector3): boolean {
  const { halfWidth, halfLength, shapePower, softBounce } = MOVEMENT_ZONE;
  const amount = (Math.abs(position.x) / halfWidth) ** shapePower + (Math.abs(position.z) / halfLength) ** shapePower;
  if (amount <= 1) return false;
  const scale = amount ** (1 / shapePower);
  position.x /= scale;
  position.z /= scale;
  velocity.multiplyScalar(softBounce);
  return true;
}
