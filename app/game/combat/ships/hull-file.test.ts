/*
 * Reads the model file of each ship in `SHIPS` from disk, converts it with `readHullFile` and
 * compares it with the template from `shipTemplate`. Engines, engine colour and frame colour must
 * agree, so that a ship looks alike from either source.
 */
import { readFileSync } from "node:fs";
import { Box3, Vector3 } from "three";
import { expect, test } from "vitest";
import { SHIPS } from "./designs";
import { hullPath, readHullFile } from "./hull-file";
import { shipTemplate } from "./ship-template";

test.each(Object.keys(SHIPS))("the model file of %s matches its design", (id) => {
  const hull = readHullFile(id, JSON.parse(readFileSync(new URL(`../../../${hullPath(id)}`, import.meta.url), "utf8")));
  const drawn = shipTemplate(id);
  const bounds = new Box3();
  for (const { geometry } of hull.parts.values()) {
    geometry.computeBoundingBox();
    bounds.union(geometry.boundingBox as Box3);
  }
  // The size stated in the file must match the box around its vertices to three decimals.
  expect(bounds.getSize(new Vector3()).toArray()).toEqual(hull.size.map((side) => expect.closeTo(side, 3)));
  expect(Math.max(...hull.size)).toBe(2);
  expect(hull.engines.length).toBe(drawn?.engines.length);
  expect(hull.engineColor).toBe(drawn?.engineColor);
  // Parts without a paint role leave a trailing space. `wings` comes from splitting the file's
  // hull mesh.
  expect([...hull.parts].map(([key, part]) => `${key} ${part.colorRole}`).sort()).toEqual([
    "cyan trail",
    "dark ",
    "glass ",
    "hull frame",
    "orange ",
    "wings wings",
  ]);
  const colorOf = (role: string, ship = drawn) =>
    [...(ship?.parts.values() ?? [])].find((part) => part.colorRole === role)?.color;
  expect(colorOf("frame", hull)).toBe(colorOf("frame"));
  // Body and wings both have faces.
  for (const key of ["hull", "wings"]) expect(hull.parts.get(key)?.geometry.index?.count).toBeGreaterThan(30);
});
