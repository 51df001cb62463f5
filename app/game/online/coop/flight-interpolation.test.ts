import { expect, test } from "vitest";
import { FlightInterpolation, INTERP_DELAY, lerpAngle } from "./flight-interpolation";

const FRAME_MS = 1000 / 60;
const STATE_MS = 100;
/** The ship flies in a circle at the speed of real ships. */
const RADIUS = 6;
const SPEED = 10;
const poseAt = (t: number) => {
  const angle = (SPEED * t) / 1000 / RADIUS;
  return { x: RADIUS * Math.cos(angle), z: RADIUS * Math.sin(angle), yaw: -angle, roll: 0 };
};

/**
 * Connections, by the latency of each message in ms. A lost message is sent again and delays all those behind it. The limits:
 * how far the ship may move in one frame, in multiples of its usual step, and how far it may be from where it would be on a
 * perfect connection.
 */
const CONNECTIONS: [what: string, latencyOf: (index: number) => number, maxSteps: number, maxDistance: number][] = [
  ["a good connection", () => 20, 1.05, 0.2],
  [
    "a slow and uneven one that loses every twentieth message",
    (i) => 200 + ((i * 37) % 60) + (i % 20 === 0 ? 250 : 0),
    1.3,
    1.5,
  ],
  ["one with an outage of a second", (i) => (i >= 60 && i < 70 ? 1000 - 100 * (i - 60) : 40), 6, 10],
];

test.each(CONNECTIONS)("a teammate moves smoothly on %s", (_what, latencyOf, maxSteps, maxDistance) => {
  const interpolation = new FlightInterpolation();
  let arrived = 0;
  const messages = Array.from({ length: 200 }, (_, index) => {
    arrived = Math.max(arrived, index * STATE_MS + latencyOf(index));
    return { sentAt: index * STATE_MS, arrivedAt: arrived };
  });
  let last = { x: 0, z: 0 };
  let longestStep = 0;
  let furthest = 0;
  for (let now = 0; now < 19_000; now += FRAME_MS) {
    while (messages[0] && messages[0].arrivedAt <= now) {
      const { sentAt } = messages.shift() as (typeof messages)[number];
      interpolation.add(poseAt(sentAt), now, sentAt + 5_000_000);
    }
    const pose = interpolation.poseAt(now);
    if (!pose) continue;
    const { x, z } = poseAt(now - INTERP_DELAY - latencyOf(0));
    if (now > 2000) {
      longestStep = Math.max(longestStep, Math.hypot(pose.x - last.x, pose.z - last.z));
      furthest = Math.max(furthest, Math.hypot(pose.x - x, pose.z - z));
    }
    last = pose;
  }
  const usualStep = (SPEED * FRAME_MS) / 1000;
  expect(longestStep).toBeLessThan(maxSteps * usualStep);
  expect(furthest).toBeLessThan(maxDistance);
});

test("angles turn the shorter way round", () => {
  expect(lerpAngle(3.1, -3.1, 0.5)).toBeCloseTo(Math.PI);
  expect(lerpAngle(-3.1, 3.1, 0.5)).toBeCloseTo(-Math.PI);
  expect(lerpAngle(0, 1, 0.25)).toBeCloseTo(0.25);
});
