/** Makes a file with eight rocks, from round to elongated. */
import type { WriteAsset } from "../make-assets.ts";
import { toObj } from "../model-files.ts";
import { shapeRock } from "../rock-shape.ts";

const SIZES = [
  [1, 1, 1],
  [1.3, 0.9, 1],
  [1.6, 0.8, 0.9],
  [1, 1.2, 0.8],
  [1.2, 0.7, 1.1],
  [1.9, 0.9, 1],
  [1, 0.9, 1.3],
  [1.4, 1.1, 0.9],
] as const;

export default async function makeRocks(writeAsset: WriteAsset): Promise<void> {
  // The index picks both the name and the seed: `rock-1` has seed 101 and `rock-8` has 108.
  // Reordering `SIZES` therefore gives a size another shape.
  const rocks = SIZES.map((size, i) => ({
    header: `o rock-${i + 1}`,
    geometry: shapeRock({ seed: 101 + i, detail: 3, size }),
  }));
  await writeAsset("rocks/rocks.obj", toObj(rocks));
}
