/** The simple shapes that hulls and turrets are made of, with texture coordinates measured in model units. */
import {
  BoxGeometry,
  type BufferAttribute,
  type BufferGeometry,
  CircleGeometry,
  CylinderGeometry,
  ExtrudeGeometry,
  LatheGeometry,
  Shape,
  SphereGeometry,
  TorusGeometry,
  Vector2,
} from "three";
import type { Shapes } from "./design";

/** How often the panel picture repeats along one model unit. */
const PANELS_PER_UNIT = 0.85;

const makers: { [T in keyof Shapes]: (args: Shapes[T], bevel?: number) => BufferGeometry } = {
  lathe([profile, sx, sy, segments = 32]) {
    const points = profile.map(([z, radius]) => new Vector2(Math.max(0.0001, radius), z));
    const geometry = new LatheGeometry(points, segments);
    const widest = Math.max(...profile.map(([, radius]) => radius));
    // Whole repeats round the body, so that the panels meet at the seam.
    const round = Math.max(1, Math.round(Math.PI * widest * (sx + sy) * PANELS_PER_UNIT));
    const { position, uv } = geometry.attributes as Record<string, BufferAttribute>;
    for (let i = 0; i < (uv?.count ?? 0); i++) {
      uv?.setXY(i, uv.getX(i) * round, (position?.getY(i) ?? 0) * PANELS_PER_UNIT);
    }
    return geometry.rotateX(Math.PI / 2).scale(sx, sy, 1);
  },

  plate([outline, thickness, taper = 0], bevel = 0) {
    const size = Math.max(0.002, bevel || 0.004);
    const geometry = new ExtrudeGeometry(new Shape(outline.map(([x, z]) => new Vector2(x, z))), {
      depth: thickness,
      bevelThickness: size,
      bevelSize: size,
      bevelSegments: 2,
      curveSegments: 1,
    });
    const uv = geometry.attributes.uv as BufferAttribute;
    for (let i = 0; i < uv.count; i++) uv.setXY(i, uv.getX(i) * PANELS_PER_UNIT, uv.getY(i) * PANELS_PER_UNIT);
    // The outline's plane becomes the ground: its y is the ship's z.
    geometry.translate(0, 0, -thickness / 2).rotateX(Math.PI / 2);
    if (taper) {
      const position = geometry.attributes.position as BufferAttribute;
      for (let i = 0; i < position.count; i++) {
        position.setY(i, position.getY(i) * Math.max(0.22, 1 - Math.abs(position.getX(i)) * taper));
      }
    }
    return geometry;
  },

  box: ([width, height, depth]) => new BoxGeometry(width, height, depth),
  cyl: ([front, back, length, segments = 24]) =>
    new CylinderGeometry(front, back, length, segments).rotateX(Math.PI / 2),
  torus: ([radius, tube, ringSegments = 40, tubeSegments = 10, arc = Math.PI * 2]) =>
    new TorusGeometry(radius, tube, tubeSegments, ringSegments, arc),
  disc: ([radius, segments = 32]) => new CircleGeometry(radius, segments),
  ellipsoid: ([ax, ay, az]) => new SphereGeometry(1, 24, 14).scale(ax, ay, az),
};

/** A new geometry of one shape; the bevel counts for plates only. */
export function makeShape<T extends keyof Shapes>(type: T, args: Shapes[T], bevel?: number): BufferGeometry {
  return makers[type](args, bevel);
}
