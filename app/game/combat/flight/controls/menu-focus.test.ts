import { expect, test } from "vitest";
import { nearestAhead } from "./menu-focus";

test.each([
  [
    "a little further but straight ahead",
    [1, 0],
    [
      { x: 100, y: 10 },
      { x: 60, y: 40 },
    ],
    0,
  ],
  [
    "not what lies behind or beside",
    [1, 0],
    [
      { x: -50, y: 0 },
      { x: 4, y: 60 },
    ],
    -1,
  ],
  [
    "down the screen",
    [0, 1],
    [
      { x: 0, y: -80 },
      { x: 5, y: 80 },
    ],
    1,
  ],
] as const)("the focus goes to %s", (_, [dx, dy], spots, index) => {
  expect(nearestAhead({ x: 0, y: 0 }, spots, dx, dy)).toBe(index);
});
