/**
 * Building blocks for the looks of shots. Their geometries and materials are shared by all shots and never disposed.
 */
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
import { linearColor } from "../../core/scene/linear-colour";
import { getOrCreate } from "../../core/values/maps";
import { getProjectileFxGeometry } from "../../engine/effects/shared-materials";
import { keepAlive } from "../../engine/scene/shared-resources";

/** Four fins around the body. */
function fins(): BufferGeometry {
  return mergeGeometries(
    [45, 135, 225, 315].map((degrees) =>
      new BoxGeometry(0.25, 2.2, 2.2).translate(0, 1.5, 0).rotateZ((degrees * Math.PI) / 180),
    ),
  ) as BufferGeometry;
}

/** All have unit size. Shapes with an axis point along +z, the direction in which shots fly. */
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

type PartShape = keyof typeof SHAPES;

/**
 * 1 is a solid colour, a lower number a glow of that opacity, and "light" a glow of full opacity. Two numbers make it
 * metal, which is lit by the scene's lights.
 */
type Finish = number | "light" | readonly [metalness: number, roughness: number];

const materials = new Map<string, MeshBasicMaterial | MeshStandardMaterial>();

function sharedMaterial(color: number, finish: Finish): MeshBasicMaterial | MeshStandardMaterial {
  return getOrCreate(materials, `${color}:${finish}`, () => keepAlive(createMaterial(color, finish)));
}

function createMaterial(tone: number, finish: Finish): MeshBasicMaterial | MeshStandardMaterial {
  // Low quality uses solid colours instead of metal, which saves a shader.
  if (typeof finish === "object" && ops.getGraphicsQuality() !== "low") {
    const [metalness, roughness] = finish;
    // The colour isn't converted: metal only reflects the dark sky, and would look black in a darker colour.
    return new MeshStandardMaterial({ color: tone, metalness, roughness });
  }
  const color = linearColor(tone);
  if (finish === 1 || typeof finish === "object") return new MeshBasicMaterial({ color, toneMapped: false });
  const light = { transparent: true, depthWrite: false, blending: AdditiveBlending, toneMapped: false } as const;
  return new MeshBasicMaterial({ color, ...light, opacity: finish === "light" ? 1 : finish });
}

/** One part of a shot: `z` is its position along the flight direction, `aside` its offset and rotation to the side. */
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
    const part = new Mesh(getProjectileFxGeometry(`shot:${shape}`, SHAPES[shape]), sharedMaterial(color, finish));
    part.scale.set(...extent);
    part.position.set(x, 0, z);
    part.rotation.y = turn;
    group.add(part);
  }
}
