/*
 * Feeds short OBJ texts to both parsers and checks the resulting geometry. The rock cases mostly
 * append faces to one shared vertex list; the platform case brings vertices in the file's own
 * scale.
 */
import { type BufferGeometry, type Mesh, MeshStandardMaterial, Vector3 } from "three";
import { describe, expect, it } from "vitest";
import { parseCarrierPlatformObj, parseRockObj } from "./read-obj";

/**
 * Spans 4 by 2 by 1. The Windows line ending and the fourth number must not change the result.
 */
const SQUARE = "v 0 0 0\nv 4 0 0\r\nv 4 2 0 99\nv 0 2 1\n";

function sizeOf(geometry: BufferGeometry): number[] {
  geometry.computeBoundingBox();
  return (geometry.boundingBox?.getSize(new Vector3()).toArray() ?? []).map((side) => Number(side.toFixed(3)));
}

describe("parseRockObj", () => {
  it.each([
    ["splits faces into triangles and ignores texture and normal indices", `${SQUARE}f 1 2/7 3//8 4/1/1`, [2]],
    ["accepts a rock without a name", `${SQUARE}f 1 2 3\no empty\n`, [1]],
    ["doesn't merge rocks with the same name", `${SQUARE}o a\nf 1 2 3\no a\nf 1 2 3 4\n# f 1 2 3`, [1, 2]],
    ["skips triangles with a missing vertex", `${SQUARE}f 1 2 9\nf -1 -2 -3`, []],
  ])("%s", (_, text, triangles) => {
    // A face with four corners becomes a fan of two triangles. A group whose triangles are all
    // skipped yields no rock.
    expect(parseRockObj(text).map((rock) => rock.getAttribute("position").count / 3)).toEqual(triangles);
  });

  it("returns rocks of size 1, centred on the origin", () => {
    const [rock] = parseRockObj(`${SQUARE}f 1 2 3 4`) as [BufferGeometry];
    // The sides 4, 2 and 1 are divided by the longest, 4.
    expect(sizeOf(rock)).toEqual([1, 0.5, 0.25]);
    expect(rock.boundingBox?.getCenter(new Vector3()).length()).toBeCloseTo(0);
  });

  it.each(["v 0 0 x", "v 0 0"])("throws for an invalid vertex: %s", (vertex) => {
    // Either way a coordinate becomes NaN.
    expect(() => parseRockObj(`${vertex}\nv 1 0 0\nv 0 1 0\nf 1 2 3`)).toThrow();
  });
});

it("the platform has one mesh per material, and its deck is just above 0", () => {
  const text =
    "v 0 2.25 0\nv 15.4 2.25 0\nv 0 2.25 1\nusemtl hull\nf 1 2 3\nusemtl deck\nf 1 2 3\nusemtl hull\nf 1 2 3";
  const platform = parseCarrierPlatformObj(text, () => new MeshStandardMaterial());
  const meshes = platform?.children as Mesh[];
  // Both hull sections share one mesh: 2 triangles of 3 positions.
  expect(meshes.map(({ name, geometry }) => [name, geometry.getAttribute("position").count])).toEqual([
    ["platform-hull", 6],
    ["platform-deck", 3],
  ]);
  const position = meshes[0]?.geometry.getAttribute("position");
  // The deck's edge, x = 15.4 in the file, lands on the arena's radius.
  expect([position?.getX(1), position?.getY(1)]).toEqual([expect.closeTo(9.25), expect.closeTo(0.1)]);
  expect(parseCarrierPlatformObj("v 0 0 0", () => new MeshStandardMaterial())).toBeNull();
});
