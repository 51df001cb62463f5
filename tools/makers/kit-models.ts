/** Small models: the cores of the two deck mines, plain meteors, and the round hangar that commands raiders. */
import {
  BoxGeometry,
  type BufferGeometry,
  CylinderGeometry,
  LatheGeometry,
  OctahedronGeometry,
  SphereGeometry,
  TorusGeometry,
  Vector2,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import type { WriteAsset } from "../assets.ts";
import { toCollada } from "../model-files.ts";
import { shapeRock } from "../rock-shape.ts";

const joined = (...parts: BufferGeometry[]) =>
  mergeGeometries(parts.map((part) => (part.index ? part.toNonIndexed() : part)));

/** So many copies of a part, turned round the upright axis. */
const around = (count: number, make: () => BufferGeometry) =>
  Array.from({ length: count }, (_, i) => make().rotateY((i / count) * Math.PI * 2));

/** A solid of revolution through points of radius and height. */
const turned = (sides: number, ...points: [number, number][]) =>
  new LatheGeometry(
    points.map(([x, y]) => new Vector2(x, y)),
    sides,
  );

/** A drum between two rings, held by six ribs, with a cap that opens upwards. */
const generator = () =>
  joined(
    turned(18, [0, -0.5], [0.62, -0.5], [0.7, -0.4], [0.52, -0.3], [0.46, 0.2], [0.6, 0.3], [0.5, 0.42], [0, 0.5]),
    new TorusGeometry(0.68, 0.07, 8, 24).rotateX(Math.PI / 2).translate(0, -0.1, 0),
    ...around(6, () => new BoxGeometry(0.26, 0.66, 0.1).translate(0.58, -0.08, 0)),
  );

/** A ball in a cage of spikes, with a mast. */
const wireless = () =>
  joined(
    new SphereGeometry(0.4, 16, 12),
    new TorusGeometry(0.46, 0.05, 6, 24).rotateX(Math.PI / 2),
    new CylinderGeometry(0.03, 0.05, 0.4, 8).translate(0, 0.56, 0),
    new OctahedronGeometry(0.09).translate(0, 0.8, 0),
    ...around(6, () => new CylinderGeometry(0, 0.08, 0.3, 6).rotateZ(-Math.PI / 2).translate(0.62, 0, 0)),
  );

/** A round hall with a stepped roof, a gate and buttresses. */
const hangar = () =>
  joined(
    turned(24, [0, -0.3], [0.9, -0.3], [1, -0.2], [0.94, 0.1], [0.78, 0.16], [0.7, 0.36], [0.3, 0.5], [0, 0.52]),
    new BoxGeometry(0.6, 0.42, 0.5).translate(0, -0.08, 0.86),
    ...around(8, () => new BoxGeometry(0.22, 0.5, 0.12).rotateZ(0.2).translate(0.98, -0.05, 0)),
  );

export default async function makeKitModels(writeAsset: WriteAsset): Promise<void> {
  const models: Record<string, BufferGeometry> = {
    hangar_roundB: hangar(),
    machine_generator: generator(),
    machine_wireless: wireless(),
    viriza: shapeRock({ seed: 31, detail: 3, size: [1.1, 1, 0.9] }),
    viriza_detailed: shapeRock({ seed: 32, detail: 5, size: [1, 0.9, 1.2], craters: 8 }),
    viriza_half: shapeRock({ seed: 33, detail: 3, size: [1.2, 0.6, 1] }),
  };
  for (const [name, model] of Object.entries(models)) {
    await writeAsset(`spacekit/Models/DAE format/${name}.dae`, toCollada(name, model));
  }
}
