/** Makes the models of the two deck mines' cores. */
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
import type { WriteAsset } from "../make-assets.ts";
import { mergeShapes, toCollada } from "../model-files.ts";

/** Evenly spaced copies of a part around the vertical axis. */
const around = (count: number, make: () => BufferGeometry) =>
  Array.from({ length: count }, (_, i) => make().rotateY((i / count) * Math.PI * 2));

/** A lathe shape through points of radius and height. */
const lathe = (sides: number, ...points: [number, number][]) =>
  new LatheGeometry(
    points.map(([x, y]) => new Vector2(x, y)),
    sides,
  );

/** A drum between two rings, with six ribs and a cap on top. */
const generator = () =>
  mergeShapes(
    lathe(18, [0, -0.5], [0.62, -0.5], [0.7, -0.4], [0.52, -0.3], [0.46, 0.2], [0.6, 0.3], [0.5, 0.42], [0, 0.5]),
    new TorusGeometry(0.68, 0.07, 8, 24).rotateX(Math.PI / 2).translate(0, -0.1, 0),
    ...around(6, () => new BoxGeometry(0.26, 0.66, 0.1).translate(0.58, -0.08, 0)),
  );

/** A ball with a ring of spikes and a mast. */
const wireless = () =>
  mergeShapes(
    new SphereGeometry(0.4, 16, 12),
    new TorusGeometry(0.46, 0.05, 6, 24).rotateX(Math.PI / 2),
    new CylinderGeometry(0.03, 0.05, 0.4, 8).translate(0, 0.56, 0),
    new OctahedronGeometry(0.09).translate(0, 0.8, 0),
    ...around(6, () => new CylinderGeometry(0, 0.08, 0.3, 6).rotateZ(-Math.PI / 2).translate(0.62, 0, 0)),
  );

export default async function makeKitModels(writeAsset: WriteAsset): Promise<void> {
  const models: Record<string, BufferGeometry> = {
    machine_generator: generator(),
    machine_wireless: wireless(),
  };
  for (const [name, model] of Object.entries(models)) {
    await writeAsset(`spacekit/Models/DAE format/${name}.dae`, toCollada(name, model));
  }
}
