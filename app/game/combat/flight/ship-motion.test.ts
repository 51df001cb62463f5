/*
 * Checks the ship's movement as plain arithmetic on vectors, without a page or a running game: how
 * each hull gains speed and dashes, how keys and stick become a desired velocity, and how the
 * zone's edge stops the ship. Expected numbers are written out, so a change to a hull's row or to
 * the zone's shape has to be repeated here.
 */
import { Vector3 } from "three";
import { expect, test } from "vitest";
import { HEROES } from "../../core/tables";
import { handling } from "./hull-handling";
import { clampToCarrierMovementZone } from "./movement-zone";
import { setPlayerMovementVelocity, steer } from "./ship-motion";
import { stickMovement } from "./stick-movement";

const AHEAD = new Vector3(0, 0, -1);
const NOWHERE = new Vector3();

/**
 * Each dash is shorter than the hull's dashDist by one step of coasting: for the scout, 5.6 × 0.87
 * × 0.982 ≈ 4.78.
 */
const hulls = [
  { id: "scout", stepsToSpeed: 15, dash: 4.78 },
  { id: "lunar", stepsToSpeed: 15, dash: 4.87 },
  { id: "void", stepsToSpeed: 16, dash: 5.11 },
  { id: "plasma", stepsToSpeed: 11, dash: 3.89 },
  { id: "spark", stepsToSpeed: 9, dash: 3.23 },
  { id: "phantom", stepsToSpeed: 9, dash: 3.26 },
  { id: "knight", stepsToSpeed: 26, dash: 6.58 },
  { id: "sentinel", stepsToSpeed: 24, dash: 6.36 },
  { id: "miner", stepsToSpeed: 23, dash: 6.32 },
];

test.each(hulls)("$id reaches the common top speed after $stepsToSpeed steps", ({ id, stepsToSpeed, dash }) => {
  const velocity = new Vector3();
  let steps = 0;
  // Counts the steps to 90% of top speed. The scout keeps a factor of 0.854 of the gap per step,
  // which falls below a tenth after 15 steps.
  for (; velocity.length() < 0.9 * 0.8764; steps++) steer(velocity, AHEAD, handling(id));
  expect(steps).toBe(stepsToSpeed);
  for (let i = 0; i < 300; i++) steer(velocity, AHEAD, handling(id));
  expect(velocity.z).toBeCloseTo(-0.8764, 4);

  // A dash happens between two steps, so the next step already slows it down before it moves the ship.
  velocity.copy(AHEAD).multiplyScalar(handling(id).dashImpulse);
  let distance = 0;
  for (let i = 0; i < 300; i++) {
    steer(velocity, NOWHERE, handling(id));
    distance += velocity.length();
  }
  expect(distance).toBeCloseTo(dash, 2);
});

test("the table above covers every ship", () => {
  // handling() falls back to the scout for unknown ids, so a ship without a row would otherwise go
  // unnoticed.
  expect(hulls.map((hull) => hull.id).sort()).toEqual(HEROES.map((hero) => hero.id).sort());
});

// Keys are listed as x, then z. The top speed of √18 makes a full-speed diagonal exactly 3 on each
// axis.
test.each([
  { what: "two keys: forward and right", keys: [1, -1], velocity: [3, -3] },
  { what: "one key", keys: [-1, 0], velocity: [-Math.hypot(3, 3), 0] },
  { what: "a stick at half deflection", keys: [0, -1], stick: { x: 0.5, y: 0 }, velocity: [Math.hypot(3, 3) / 2, 0] },
  { what: "an active but centred stick overrides a key", keys: [0, -1], stick: { x: 0, y: 0 }, velocity: [0, 0] },
])("$what", ({ keys: [x = 0, z = 0], stick, velocity }) => {
  // The stick's state is shared by the whole module, so each case sets active, also to false.
  Object.assign(stickMovement, stick, { active: Boolean(stick) });
  const wanted = new Vector3();
  setPlayerMovementVelocity(wanted, x, z, Math.hypot(3, 3));
  expect(wanted.x).toBeCloseTo(velocity[0] as number);
  expect(wanted.z).toBeCloseTo(velocity[1] as number);
});

/**
 * On the diagonal both axes contribute equally, so each is 0.5 ** (1 / 2.6) ≈ 0.766 of its half
 * size at the edge.
 */
const corner = 2 ** (-1 / 2.6);

// A ship exactly on the edge keeps its position and velocity. At twice the half length the scale
// is 2, which brings −30.2 back to −15.1.
test.each([
  { from: [14.5, 0], to: [14.5, 0], speed: 1 },
  { from: [0, -15.1], to: [0, -15.1], speed: 1 },
  { from: [0, -30.2], to: [0, -15.1], speed: -0.08 },
  { from: [29, 30.2], to: [14.5 * corner, 15.1 * corner], speed: -0.08 },
])("the movement zone puts a ship at $from to $to", ({ from: [x = 0, z = 0], to, speed }) => {
  const position = new Vector3(x, 0.1, z);
  const velocity = new Vector3(1, 0, 0);
  clampToCarrierMovementZone(position, velocity);
  expect(position.x).toBeCloseTo(to[0] as number);
  expect(position.z).toBeCloseTo(to[1] as number);
  expect(velocity.x).toBeCloseTo(speed);
});
