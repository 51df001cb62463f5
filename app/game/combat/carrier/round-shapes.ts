/** Helpers for shapes that go around the carrier. */
import {
  BufferGeometry,
  Float32BufferAttribute,
  InstancedMesh,
  LatheGeometry,
  type Material,
  Object3D,
  TorusGeometry,
  Vector2,
  Vector3,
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

/**
 * A box with bevelled edges. Its light changes smoothly across them, as on a rounded box, which has more than twice as
 * many triangles.
 */
export function bevelledBox(width: number, height: number, depth: number, bevel: number): BufferGeometry {
  const half = [width / 2, height / 2, depth / 2];
  const positions: number[] = [];
  const normals: number[] = [];
  // Three sides of the box meet in each corner, and each of them has its own vertex there. Bit n of the corner's number
  // is set if the corner is at the positive end of axis n.
  for (let corner = 0; corner < 8; corner++) {
    for (let side = 0; side < 3; side++) {
      for (const [axis, reach] of half.entries()) {
        const sign = corner & (1 << axis) ? 1 : -1;
        positions.push(sign * (axis === side ? reach : reach - bevel));
        normals.push(axis === side ? sign : 0);
      }
    }
  }

  const index: number[] = [];
  const [a, b, c] = [new Vector3(), new Vector3(), new Vector3()];
  const triangle = (...points: [number, number, number]) => {
    for (const [i, point] of [a, b, c].entries()) point.fromArray(positions, (points[i] as number) * 3);
    const facesOut = b.sub(a).cross(c.sub(a)).dot(a) > 0;
    index.push(...(facesOut ? points : points.reverse()));
  };
  const quad = (p: number, q: number, r: number, s: number) => {
    triangle(p, q, r);
    triangle(p, r, s);
  };
  for (let corner = 0; corner < 8; corner++) {
    const at = (side: number, change = 0) => (corner | change) * 3 + side;
    triangle(at(0), at(1), at(2));
    for (let side = 0; side < 3; side++) {
      const [next, last] = [(side + 1) % 3, (side + 2) % 3];
      const [along, u, v] = [1 << side, 1 << next, 1 << last];
      if (!(corner & (u | v))) quad(at(side), at(side, u), at(side, u | v), at(side, v));
      if (!(corner & along)) quad(at(next), at(next, along), at(last, along), at(last));
    }
  }
  return new BufferGeometry()
    .setIndex(index)
    .setAttribute("position", new Float32BufferAttribute(positions, 3))
    .setAttribute("normal", new Float32BufferAttribute(normals, 3));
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
