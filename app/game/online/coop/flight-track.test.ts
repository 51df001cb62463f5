import { expect, test } from "vitest";
import { FlightTrack, INTERP_DELAY, lerpAngle } from "./flight-track";

const FRAME_MS = 1000 / 60;
const STATE_MS = 100;
/** The ship flies a circle, as fast as ships are. */
const RADIUS = 6;
const SPEED = 10;
const placeAt = (t: number) => {
  const angle = (SPEED * t) / 1000 / RADIUS;
  return { x: RADIUS * Math.cos(angle), z: RADIUS * Math.sin(angle), yaw: -angle, roll: 0 };
};

/**
 * Lines by how long each word is on its way, in ms; what is lost comes again, and holds up all behind it. And how far the
 * ship may go in one picture, in usual steps, and lie behind where it would be on an even line.
 */
const LINES: [what: string, wayOf: (index: number) => number, mostSteps: number, mostBehind: number][] = [
  ["a good line", () => 20, 1.05, 0.2],
  [
    "a slow and uneven one that loses every twentieth word",
    (i) => 200 + ((i * 37) % 60) + (i % 20 === 0 ? 250 : 0),
    1.3,
    1.5,
  ],
  ["one that stands still for a second", (i) => (i >= 60 && i < 70 ? 1000 - 100 * (i - 60) : 40), 6, 10],
];

test.each(LINES)("a teammate glides on %s", (_what, wayOf, mostSteps, mostBehind) => {
  const track = new FlightTrack();
  let arrived = 0;
  const words = Array.from({ length: 200 }, (_, index) => {
    arrived = Math.max(arrived, index * STATE_MS + wayOf(index));
    return { told: index * STATE_MS, at: arrived };
  });
  let last = { x: 0, z: 0 };
  let longestStep = 0;
  let furthestBehind = 0;
  for (let now = 0; now < 19_000; now += FRAME_MS) {
    while (words[0] && words[0].at <= now) {
      const { told } = words.shift() as (typeof words)[number];
      track.add(placeAt(told), now, told + 5_000_000);
    }
    const place = track.draw(now);
    if (!place) continue;
    const { x, z } = placeAt(now - INTERP_DELAY - wayOf(0));
    if (now > 2000) {
      longestStep = Math.max(longestStep, Math.hypot(place.x - last.x, place.z - last.z));
      furthestBehind = Math.max(furthestBehind, Math.hypot(place.x - x, place.z - z));
    }
    last = place;
  }
  const usualStep = (SPEED * FRAME_MS) / 1000;
  expect(longestStep).toBeLessThan(mostSteps * usualStep);
  expect(furthestBehind).toBeLessThan(mostBehind);
});

test("angles turn the short way", () => {
  expect(lerpAngle(3.1, -3.1, 0.5)).toBeCloseTo(Math.PI);
  expect(lerpAngle(-3.1, 3.1, 0.5)).toBeCloseTo(-Math.PI);
  expect(lerpAngle(0, 1, 0.25)).toBeCloseTo(0.25);
});
