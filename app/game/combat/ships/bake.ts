/** Bakes a design: merges all parts of one material into one geometry, which every ship of that design shares. */
import { BufferAttribute, BufferGeometry, Euler, Matrix3, Matrix4, Quaternion, Vector3 } from "three";
import { keepAlive } from "../../engine/scene/shared-resources";
import type { PartOptions, PartRow, Placement, ShipDesign, Surface } from "./design";
import { makeShape } from "./shapes";

/** Materials that designs don't declare: the rings of the nozzles and their glow. */
export const NOZZLE_RING = "__ring";
export const NOZZLE_CORE = "__core";

interface Nozzle {
  /** The centre of the opening. */
  position: readonly [number, number, number];
  radius: number;
  color: number;
}

interface BakedDesign {
  /** Geometries by material, in order of first use. */
  geos: Map<string, BufferGeometry>;
  /** The parts of a turret's base. */
  base: Map<string, BufferGeometry>;
  /** The parts that recoil with a turret's barrels. */
  barrel: Map<string, BufferGeometry>;
  engines: Nozzle[];
  /** The materials of the design's lights. */
  lights: Record<string, Surface>;
}

const position = new Vector3();
const turn = new Quaternion();
const angles = new Euler();
const size = new Vector3();
const flip = new Matrix4().makeScale(-1, 1, 1);

function matrixOf({ p, r, s }: Placement, mirror: boolean): Matrix4 {
  position.set(...(p ?? [0, 0, 0]));
  turn.setFromEuler(angles.set(...(r ?? [0, 0, 0]), "XYZ"));
  size.set(...(s ?? [1, 1, 1]));
  const matrix = new Matrix4().compose(position, turn, size);
  return mirror ? matrix.premultiply(flip) : matrix;
}

/** Collects shapes by material, then merges them straight into the final vertex arrays. */
class Baker {
  private pieces = new Map<string, { shape: BufferGeometry; matrix: Matrix4 }[]>();

  add(key: string, shape: BufferGeometry, placement: Placement = {}, mirror = false): void {
    const piece = { shape, matrix: matrixOf(placement, mirror) };
    const known = this.pieces.get(key);
    if (known) known.push(piece);
    else this.pieces.set(key, [piece]);
  }

  build(): Map<string, BufferGeometry> {
    return new Map([...this.pieces].map(([key, pieces]) => [key, merge(pieces)]));
  }
}

const normalMatrix3 = new Matrix3();
const normalMatrix4 = new Matrix4();

function merge(pieces: readonly { shape: BufferGeometry; matrix: Matrix4 }[]): BufferGeometry {
  let vertices = 0;
  let corners = 0;
  for (const { shape } of pieces) {
    const { count } = shape.getAttribute("position");
    vertices += count;
    corners += shape.index?.count ?? count;
  }
  const positions = new Float32Array(vertices * 3);
  const normals = new Float32Array(vertices * 3);
  const uvs = new Float32Array(vertices * 2);
  const indices = vertices > 65_535 ? new Uint32Array(corners) : new Uint16Array(corners);
  let vertex = 0;
  let corner = 0;
  for (const { shape, matrix } of pieces) {
    const { count, array } = shape.getAttribute("position");
    transformInto(positions, vertex * 3, array, matrix.elements, true);
    transformInto(normals, vertex * 3, shape.getAttribute("normal").array, normalMatrixOf(matrix), false);
    uvs.set(shape.getAttribute("uv").array, vertex * 2);

    const index = shape.index?.array;
    const length = index?.length ?? count;
    // Mirroring flips a triangle's winding order; swap two corners so that it still faces outward.
    const [second, third] = matrix.determinant() < 0 ? [2, 1] : [1, 2];
    for (let i = 0; i < length; i += 3) {
      for (const k of [i, i + second, i + third]) indices[corner++] = vertex + (index ? (index[k] as number) : k);
    }
    vertex += count;
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new BufferAttribute(positions, 3));
  geometry.setAttribute("normal", new BufferAttribute(normals, 3));
  geometry.setAttribute("uv", new BufferAttribute(uvs, 2));
  geometry.setIndex(new BufferAttribute(indices, 1));
  geometry.computeBoundingSphere();
  return keepAlive(geometry);
}

/** The matrix that transforms normals, as the elements of a 4 × 4 matrix. */
function normalMatrixOf(matrix: Matrix4): readonly number[] {
  return normalMatrix4.setFromMatrix3(normalMatrix3.getNormalMatrix(matrix)).elements;
}

/** Transforms points or, if `isPoint` is false, directions, which are normalized. */
function transformInto(
  to: Float32Array,
  start: number,
  from: ArrayLike<number>,
  m: readonly number[],
  isPoint: boolean,
): void {
  const [a = 0, b = 0, c = 0, , d = 0, e = 0, f = 0, , g = 0, h = 0, i = 0, , u = 0, v = 0, w = 0] = m;
  for (let n = 0; n < from.length; n += 3) {
    const x = from[n] as number;
    const y = from[n + 1] as number;
    const z = from[n + 2] as number;
    const px = a * x + d * y + g * z;
    const py = b * x + e * y + h * z;
    const pz = c * x + f * y + i * z;
    const length = isPoint ? 1 : Math.hypot(px, py, pz) || 1;
    to[start + n] = px / length + (isPoint ? u : 0);
    to[start + n + 1] = py / length + (isPoint ? v : 0);
    to[start + n + 2] = pz / length + (isPoint ? w : 0);
  }
}

/** Bakes all parts of a design, and finds its nozzles. */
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
  }
  return { geos: main.build(), base: base.build(), barrel: barrel.build(), engines, lights };
}

function shapeOf(part: Exclude<PartRow, { 0: "light" | "engine" }>): BufferGeometry {
  return makeShape(part[0], part[1], part[3]?.b);
}

/** The material and shape of a lamp. Lamps of the same colour share a material. */
function lamp(part: Extract<PartRow, { 0: "light" }>, lights: Record<string, Surface>): [string, BufferGeometry] {
  const [color, lampSize] = part[1];
  const key = `__light${color.toString(16)}`;
  lights[key] = [color, 0, 0.4, "neon"];
  return [key, makeShape("ellipsoid", [0.18 * lampSize, 0.18 * lampSize, 0.18 * lampSize])];
}

/** Adds a shell that is open at the rear, a ring around the opening and a glow inside. */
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
  return { position: [x, y, exit], radius, color };
}
