/*
 * Checks that merging nearby points thins out a dense ball but spares a plain box.
 */
import { BoxGeometry, type BufferGeometry, SphereGeometry } from "three";
import { expect, it } from "vitest";
import { simplify } from "./simplify";

const triangles = (shape: BufferGeometry) => (shape.getIndex()?.count ?? 0) / 3;

it("removes what is smaller than a cell, and keeps the model's size", () => {
  const ball = new SphereGeometry(1, 64, 48);
  const coarse = simplify(ball, 12);
  expect(triangles(coarse)).toBeLessThan(triangles(ball) / 4);
  coarse.computeBoundingBox();
  // With 0 digits, up to 0.5 off passes; points move by less than a cell.
  expect(coarse.boundingBox?.min.y).toBeCloseTo(-1, 0);
  expect(coarse.boundingBox?.max.y).toBeCloseTo(1, 0);
  expect(triangles(simplify(new BoxGeometry(1, 1, 1), 12))).toBe(12);
});
