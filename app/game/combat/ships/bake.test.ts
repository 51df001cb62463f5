/*
 * Checks `bakeSpec` by measuring the geometry it returns. The first test bakes one part at a time
 * and compares its bounding box and signed volume with figures worked out by hand, so a wrong
 * position, size or facing shows up as a number. The second bakes a small mixed design and looks
 * at the nozzle positions and at which material keys land in the main, base and barrel maps.
 */
import type { BufferGeometry } from "three";
import { Vector3 } from "three";
import { expect, test } from "vitest";
import { bakeSpec } from "./bake";
import type { PartRow } from "./design";

/**
 * Makes new vectors on each call, which `volume` relies on: its `b.cross(c)` overwrites `b`.
 */
const corners = (geometry: BufferGeometry, i: number) =>
  [0, 1, 2].map((k) =>
    new Vector3().fromBufferAttribute(geometry.getAttribute("position"), geometry.index?.getX(i + k) ?? 0),
  ) as [Vector3, Vector3, Vector3];

/** The volume of a closed surface; negative if its faces point inward. */
function volume(geometry: BufferGeometry): number {
  let sum = 0;
  for (let i = 0; i < (geometry.index?.count ?? 0); i += 3) {
    const [a, b, c] = corners(geometry, i);
    // The signed volume of the tetrahedron between this triangle and the origin. Over a closed
    // surface the parts outside it cancel, so the box at x = 10 still gives 48.
    sum += a.dot(b.cross(c)) / 6;
  }
  return sum;
}

const extent = (geometry: BufferGeometry | undefined) => {
  geometry?.computeBoundingBox();
  // A missing geometry measures as all zeros, so the comparison fails with a readable difference.
  // Rounding to thousandths hides the error of 32-bit floats.
  const { min, max } = geometry?.boundingBox ?? { min: new Vector3(), max: new Vector3() };
  return [...min.toArray(), ...max.toArray()].map((value) => Math.round(value * 1000) / 1000);
};

test("parts have the position and size of their row, and mirrored parts still face outward", () => {
  // A mirrored box must give 48 + 48 = 96; with its faces turned inward the copy would count as
  // -48 and the sum would be 0. The row with a scale of -1 covers the same corner swap without
  // `m`.
  const rows: [PartRow, number[], number][] = [
    // Part, bounding box (min x, y, z, then max), volume
    [["box", [2, 4, 6], "a", { p: [10, 0, 0] }], [9, -2, -3, 11, 2, 3], 48],
    [["box", [2, 4, 6], "a", { p: [10, 0, 0], m: true }], [-11, -2, -3, 11, 2, 3], 96],
    [["box", [2, 4, 6], "a", { s: [-1, 0.5, 1], r: [0, 0, Math.PI / 2] }], [-1, -1, -3, 1, 1, 3], 24],
    [
      [
        "plate",
        [
          [
            [0, 0],
            [2, 0],
            [2, 3],
            [0, 3],
          ],
          1,
        ],
        "a",
        { b: 0.5 },
      ],
      [-0.5, -1, -0.5, 2.5, 1, 3.5],
      22.1,
    ],
    [
      [
        "plate",
        [
          [
            [0, 0],
            [2, 0],
            [2, 3],
            [0, 3],
          ],
          0.004,
        ],
        "a",
        { b: 0.001 },
      ],
      [-0.002, -0.004, -0.002, 2.002, 0.004, 3.002],
      0.05,
    ],
    [
      [
        "lathe",
        [
          [
            [-1, 0],
            [0, 1],
            [3, 0],
          ],
          2,
          1,
          64,
        ],
        "a",
      ],
      [-2, -1, -1, 2, 1, 3],
      8.4,
    ],
    [["cyl", [0.5, 1, 4, 64], "a"], [-1, -1, -2, 1, 1, 2], 7.3],
  ];
  for (const [row, box, size] of rows) {
    const { geos } = bakeSpec({ parts: [row] });
    const geometry = geos.get("a") as BufferGeometry;
    expect(extent(geometry), String(row[0])).toEqual(box);
    // Zero digits allow a difference of just under 0.5, enough for round shapes made of 64 flat
    // sides.
    expect(volume(geometry), String(row[0])).toBeCloseTo(size, 0);
  }
});

test("mirrored engines have two nozzles; lamps of one colour share a material; turret groups are separate", () => {
  const baked = bakeSpec({
    parts: [
      ["engine", [1, 0.2, "a", 0xff0000], null, { p: [0.5, 0.1, 0], m: true }],
      ["light", [0x00ff00, 1], null, { p: [1, 0, 0] }],
      ["light", [0x00ff00, 1], null, { p: [-1, 0, 0] }],
      ["box", [1, 1, 1], "a", { t: "base", g: "barrel" }],
      ["box", [1, 1, 1], "b", { g: "barrel" }],
    ],
  });
  // The opening lies half a length behind the engine's centre: 0 - 1 / 2 = -0.5. The mirrored
  // nozzle differs only in the sign of x.
  expect(baked.engines.map(({ position }) => position)).toEqual([
    [0.5, 0.1, -0.5],
    [-0.5, 0.1, -0.5],
  ]);
  // Keys come in order of first use, and both lamps fall under one key, whose hex digits have no
  // leading zeros. The box with both `t` and `g` goes to the base, because `t` is tested first.
  expect([[...baked.geos.keys()], [...baked.base.keys()], [...baked.barrel.keys()]]).toEqual([
    ["a", "__ring", "__core", "__lightff00"],
    ["a"],
    ["b"],
  ]);
});
