/*
 * Checks that a bevelled box is closed: each edge of a triangle needs a partner running the
 * opposite way between the same two vertices.
 */
import { expect, test } from "vitest";
import { bevelledBox } from "./round-shapes";

test("a bevelled box has no holes", () => {
  const { index } = bevelledBox(3, 2, 1, 0.1);
  const corners = Array.from(index?.array ?? []);
  const edges = new Set<string>();
  for (let i = 0; i < corners.length; i += 3) {
    for (const [from, to] of [
      [0, 1],
      [1, 2],
      [2, 0],
    ] as const) {
      edges.add(`${corners[i + from]} ${corners[i + to]}`);
    }
  }
  // Neighbouring triangles run along their common edge in opposite directions.
  const open = [...edges].filter((edge) => !edges.has(edge.split(" ").reverse().join(" ")));
  // 8 corner triangles, plus two for each of 6 sides and 12 bevels: 8 + 12 + 24.
  expect(corners.length / 3).toBe(44);
  expect(open).toEqual([]);
});
