/*
 * Flies a fresh group through legs of constant velocity, one `animateShipFlight` call per step,
 * and checks the attitude it ends with. The flight state stays on the group between legs, so an
 * early leg can settle the ship before a later one turns, speeds up or brakes it.
 */
import { Group, Vector3 } from "three";
import { expect, test } from "vitest";
import { animateShipFlight, type FlightState } from "./flight-attitude";

/** Flies some steps at each velocity and returns the attitude at the end. */
function fly(...legs: [steps: number, x: number, z: number][]): FlightState & { ship: Group } {
  const ship = new Group();
  for (const [steps, x, z] of legs) {
    for (let i = 0; i < steps; i++) animateShipFlight(ship, new Vector3(x, 0, z));
  }
  return { ...(ship.userData.flight as FlightState), ship };
}

// A `null` bank isn't checked.
test.each([
  ["turns by 0.11 per step at most", fly([1, 0, -0.1]), 0.11, null],
  ["closes 16 % of a small gap", fly([1, 0.05, 0.1]), Math.atan2(0.05, 0.1) * 0.16, null],
  ["ends up facing where it flies", fly([80, 0.1, 0]), Math.PI / 2, 0],
  ["turns the shorter way", fly([80, 0.01, -0.1], [80, -0.01, -0.1]), Math.PI + Math.atan2(0.01, 0.1), 0],
  ["keeps its heading when it hardly moves", fly([80, 0.1, 0], [80, 0, -0.01]), Math.PI / 2, 0],
])("%s", (_, { yaw, roll, ship }, heading, bank) => {
  expect(Math.abs(yaw)).toBeCloseTo(heading, 3);
  if (bank !== null) expect(roll).toBeCloseTo(bank, 1);
  expect(ship.rotation.toArray()).toEqual([0, yaw, 0, "YXZ"]);
});

test("banks into a turn, raises its nose to accelerate and dips it to brake", () => {
  const left = fly([10, 0, 0.1], [6, 0.1, 0]);
  const right = fly([10, 0, 0.1], [6, -0.1, 0]);
  expect(left.roll).toBeLessThan(-0.15);
  expect(right.roll).toBeCloseTo(-left.roll, 6);
  // Speeding up by 0.18 asks for a pitch of -0.9, which is limited to -0.12; one step covers a
  // tenth of that. Braking is limited to 0.1.
  expect(fly([10, 0, 0.02], [1, 0, 0.2]).pitch).toBeCloseTo(-0.012, 6);
  expect(fly([10, 0, 0.2], [1, 0, 0.02]).pitch).toBeCloseTo(0.01, 6);
});
