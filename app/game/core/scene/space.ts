/** Positions and directions on the field. */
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
    /** A random point on a disc around the centre of the deck. The carrier model widens it to the deck's real size. */
    randomPointInCircle(radius: number): { x: number; z: number };
  }
}

const FORWARD = new Vector3(0, 0, 1);
const direction = new Vector3();
const rotation = new Quaternion();
const rollRotation = new Quaternion();
const hullPosition = new Vector3();
/** From the middle of a hull to just above it, where it doesn't hide effects from the camera. */
const ABOVE_HULL = 0.4;

/**
 * The position for effects on the player's ship. Its hull hovers above `stage.player.position`, which counts for hits.
 * The result is only valid until the next call.
 */
export function visibleShipPosition(): Vector3 {
  hullPosition.copy(stage.player.position).y += SHIP_SEEN_HEIGHT + ABOVE_HULL;
  return hullPosition;
}

/** False for an enemy that is still arriving. Until then it can't be hit, touched or targeted. */
export function hasArrived(target: CombatTarget): boolean {
  return target.type !== undefined || target.arrivesAt === 0 || !(clock.now() < target.arrivesAt);
}

define("randomPointInCircle", randomPointOnDisc);

/** Like `ops.randomPointInCircle`, but exactly within this radius. */
export function randomPointOnDisc(radius: number): { x: number; z: number } {
  const angle = random() * Math.PI * 2;
  const distance = radius * Math.sqrt(random());
  return { x: Math.cos(angle) * distance, z: Math.sin(angle) * distance };
}

/** Points an object's +z along a velocity, then rolls it around that axis. */
export function alignMeshToVelocity(mesh: Object3D, velocity: Vector3Like, roll = 0): void {
  if (!mesh || !velocity || direction.copy(velocity).lengthSq() <= 1e-6) return;
  rotation.setFromUnitVectors(FORWARD, direction.normalize()).multiply(rollRotation.setFromAxisAngle(FORWARD, roll));
  mesh.quaternion.copy(rotation); // a single write, because each one also updates the Euler angles
}

exposeToConsole({ alignMeshToVelocity });
