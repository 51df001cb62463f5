/** The model of a seeker: a dark flying trap with glowing edges. Two hooked jaws reach forward around its eye. */
import {
  type BufferGeometry,
  ConeGeometry,
  ExtrudeGeometry,
  Float32BufferAttribute,
  Shape,
  SphereGeometry,
  Vector2,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { addProjectileHalo, getProjectileFxGeometry } from "../../../engine/effects/shared-materials";
import { addMat, type EffectMesh, mesh, normMat } from "./kit";
import { dangerColor } from "./palette";
import { withAlpha } from "./shapes";

type Outline = readonly (readonly [x: number, z: number])[];

// All as seen from above, flying toward +z. Jaws and fins are the right ones.
const JAW: Outline = [
  [0.1, -0.2],
  [0.34, -0.26],
  [0.54, 0.04],
  [0.46, 0.36],
  [0.14, 0.62],
  [0.3, 0.26],
  [0.28, 0.04],
  [0.1, -0.02],
];
const FIN: Outline = [
  [0.08, -0.16],
  [0.26, -0.26],
  [0.36, -0.62],
  [0.08, -0.4],
];
const BODY: Outline = [
  [0, 0.16],
  [0.17, 0.04],
  [0.15, -0.36],
  [0, -0.44],
  [-0.15, -0.36],
  [-0.17, 0.04],
];

/** Of the eye and the light around a seeker. */
const GLOW = 0xffe4dc;

/** The brightness of a face by how far it faces up: dark plates, and bevels that glow. */
const glowOf = (up: number) => (up > 0.95 ? 0.05 : up > 0.2 ? 1 : 0.02);

/** A flat plate with bevelled edges, from `bottom` to `top`. */
function plate(outline: Outline, bottom: number, top: number, side = 1): BufferGeometry {
  const bevel = 0.035;
  const shape = new Shape(outline.map(([x, z]) => new Vector2(side * x, z)));
  const solid = new ExtrudeGeometry(shape, {
    depth: top - bottom - 2 * bevel,
    bevelThickness: bevel,
    bevelSize: bevel,
    bevelOffset: -bevel,
    bevelSegments: 1,
  });
  solid.rotateX(Math.PI / 2).translate(0, top - bevel, 0);
  const normals = solid.getAttribute("normal");
  const colors = Array.from({ length: normals.count }, (_, i) => Array(3).fill(glowOf(normals.getY(i))));
  return solid.setAttribute("color", new Float32BufferAttribute(colors.flat(), 3));
}

const hull = () =>
  getProjectileFxGeometry("seeker", () =>
    mergeGeometries([
      ...[1, -1].flatMap((side) => [plate(JAW, -0.06, 0.06, side), plate(FIN, -0.1, 0.02, side)]),
      plate(BODY, -0.12, 0.14),
    ]),
  );
const eye = () => getProjectileFxGeometry("seeker eye", () => new SphereGeometry(0.14, 12, 8));

/** Fades out toward its tip, which comes first in the cone's vertices. */
const flame = () =>
  getProjectileFxGeometry("seeker flame", () => {
    const sides = 8;
    const cone = new ConeGeometry(0.11, 1, sides, 1, true).translate(0, 0.5, 0).rotateX(-Math.PI / 2);
    return withAlpha(cone, (i) => (i <= sides ? 0 : 1));
  });

/** Returns the hull, with the eye, its glow and the flame as children. */
export function createSeeker(): EffectMesh {
  const plating = normMat(dangerColor("zone"), 1);
  plating.depthWrite = true;
  const seeker = mesh(hull(), plating);
  const exhaust = mesh(flame(), addMat(dangerColor("zone"), 1));
  exhaust.position.z = -0.4;
  const lens = mesh(eye(), normMat(GLOW, 1));
  lens.position.y = 0.1;
  seeker.add(lens, exhaust);
  // Below the hull, whose dark shape stands out against it. It is pale, because the boss and its shield are red, too.
  addProjectileHalo(seeker, GLOW, 1, 1).position.y = -0.3;
  seeker.scale.setScalar(1.2);
  return seeker;
}

/** Lets the light pulse and the flame flicker. `now` is in ms. */
export function animateSeeker({ children: [lens, exhaust, glow] }: EffectMesh, now: number): void {
  const pulse = Math.sin(0.012 * now);
  lens?.scale.setScalar(1 + 0.25 * pulse);
  glow?.scale.setScalar(2 + 0.4 * pulse);
  if (exhaust) exhaust.scale.z = 0.7 + 0.1 * Math.sin(0.05 * now);
}
