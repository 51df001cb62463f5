/** Builds the simple shapes that hulls and turrets are made of. Their UVs are in model units. */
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

/** Repeats of the panel texture per model unit. */
const PANELS_PER_UNIT = 0.85;

const builders: { [T in keyof Shapes]: (args: Shapes[T], bevel?: number) => BufferGeometry } = {
  lathe([profile, sx, sy, segments = 32]) {
    const points = profile.map(([z, radius]) => new Vector2(Math.max(0.0001, radius), z));
    const geometry = new LatheGeometry(points, segments);
    const widest = Math.max(...profile.map(([, radius]) => radius));
    // A whole number of repeats, so that the texture has no visible seam.
    const repeats = Math.max(1, Math.round(Math.PI * widest * (sx + sy) * PANELS_PER_UNIT));
    const { position, uv } = geometry.attributes as Record<string, BufferAttribute>;
    for (let i = 0; i < (uv?.count ?? 0); i++) {
      uv?.setXY(i, uv.getX(i) * repeats, (position?.getY(i) ?? 0) * PANELS_PER_UNIT);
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
    // Lay the outline flat: its y becomes the ship's z.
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

/** Creates a new geometry. Only plates use the bevel. */
export function makeShape<T extends keyof Shapes>(type: T, args: Shapes[T], bevel?: number): BufferGeometry {
  return builders[type](args, bevel);
}
