import { type BufferGeometry, type Mesh, MeshStandardMaterial, Vector3 } from "three";
import { describe, expect, it } from "vitest";
import { parseCarrierPlatformObj, parseRockObj } from "./read-obj";

const SQUARE = "v 0 0 0\nv 4 0 0\r\nv 4 2 0 99\nv 0 2 1\n";

function sizeOf(geometry: BufferGeometry): number[] {
  geometry.computeBoundingBox();
  return (geometry.boundingBox?.getSize(new Vector3()).toArray() ?? []).map((side) => Number(side.toFixed(3)));
}

describe("a rock pack", () => {
  it.each([
    ["cuts a face into triangles, whatever follows its slashes", `${SQUARE}f 1 2/7 3//8 4/1/1`, [2]],
    ["holds one rock before its first name", `${SQUARE}f 1 2 3\no empty\n`, [1]],
    ["keeps rocks of one name apart", `${SQUARE}o a\nf 1 2 3\no a\nf 1 2 3 4\n# f 1 2 3`, [1, 2]],
    ["drops triangles whose corner is missing", `${SQUARE}f 1 2 9\nf -1 -2 -3`, []],
  ])("%s", (_, text, triangles) => {
    expect(parseRockObj(text).map((rock) => rock.getAttribute("position").count / 3)).toEqual(triangles);
  });

  it("gives rocks of size 1 round the origin", () => {
    const [rock] = parseRockObj(`${SQUARE}f 1 2 3 4`) as [BufferGeometry];
    expect(sizeOf(rock)).toEqual([1, 0.5, 0.25]);
    expect(rock.boundingBox?.getCenter(new Vector3()).length()).toBeCloseTo(0);
  });

  it.each(["v 0 0 x", "v 0 0"])("refuses a corner that is no place: %s", (corner) => {
    expect(() => parseRockObj(`${corner}\nv 1 0 0\nv 0 1 0\nf 1 2 3`)).toThrow();
  });
});

it("a platform has one mesh for each material, and its deck lies just above 0", () => {
  const text =
    "v 0 2.25 0\nv 15.4 2.25 0\nv 0 2.25 1\nusemtl hull\nf 1 2 3\nusemtl deck\nf 1 2 3\nusemtl hull\nf 1 2 3";
  const platform = parseCarrierPlatformObj(text, () => new MeshStandardMaterial());
  const meshes = platform?.children as Mesh[];
  expect(meshes.map(({ name, geometry }) => [name, geometry.getAttribute("position").count])).toEqual([
    ["platform-hull", 6],
    ["platform-deck", 3],
  ]);
  const position = meshes[0]?.geometry.getAttribute("position");
  expect([position?.getX(1), position?.getY(1)]).toEqual([expect.closeTo(9.25), expect.closeTo(0.1)]);
  expect(parseCarrierPlatformObj("v 0 0 0", () => new MeshStandardMaterial())).toBeNull();
});
