/** Shapes that go round the carrier. */
import {
  type BufferGeometry,
  InstancedMesh,
  LatheGeometry,
  type Material,
  Object3D,
  TorusGeometry,
  Vector2,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";

const TURN = Math.PI * 2;

/** A surface of revolution through points of radius and height, from the outside inwards. */
export function profile(segments: number, ...points: [radius: number, height: number][]): BufferGeometry {
  return new LatheGeometry(points.map(([radius, height]) => new Vector2(radius, height)).reverse(), segments);
}

/** Lying rings in one shape. */
export function flatRings(tube: number, segments: number, ...rings: [radius: number, height: number][]) {
  return mergeGeometries(
    rings.map(([radius, height]) =>
      new TorusGeometry(radius, tube, 8, segments).rotateX(Math.PI / 2).translate(0, height, 0),
    ),
  );
}

const place = new Object3D();

/** Equal parts evenly round the carrier, their x side along the rim and their z side inwards, in one draw. */
export function placedAround<S extends BufferGeometry, M extends Material>(
  { count, radius, height, firstAngle = 0 }: { count: number; radius: number; height: number; firstAngle?: number },
  shape: S,
  material: M,
): InstancedMesh<S, M> {
  const mesh = new InstancedMesh(shape, material, count);
  // The ring is always in view, and its bounds would be those of one part.
  mesh.frustumCulled = false;
  for (let i = 0; i < count; i++) {
    const angle = firstAngle + (i / count) * TURN;
    place.position.set(Math.cos(angle) * radius, height, Math.sin(angle) * radius);
    place.rotation.y = -angle - Math.PI / 2;
    place.updateMatrix();
    mesh.setMatrixAt(i, place.matrix);
  }
  return mesh;
}
