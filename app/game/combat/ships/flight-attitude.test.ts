/*
 * Flies a fresh group through legs of constant velocity with `animateShipFlight`, then checks the
 * heading, bank and pitch left in its user data. The bare import of `./flight-attitude` is needed,
 * because loading it defines that operation.
 */
import { Group, Vector3 } from "three";
import { expect, test } from "vitest";
import { ops } from "../../core/operations";
import "./flight-attitude";
import type { FlightState } from "./flight-attitude";

/** Flies steps of one velocity after another and tells how the ship then lies. */
function fly(...legs: [steps: number, x: number, z: number][]): FlightState & { ship: Group } {
  const ship = new Group();
  for (const [steps, x, z] of legs) {
    for (let i = 0; i < steps; i++) ops.animateShipFlight(ship, new Vector3(x, 0, z), 0.2);
  }
  return { ...(ship.userData.flight as FlightState), ship };
}

// Yaw isn't wrapped: the fourth case goes from about 3.04 past π to 3.24, not back through 0. The
// last flies at 0.01, below the 0.012 that a turn needs.
test.each([
  ["turns at most 0.11 a step", fly([1, 0, -0.1]), 0.11, null],
  ["closes 16 % of a small gap", fly([1, 0.05, 0.1]), Math.atan2(0.05, 0.1) * 0.16, null],
  ["arrives where it flies", fly([80, 0.1, 0]), Math.PI / 2, 0],
  ["takes the shorter way round", fly([80, 0.01, -0.1], [80, -0.01, -0.1]), Math.PI + Math.atan2(0.01, 0.1), 0],
  ["holds its heading when it hardly moves", fly([80, 0.1, 0], [80, 0, -0.01]), Math.PI / 2, 0],
])("%s", (_, { yaw, roll, ship }, heading, bank) => {
  expect(Math.abs(yaw)).toBeCloseTo(heading, 3);
  if (bank !== null) expect(roll).toBeCloseTo(bank, 1);
  expect(ship.rotation.toArray()).toEqual([0, yaw, 0, "YXZ"]);
});

test("it leans into a turn, lifts its nose to speed up and dips it to brake", () => {
  const left = fly([10, 0, 0.1], [6, 0.1, 0]);
  const right = fly([10, 0, 0.1], [6, -0.1, 0]);
  expect(left.roll).toBeLessThan(-0.15);
  expect(right.roll).toBeCloseTo(-left.roll, 6);
  // Gaining 0.18 asks for a pitch of -0.9, which is clamped to -0.12; one step closes a tenth of
  // that.
  expect(fly([10, 0, 0.02], [1, 0, 0.2]).pitch).toBeCloseTo(-0.012, 6);
  expect(fly([10, 0, 0.2], [1, 0, 0.02]).pitch).toBeCloseTo(0.01, 6);
});
