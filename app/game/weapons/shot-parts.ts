/** The shapes and paints that all looks of shots are made of. They are shared by all shots, and nothing frees them. */
import {
  BoxGeometry,
  type BufferGeometry,
  ConeGeometry,
  CylinderGeometry,
  type Group,
  IcosahedronGeometry,
  Mesh,
  MeshBasicMaterial,
  OctahedronGeometry,
  SphereGeometry,
  TorusGeometry,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { lightOf } from "../core/light-colour";
import { ops } from "../core/operations";
import { keepAlive } from "../scene/shared-marks";

/** Four fins round the body, each one unit high, from the axis 1.5 units off. */
function fins(): BufferGeometry {
  return mergeGeometries(
    [45, 135, 225, 315].map((degrees) =>
      new BoxGeometry(0.25, 2.2, 2.2).translate(0, 1.5, 0).rotateZ((degrees * Math.PI) / 180),
    ),
  ) as BufferGeometry;
}

/** All of unit size; what has an axis lies along +z, the way that shots fly. */
const SHAPES = {
  rod: () => new CylinderGeometry(1, 1, 1, 10).rotateX(Math.PI / 2),
  cone: () => new ConeGeometry(1, 1, 10).rotateX(Math.PI / 2),
  tri: () => new ConeGeometry(1, 1, 3).rotateX(Math.PI / 2),
  cone6: () => new ConeGeometry(1, 1, 6).rotateX(Math.PI / 2),
  /** Points backwards. */
  flame: () => new ConeGeometry(1, 1, 10, 1, true).rotateX(-Math.PI / 2),
  ball: () => new SphereGeometry(1, 12, 8),
  gem: () => new OctahedronGeometry(),
  star: () => new IcosahedronGeometry(),
  ring: () => new TorusGeometry(1, 0.18, 6, 20),
  box: () => new BoxGeometry(),
  fins,
} satisfies Record<string, () => BufferGeometry>;

export type PartShape = keyof typeof SHAPES;

const paints = new Map<string, MeshBasicMaterial>();

/** Paint, not light: a shot must keep its gun's colour over a bright deck. */
function paint(color: number, opacity: number): MeshBasicMaterial {
  const key = `${color}:${opacity}`;
  let material = paints.get(key);
  if (!material) {
    const isClear = opacity < 1;
    const look = { opacity, transparent: isClear, depthWrite: !isClear, toneMapped: false };
    material = new MeshBasicMaterial({ color: lightOf(color), ...look });
    paints.set(key, keepAlive(material));
  }
  return material;
}

/** One part of a look: its shape, colour, opacity, extent on each axis, place along the way; and to its side, turned so far. */
export type ShotPart = readonly [
  shape: PartShape,
  color: number,
  opacity: number,
  extent: readonly [number, number, number],
  z?: number,
  aside?: readonly [x: number, turn: number],
];

export function addParts(group: Group, parts: readonly ShotPart[]): void {
  for (const [shape, color, opacity, extent, z = 0, [x, turn] = [0, 0]] of parts) {
    const part = new Mesh(ops.getProjectileFxGeometry(`shot:${shape}`, SHAPES[shape]), paint(color, opacity));
    part.scale.set(...extent);
    part.position.set(x, 0, z);
    part.rotation.y = turn;
    group.add(part);
  }
}
