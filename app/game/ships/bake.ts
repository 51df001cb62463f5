/** Bakes a design: all its parts of one material become one geometry, which every ship of that design shares. */
import {
  type BufferAttribute,
  BufferGeometry,
  Euler,
  Float32BufferAttribute,
  Matrix3,
  Matrix4,
  Quaternion,
  Uint16BufferAttribute,
  Uint32BufferAttribute,
  Vector3,
} from "three";
import { keepAlive } from "../scene/shared-marks";
import type { PartOptions, PartRow, Placing, ShipDesign, Surface } from "./design";
import { makeShape } from "./shapes";

/** Materials that no design names: the rings of the nozzles and their glow. */
export const NOZZLE_RING = "__ring";
export const NOZZLE_CORE = "__core";

export interface Nozzle {
  /** The middle of the exit. */
  position: readonly [number, number, number];
  radius: number;
  color: number;
}

export interface BakedDesign {
  /** Geometries by material, in the order in which the parts first used them. */
  geos: Map<string, BufferGeometry>;
  /** The parts that do not turn with a turret's head. */
  base: Map<string, BufferGeometry>;
  /** The parts that slide back with its barrels. */
  barrel: Map<string, BufferGeometry>;
  engines: Nozzle[];
  /** The materials of the design's lights. */
  lights: Record<string, Surface>;
}

const placing = new Matrix4();
const normalTurn = new Matrix3();
const flip = new Matrix4().makeScale(-1, 1, 1);
const position = new Vector3();
const turn = new Quaternion();
const angles = new Euler();
const size = new Vector3();
const point = new Vector3();

class Bucket {
  positions: number[] = [];
  normals: number[] = [];
  uvs: number[] = [];
  indices: number[] = [];

  add(geometry: BufferGeometry, matrix: Matrix4): void {
    const { position, normal, uv } = geometry.attributes as Record<string, BufferAttribute | undefined>;
    if (!position || !normal) return;
    const first = this.positions.length / 3;
    normalTurn.getNormalMatrix(matrix);
    for (let i = 0; i < position.count; i++) {
      point.fromBufferAttribute(position, i).applyMatrix4(matrix);
      this.positions.push(point.x, point.y, point.z);
      point.fromBufferAttribute(normal, i).applyMatrix3(normalTurn).normalize();
      this.normals.push(point.x, point.y, point.z);
      this.uvs.push(uv?.getX(i) ?? 0, uv?.getY(i) ?? 0);
    }
    const index = geometry.index;
    const count = index?.count ?? position.count;
    const vertex = (i: number) => first + (index ? index.getX(i) : i);
    // A mirrored triangle runs the other way round, so that its face still looks outward.
    const mirrored = matrix.determinant() < 0;
    for (let i = 0; i < count; i += 3) {
      this.indices.push(vertex(i), vertex(mirrored ? i + 2 : i + 1), vertex(mirrored ? i + 1 : i + 2));
    }
  }

  build(): BufferGeometry {
    const geometry = new BufferGeometry();
    geometry.setAttribute("position", new Float32BufferAttribute(this.positions, 3));
    geometry.setAttribute("normal", new Float32BufferAttribute(this.normals, 3));
    geometry.setAttribute("uv", new Float32BufferAttribute(this.uvs, 2));
    const Index = this.positions.length / 3 > 65_535 ? Uint32BufferAttribute : Uint16BufferAttribute;
    geometry.setIndex(new Index(this.indices, 1));
    geometry.computeBoundingSphere();
    return keepAlive(geometry);
  }
}

class Baker {
  buckets = new Map<string, Bucket>();

  add(key: string, geometry: BufferGeometry, { p, r, s }: Placing = {}, mirror = false): void {
    position.set(...(p ?? [0, 0, 0]));
    turn.setFromEuler(angles.set(...(r ?? [0, 0, 0]), "XYZ"));
    size.set(...(s ?? [1, 1, 1]));
    placing.compose(position, turn, size);
    if (mirror) placing.premultiply(flip);
    let bucket = this.buckets.get(key);
    if (!bucket) {
      bucket = new Bucket();
      this.buckets.set(key, bucket);
    }
    bucket.add(geometry, placing);
  }

  build(): Map<string, BufferGeometry> {
    return new Map([...this.buckets].map(([key, bucket]) => [key, bucket.build()]));
  }
}

/** All parts of a design as shared geometries, with the places of its nozzles. */
export function bakeSpec(spec: Pick<ShipDesign, "parts">): BakedDesign {
  const main = new Baker();
  const base = new Baker();
  const barrel = new Baker();
  const engines: Nozzle[] = [];
  const lights: Record<string, Surface> = {};

  for (const part of spec.parts) {
    const options: PartOptions = part[3] ?? {};
    const baker = options.t === "base" ? base : options.g === "barrel" ? barrel : main;
    if (part[0] === "engine") {
      const [x, y, z] = options.p ?? [0, 0, 0];
      engines.push(addEngine(baker, part[1], x, y, z));
      if (options.m) engines.push(addEngine(baker, part[1], -x, y, z));
      continue;
    }
    const [key, shape] = part[0] === "light" ? lamp(part, lights) : [part[2], shapeOf(part)];
    baker.add(key, shape, options);
    if (options.m) baker.add(key, shape, options, true);
    shape.dispose();
  }
  return { geos: main.build(), base: base.build(), barrel: barrel.build(), engines, lights };
}

function shapeOf(part: Exclude<PartRow, { 0: "light" | "engine" }>): BufferGeometry {
  return makeShape(part[0], part[1], part[3]?.b);
}

/** Lamps of one colour share a material. */
function lamp(part: Extract<PartRow, { 0: "light" }>, lights: Record<string, Surface>): [string, BufferGeometry] {
  const [color, lampSize] = part[1];
  const key = `__light${color.toString(16)}`;
  lights[key] = [color, 0, 0.4, "neon"];
  return [key, makeShape("ellipsoid", [0.18 * lampSize, 0.18 * lampSize, 0.18 * lampSize])];
}

/** A shell that is open to the rear, a ring round its mouth and a glow inside. */
function addEngine(
  baker: Baker,
  [length, radius, surface, color]: readonly [number, number, string, number],
  x: number,
  y: number,
  z: number,
): Nozzle {
  const exit = z - length / 2;
  const shell = makeShape("lathe", [
    [
      [-length / 2, 0.78 * radius],
      [-length / 2 + 0.04, 0.95 * radius],
      [-0.2 * length, radius],
      [0.25 * length, 0.92 * radius],
      [length / 2, 0.45 * radius],
      [length / 2 + 0.001, 0],
    ],
    1,
    1,
    24,
  ]);
  const ring = makeShape("torus", [0.8 * radius, 0.12 * radius, 28, 8]);
  const glow = makeShape("disc", [0.72 * radius, 24]);
  baker.add(surface, shell, { p: [x, y, z] });
  baker.add(NOZZLE_RING, ring, { p: [x, y, exit] });
  baker.add(NOZZLE_CORE, glow, { p: [x, y, exit - 0.006], r: [0, Math.PI, 0] });
  for (const shape of [shell, ring, glow]) shape.dispose();
  return { position: [x, y, exit], radius, color };
}
