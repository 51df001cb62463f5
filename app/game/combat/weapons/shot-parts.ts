/** The shapes and paints that all looks of shots are made of. They are shared by all shots, and nothing frees them. */
import {
  AdditiveBlending,
  BoxGeometry,
  type BufferGeometry,
  ConeGeometry,
  CylinderGeometry,
  type Group,
  IcosahedronGeometry,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  OctahedronGeometry,
  SphereGeometry,
  TorusGeometry,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { ops } from "../../core/operations";
import { lightOf } from "../../core/scene/light-colour";
import { getProjectileFxGeometry } from "../../engine/effects/shared-looks";
import { keepAlive } from "../../engine/scene/shared-marks";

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
  rod: () => new CylinderGeometry(1, 1, 1, 12).rotateX(Math.PI / 2),
  cone: () => new ConeGeometry(1, 1, 12).rotateX(Math.PI / 2),
  tri: () => new ConeGeometry(1, 1, 3).rotateX(Math.PI / 2),
  cone6: () => new ConeGeometry(1, 1, 6).rotateX(Math.PI / 2),
  /** Points backwards. */
  flame: () => new ConeGeometry(1, 1, 12).rotateX(-Math.PI / 2),
  ball: () => new SphereGeometry(1, 12, 8),
  gem: () => new OctahedronGeometry(),
  star: () => new IcosahedronGeometry(),
  ring: () => new TorusGeometry(1, 0.22, 6, 18),
  box: () => new BoxGeometry(),
  fins,
} satisfies Record<string, () => BufferGeometry>;

export type PartShape = keyof typeof SHAPES;

/** Solid paint, 1; light of a strength below 1, or with all its strength; or metal, which the lamps of the scene light. */
type Finish = number | "light" | readonly [metalness: number, roughness: number];

const paints = new Map<string, MeshBasicMaterial | MeshStandardMaterial>();

function paint(color: number, finish: Finish): MeshBasicMaterial | MeshStandardMaterial {
  const key = `${color}:${finish}`;
  let material = paints.get(key);
  if (!material) {
    material = keepAlive(mix(color, finish));
    paints.set(key, material);
  }
  return material;
}

function mix(tone: number, finish: Finish): MeshBasicMaterial | MeshStandardMaterial {
  // Low quality has paint in place of metal, and no shaders to make for it.
  if (typeof finish === "object" && ops.getGraphicsQuality() !== "low") {
    const [metalness, roughness] = finish;
    // Metal has only the dark sky to mirror: in a darker tone it would be black.
    return new MeshStandardMaterial({ color: tone, metalness, roughness });
  }
  const color = lightOf(tone);
  if (finish === 1 || typeof finish === "object") return new MeshBasicMaterial({ color, toneMapped: false });
  const light = { transparent: true, depthWrite: false, blending: AdditiveBlending, toneMapped: false } as const;
  return new MeshBasicMaterial({ color, ...light, opacity: finish === "light" ? 1 : finish });
}

/** One part of a look: its shape, colour, finish, extent on each axis, place along the way; and to its side, turned so far. */
export type ShotPart = readonly [
  shape: PartShape,
  color: number,
  finish: Finish,
  extent: readonly [number, number, number],
  z?: number,
  aside?: readonly [x: number, turn: number],
];

export function addParts(group: Group, parts: readonly ShotPart[]): void {
  for (const [shape, color, finish, extent, z = 0, [x, turn] = [0, 0]] of parts) {
    const part = new Mesh(getProjectileFxGeometry(`shot:${shape}`, SHAPES[shape]), paint(color, finish));
    part.scale.set(...extent);
    part.position.set(x, 0, z);
    part.rotation.y = turn;
    group.add(part);
  }
}
