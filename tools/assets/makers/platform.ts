/**
 * Makes the model of the simple carrier platform: a round deck at height 2.25 with a radius of 15.4, and hangars in its
 * side. Each surface has a name for which the game has a material.
 */
import { BoxGeometry, type BufferGeometry, LatheGeometry, RingGeometry, Vector2 } from "three";
import type { WriteAsset } from "../make-assets.ts";
import { mergeShapes, toObj } from "../model-files.ts";

const TOP = 2.25;
const SIDES = 64;
const FULL_CIRCLE = Math.PI * 2;

/** A flat ring, raised above the deck by this many hundredths. */
const flat = (inner: number, outer: number, raised: number, sides = SIDES) =>
  new RingGeometry(inner, outer, sides).rotateX(-Math.PI / 2).translate(0, TOP + raised / 100, 0);

/** A segment of a flat ring; `from` and `length` are shares of a full circle. */
const arc = (inner: number, outer: number, raised: number, from: number, length: number) =>
  new RingGeometry(inner, outer, 4, 1, from * FULL_CIRCLE, length * FULL_CIRCLE)
    .rotateX(-Math.PI / 2)
    .translate(0, TOP + raised / 100, 0);

const lathe = (...points: [number, number][]) =>
  new LatheGeometry(
    points.map(([radius, height]) => new Vector2(radius, height)),
    SIDES,
  );

const around = (count: number, make: (i: number) => BufferGeometry) =>
  mergeShapes(...Array.from({ length: count }, (_, i) => make(i).rotateY((i / count) * FULL_CIRCLE)));

const box = (size: [number, number, number], radius: number, height: number) =>
  new BoxGeometry(...size).translate(radius, height, 0);

export default async function makePlatform(writeAsset: WriteAsset): Promise<void> {
  const surfaces: Record<string, BufferGeometry> = {
    hull: lathe([0, -2.4], [6, -2], [11.5, -0.6], [14.2, 0.4]),
    hullTrim: lathe([14.2, 0.4], [15.1, 0.9], [15.4, 1.5], [15.3, 2.1], [14.9, TOP]),
    deck: flat(0, 14.9, 0),
    deckTrim: mergeShapes(flat(4.9, 5.02, 2), flat(9.7, 9.82, 2), flat(13.4, 13.6, 2)),
    armor: around(12, () => box([0.7, 1, 2.6], 15.2, 1.3)),
    armorLight: around(24, (i) => arc(10.2, 13, 1, 0, i % 3 === 0 ? 1 / 30 : 1 / 48)),
    landingPad: flat(0, 2.4, 3, 6),
    cyan: mergeShapes(flat(14.2, 14.3, 4), flat(2.5, 2.6, 4, 6)),
    amber: around(36, () => arc(13.75, 13.95, 3, 0, 1 / 72)),
    core: flat(0, 0.9, 5, 6),
    marking: around(12, () => box([4.2, 0.02, 0.06], 7.4, TOP + 0.02)),
    hangar: around(6, () => box([1, 1.2, 4.4], 14.4, 1).rotateY(FULL_CIRCLE / 12)),
    hangarRoof: around(6, () => box([1.3, 0.16, 4.7], 14.5, 1.68).rotateY(FULL_CIRCLE / 12)),
    hangarDoor: around(6, () => box([0.1, 0.8, 3.2], 14.95, 0.95).rotateY(FULL_CIRCLE / 12)),
  };
  const shapes = Object.entries(surfaces).map(([name, geometry]) => ({ header: `usemtl ${name}`, geometry }));
  await writeAsset("tripo-platform/drovanne-platform.obj", toObj(shapes));
}
