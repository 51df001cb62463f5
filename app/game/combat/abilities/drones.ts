/** The mining drones' mesh: a faceted core in a ring, with three arms. */
import {
  ConeGeometry,
  Matrix4,
  MeshStandardMaterial,
  OctahedronGeometry,
  Quaternion,
  TorusGeometry,
  Vector3,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { MeshBatch } from "../../engine/effects/mesh-batch";

/**
 * Builds the drone once as a single merged shape and draws up to three copies through one batch.
 * `showDrone` writes a copy for the current frame, so it has to be called again in each frame in
 * which the drone should be seen.
 */
const SIZE = 1.9;

/**
 * Merging needs geometries that are either all indexed or all not. The octahedron has no index, so
 * the others drop theirs.
 */
const shape = mergeGeometries([
  new OctahedronGeometry(0.2).scale(1, 0.75, 1),
  new TorusGeometry(0.32, 0.035, 8, 32).rotateX(Math.PI / 2).toNonIndexed(),
  ...[0, 1, 2].map((arm) =>
    new ConeGeometry(0.07, 0.24, 5)
      .rotateX(Math.PI / 2)
      .translate(0, 0, 0.36)
      .rotateY((arm * 2 * Math.PI) / 3)
      .toNonIndexed(),
  ),
]);
const metal = new MeshStandardMaterial({
  color: 0x8f8672,
  emissive: 0xffb03a,
  emissiveIntensity: 0.22,
  metalness: 0.7,
  roughness: 0.35,
  flatShading: true,
});

const drones = new MeshBatch("abilityDrones", shape, metal, 3);

/**
 * Reused between calls, so that drawing creates no new objects.
 */
const place = new Matrix4();
const turn = new Quaternion();
const scale = new Vector3();
const UP = new Vector3(0, 1, 0);

/** Draws a drone in this frame. */
export function showDrone(at: Vector3, size: number, angle: number): void {
  drones.write(place.compose(at, turn.setFromAxisAngle(UP, angle), scale.setScalar(SIZE * size)));
}
