/*
 * Checks the hull's pose at chosen times after the launch and the start of the roll, passing both
 * times in directly.
 */
import { expect, test } from "vitest";
import { scriptedPose } from "./scripted-moves";

const REST = { rise: 0, forward: 0, scale: 1, pitch: 0, roll: 0 };

test.each([
  ["starts low and small, nose up", 0, 900, { rise: -1.1, forward: 0.6, scale: 0.55, pitch: -0.5, roll: 0 }],
  ["is halfway up after half the time", 450, 900, { rise: -0.55, forward: 0.3, scale: 0.775, pitch: -0.25, roll: 0 }],
  ["has its normal pose once both moves are over", 900, 900, REST],
  ["waits before the roll", 5000, -100, REST],
  ["is highest in the middle of the roll", 5000, 450, { ...REST, rise: 0.35, roll: Math.PI }],
])("the ship %s", (_, sinceLaunch, sinceRoll, expected) => {
  const pose = scriptedPose(sinceLaunch, sinceRoll);
  // Compares just the listed keys, and with a tolerance for floats. Halfway through the launch,
  // 0.5 of it is left, so the scale is 1 - 0.45 * 0.5 = 0.775.
  for (const [key, value] of Object.entries(expected)) expect(pose[key as keyof typeof pose]).toBeCloseTo(value);
});
