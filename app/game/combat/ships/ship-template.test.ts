/*
 * Checks every player hull's design rows and baked template against a table of expected values,
 * then samples how materials map to paint roles and enemy livery. Part counts are read from the
 * design rows, while nozzles, size, materials and engine colour come from the baked result.
 * Templates are cached by id, so both tests look at the same objects and must not alter them.
 */
import { expect, test } from "vitest";
import type { HeroId } from "../../core/tables";
import type { PartRow } from "./design";
import { MOUNTS, SHIPS } from "./designs";
import { shipTemplate } from "./ship-template";

// biome-ignore format: one hull per line
/** Parts by type (after the slash: how many are mirrored), nozzles (x, y, z, radius), size, materials, engine colour. */
const HULLS: Record<HeroId, [string, number[][], [number, number, number], number, number]> = {
  scout: ["lathe 8/3 plate 9/9 box 12/8 cyl 1 torus 2/1 disc 1/1 light 3 engine 1/1", [[0.27, -0.04, -1.425, 0.15]], [2.82, 0.64, 3.04], 12, 0x49e2ff],
  knight: ["lathe 7/3 plate 7/7 box 21/12 cyl 1 torus 2/2 ellipsoid 1 light 3 engine 2/2", [[0.62, 0.06, -1.555, 0.19], [0.28, -0.06, -1.555, 0.19]], [3.91, 0.81, 2.88], 12, 0xffa94d],
  spark: ["lathe 6/1 plate 6/5 box 10/4 cyl 1 torus 2 light 3 engine 1", [[0, 0, -1.445, 0.25]], [2.27, 0.76, 2.58], 12, 0xffb347],
  lunar: ["lathe 7/2 plate 8/8 box 13/9 cyl 1 torus 4/1 light 3 engine 1/1", [[0.52, 0, -1.45, 0.15]], [2.41, 0.68, 2.52], 11, 0x9fd8ff],
  plasma: ["lathe 6/2 plate 8/7 box 11/8 cyl 1 torus 4/3 light 3 engine 1/1", [[0.3, 0, -1.3, 0.17]], [2.67, 0.72, 2.77], 11, 0x3dff8a],
  miner: ["lathe 10/3 plate 6/6 box 15/10 cyl 1 torus 5/4 ellipsoid 1/1 light 3 engine 1/1", [[0.32, 0, -1.425, 0.2]], [2.27, 0.72, 2.63], 13, 0xffa94d],
  void: ["lathe 6/1 plate 4/4 box 11/8 cyl 1 torus 3/2 disc 1/1 light 3 engine 1/1", [[0.28, 0, -0.87, 0.12]], [3.2, 0.43, 2.35], 12, 0x5cf2ff],
  sentinel: ["lathe 6/2 plate 5/5 box 15/11 cyl 1 torus 2/1 light 3 engine 1/1", [[0.22, -0.02, -1.45, 0.15]], [2.16, 0.61, 2.77], 12, 0xffd166],
  phantom: ["lathe 4/2 plate 6/6 box 12/9 cyl 1 torus 1/1 ellipsoid 1 light 3 engine 1/1", [[0.62, -0.02, -1.525, 0.14]], [3.18, 0.59, 3.14], 10, 0x49e2ff],
};

/**
 * The fixed type order decides the order in the string, and types without parts drop out. Eight
 * lathes, three of them mirrored, give "lathe 8/3"; a single cyl without mirroring gives "cyl 1".
 */
function countParts(parts: readonly PartRow[]): string {
  return ["lathe", "plate", "box", "cyl", "torus", "disc", "ellipsoid", "light", "engine"]
    .map((type) => parts.filter((part) => part[0] === type))
    .filter((some) => some.length > 0)
    .map((some) => {
      // A mirrored row counts once here, though it yields two nozzles: scout's "engine 1/1" has
      // one at x 0.27 and one at -0.27.
      const mirrored = some.filter((part) => part[3]?.m).length;
      return `${some[0]?.[0]} ${some.length}${mirrored ? `/${mirrored}` : ""}`;
    })
    .join(" ");
}

test.each(Object.entries(HULLS) as [HeroId, (typeof HULLS)[HeroId]][])(
  "%s has the right parts, nozzles and size",
  (id, [parts, nozzles, extent, materials, flame]) => {
    const hull = shipTemplate(id);
    expect(countParts(SHIPS[id].parts)).toBe(parts);
    expect(hull?.parts.size).toBe(materials);
    expect(hull?.engineColor).toBe(flame);
    // Compares identity, so the fallback mount in `bakeTemplate` can't pass for a hull's own.
    expect(hull?.mount).toBe(MOUNTS[id]);
    hull?.size.forEach((length, axis) => {
      expect(Math.abs(length - (extent[axis] as number)), `extent ${axis}`).toBeLessThan(0.05);
    });
    // Mirrored nozzles follow their original.
    const both = nozzles.flatMap(([x = 0, ...rest]) =>
      x
        ? [
            [x, ...rest],
            [-x, ...rest],
          ]
        : [[x, ...rest]],
    );
    // Order counts: knight must give x = 0.62, -0.62, 0.28, -0.28. A nozzle at x = 0, like
    // spark's, has no twin.
    expect(hull?.engines.map(({ position, radius }) => [...position.toArray(), radius])).toEqual(
      both.map((nozzle) => nozzle.map((value) => expect.closeTo(value, 6))),
    );
    // The second call must return the same object, because ships of one type share its geometry.
    expect(shipTemplate(id)).toBe(hull);
  },
);

test("the first two painted materials can be repainted, and each part has a place in the enemy livery", () => {
  const looks = (id: string, ...keys: string[]) =>
    keys.map((key) => {
      const part = shipTemplate(id)?.parts.get(key);
      return `${part?.colorRole}/${part?.hostileName}`;
    });
  // Roles go by order among the "hull" surfaces, so a third one such as orange has no role and an
  // empty string before the slash.
  expect(looks("knight", "metal", "armor", "orange", "vent")).toEqual([
    "frame/hull",
    "wings/wings",
    "/orange",
    "/dark",
  ]);
  // Names don't decide: spark's "dark" is a hull surface past the second, hence orange. The core
  // gets its role from its key.
  expect(looks("spark", "dark", "frame", "glass", "__core", "__ring", "__lightff3b3b")).toEqual([
    "/orange",
    "/dark",
    "/glass",
    "trail/cyan",
    "/dark",
    "/cyan",
  ]);
  // A design may leave the wings role unfilled.
  expect([...(shipTemplate("sentinel")?.parts.values() ?? [])].some((part) => part.colorRole === "wings")).toBe(false);
  expect(shipTemplate("rowboat")).toBeNull();
});
