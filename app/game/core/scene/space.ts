/** Places and directions that every room asks for. */
import { type Object3D, Quaternion, Vector3, type Vector3Like } from "three";
import { exposeToConsole } from "../console-names";
import { clock } from "../loop/clock";
import { define } from "../operations";
import type { CombatTarget } from "../state/records";
import { stage } from "../state/stage";
import { SHIP_SEEN_HEIGHT } from "../tables/constants";
import { random } from "../values/random";

declare module "../operations" {
  interface Operations {
    /** A spot spread evenly over a disc round the deck's centre. */
    randomPointInCircle(radius: number): { x: number; z: number };
  }
}

const FORWARD = new Vector3(0, 0, 1);
const direction = new Vector3();
const turn = new Quaternion();
const spin = new Quaternion();
const seen = new Vector3();
/** From the middle of a hull to just over its back, where it hides no light from the camera. */
const HULL_BACK = 0.4;

/**
 * Where the pilot's ship is seen: its hull hovers over the place at which it is counted. What flashes, sparks or smokes
 * on the ship does so here. The vector holds until the next call.
 */
export function shipSeenAt(): Vector3 {
  seen.copy(stage.player.position).y += SHIP_SEEN_HEIGHT + HULL_BACK;
  return seen;
}

/** False for an enemy ship that is still on its way. Until it is there, nothing touches it, hits it or aims at it. */
export function hasArrived(target: CombatTarget): boolean {
  return target.type !== undefined || target.arrivesAt === 0 || !(clock.now() < target.arrivesAt);
}

define("randomPointInCircle", spotInCircle);

/** A point of exactly this circle, where the deck's own width must not widen it. */
export function spotInCircle(radius: number): { x: number; z: number } {
  const angle = random() * Math.PI * 2;
  const distance = radius * Math.sqrt(random());
  return { x: Math.cos(angle) * distance, z: Math.sin(angle) * distance };
}

/** Turns an object's +z along a velocity, then rolls it about its own z. */
export function alignMeshToVelocity(mesh: Object3D, velocity: Vector3Like, roll = 0): void {
  if (!mesh || !velocity || direction.copy(velocity).lengthSq() <= 1e-6) return;
  turn.setFromUnitVectors(FORWARD, direction.normalize()).multiply(spin.setFromAxisAngle(FORWARD, roll));
  mesh.quaternion.copy(turn); // once: each write to an object's own one also works out its angles
}

exposeToConsole({ alignMeshToVelocity });
