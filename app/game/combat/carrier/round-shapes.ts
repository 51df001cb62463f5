/** Helpers for shapes that go around the carrier. */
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

const FULL_CIRCLE = Math.PI * 2;

/** A lathe shape through points of radius and height, given from the outside inwards. */
export function latheShape(segments: number, ...points: [radius: number, height: number][]): BufferGeometry {
  return new LatheGeometry(points.map(([radius, height]) => new Vector2(radius, height)).reverse(), segments);
}

/** Several horizontal rings in one geometry. */
export function flatRings(tube: number, segments: number, ...rings: [radius: number, height: number][]) {
  return mergeGeometries(
    rings.map(([radius, height]) =>
      new TorusGeometry(radius, tube, 8, segments).rotateX(Math.PI / 2).translate(0, height, 0),
    ),
  );
}

const transform = new Object3D();

/** Copies of a part around the carrier, in one draw call. Its x axis follows the rim, its z axis points inwards. */
export function instancesAround<S extends BufferGeometry, M extends Material>(
  { count, radius, height, firstAngle = 0 }: { count: number; radius: number; height: number; firstAngle?: number },
  shape: S,
  material: M,
): InstancedMesh<S, M> {
  const mesh = new InstancedMesh(shape, material, count);
  // The ring is always in view, and culling would only test the bounds of a single part.
  mesh.frustumCulled = false;
  for (let i = 0; i < count; i++) {
    const angle = firstAngle + (i / count) * FULL_CIRCLE;
    transform.position.set(Math.cos(angle) * radius, height, Math.sin(angle) * radius);
    transform.rotation.y = -angle - Math.PI / 2;
    transform.updateMatrix();
    mesh.setMatrixAt(i, transform.matrix);
  }
  return mesh;
}
