/*
 * Checks which spot nearestAhead picks from the origin for a direction.
 */
import { expect, test } from "vitest";
import { nearestAhead } from "./menu-focus";

// In the first row (100, 10) costs 100 + 2.2 * 10 = 122 and beats (60, 40) at 148.
test.each([
  [
    "to a control that is farther away but straight ahead",
    [1, 0],
    [
      { x: 100, y: 10 },
      { x: 60, y: 40 },
    ],
    0,
  ],
  [
    "nowhere if the others are behind or beside",
    [1, 0],
    [
      { x: -50, y: 0 },
      { x: 4, y: 60 },
    ],
    -1,
  ],
  [
    "down",
    [0, 1],
    [
      { x: 0, y: -80 },
      { x: 5, y: 80 },
    ],
    1,
  ],
] as const)("the focus moves %s", (_, [dx, dy], spots, index) => {
  expect(nearestAhead({ x: 0, y: 0 }, spots, dx, dy)).toBe(index);
});
