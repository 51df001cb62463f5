/** Keeps the ship above the deck, inside a rounded rectangle. */
import type { Vector3 } from "three";

const MOVEMENT_ZONE = {
  halfWidth: 14.5,
  halfLength: 15.1,
  /** Exponent of the superellipse: 2 is an ellipse, higher values are squarer. */
  shapePower: 2.6,
  /** Factor on the velocity at the edge: a soft push back. */
  softBounce: -0.08,
};

/** Moves a ship that has left the zone back to its edge. True if it had to. */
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
