/** Bakes a design: all its parts of one material become one geometry, which every ship of that design shares. */
import { BufferAttribute, BufferGeometry, Euler, Matrix3, Matrix4, Quaternion, Vector3 } from "three";
import { keepAlive } from "../../engine/scene/shared-marks";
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

const position = new Vector3();
const turn = new Quaternion();
const angles = new Euler();
const size = new Vector3();
const flip = new Matrix4().makeScale(-1, 1, 1);

function placed({ p, r, s }: Placing, mirror: boolean): Matrix4 {
  position.set(...(p ?? [0, 0, 0]));
  turn.setFromEuler(angles.set(...(r ?? [0, 0, 0]), "XYZ"));
  size.set(...(s ?? [1, 1, 1]));
  const matrix = new Matrix4().compose(position, turn, size);
  return mirror ? matrix.premultiply(flip) : matrix;
}

/** Gathers shapes by material. They are merged in one go, straight into the arrays that are drawn. */
class Baker {
  private pieces = new Map<string, { shape: BufferGeometry; matrix: Matrix4 }[]>();

  add(key: string, shape: BufferGeometry, placing: Placing = {}, mirror = false): void {
    const piece = { shape, matrix: placed(placing, mirror) };
    const known = this.pieces.get(key);
    if (known) known.push(piece);
    else this.pieces.set(key, [piece]);
  }

  build(): Map<string, BufferGeometry> {
    return new Map([...this.pieces].map(([key, pieces]) => [key, merge(pieces)]));
  }
}

const normalTurn = new Matrix3();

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
    moveInto(positions, vertex * 3, array, matrix.elements, true);
    moveInto(normals, vertex * 3, shape.getAttribute("normal").array, turnOf(matrix), false);
    uvs.set(shape.getAttribute("uv").array, vertex * 2);

    const index = shape.index?.array;
    const length = index?.length ?? count;
    // A mirrored triangle runs the other way round, so that its face still looks outward.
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

/** What turns a shape's normals when the shape is placed, in the form of a whole matrix. */
function turnOf(matrix: Matrix4): readonly number[] {
  return turned.setFromMatrix3(normalTurn.getNormalMatrix(matrix)).elements;
}
const turned = new Matrix4();

/** Writes points moved by a matrix, or directions turned by it and made one long. */
function moveInto(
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
  return { position: [x, y, exit], radius, color };
}
