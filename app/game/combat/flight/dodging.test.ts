/*
 * Checks the prediction of hits by falling meteors and flying shots, and the pace of slow motion.
 * The first two tables build a partial record from a few numbers per case and ask whether it
 * threatens a ship at the origin. The last test feeds evenly spaced step times to the slow motion
 * and counts the steps that may run.
 */
import { Group, Vector3 } from "three";
import { expect, test } from "vitest";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { progress } from "../../core/state/progress";
import type { EnemyProjectileRecord, VirizaRecord } from "../../core/state/records";
import { isStepDue, startSlowMotion } from "./slow-motion";
import { landsOn, passesThrough } from "./threat-prediction";

const SHIP = new Vector3();
/**
 * Together with a shot's radius of 0.34 this makes 0.74, so a shot that passes 1.5 to the side
 * misses.
 */
const HIT_RADIUS = 0.4;

function meshAt(x: number, y: number, z: number): Group {
  const mesh = new Group();
  mesh.position.set(x, y, z);
  return mesh;
}

test.each([
  { what: "lands in time", steps: 21.9, threat: true },
  { what: "lands later", steps: 22.1, threat: false },
  { what: "is slowed down by the ship", steps: 21.9, hero: "void", threat: false },
  { what: "was slowed down by the host's ship", steps: 21.9, hero: "void", more: { isCopy: true }, threat: true },
  { what: "has already landed", steps: 0, more: { carrierImpactResolved: true }, threat: false },
  { what: "lands beside the ship", steps: 10, x: 2, threat: false },
  { what: "drifts toward the ship", steps: 10, x: 2, more: { drift: -0.02 }, threat: true },
  { what: "is a boss meteor and lands beside the ship", steps: 10, x: 3.4, more: { isBoss: true }, threat: true },
])("a meteor that $what: $threat", ({ steps, x = 0, hero = "scout", more, threat }) => {
  // Set for every case, with "scout" as the default, so that "void" doesn't carry over into the
  // next one.
  progress.hero = hero;
  // At a speed of 0.1 per step, the meteor comes down to a height of 0.3 after `steps` steps; 21.9
  // steps mean a start at 2.49.
  const mesh = meshAt(x, 0.3 + steps * 0.1, 0);
  const meteor = { mesh, radius: 0.54, speed: 0.1, drift: 0, isBoss: false, ...more } as VirizaRecord;
  expect(landsOn(meteor, 0.3, 1, SHIP, HIT_RADIUS)).toBe(threat);
});

test.each([
  { what: "approaches", x: 5, speed: -0.25, threat: true },
  { what: "approaches too late", x: 7, speed: -0.25, threat: false },
  { what: "flies away", x: 1.1, speed: 0.25, threat: false },
  { what: "passes beside the ship", x: 5, z: 1.5, speed: -0.25, threat: false },
])("a shot that $what: $threat", ({ x, z = 0, speed, threat }) => {
  const shot = { mesh: meshAt(x, 0, z), velocity: new Vector3(speed, 0, 0), radius: 0.34 } as EnemyProjectileRecord;
  expect(passesThrough(shot, SHIP, HIT_RADIUS)).toBe(threat);
});

// The clock runs on between the groups, so the five counts cover 37 consecutive steps, 22 of which
// run.
test("slow motion runs three in ten steps, then more and more, then all", () => {
  startSlowMotion(1000);
  let now = 1000;
  const stepsRun = (offered: number) => {
    let count = 0;
    // Time advances for skipped steps too.
    for (let i = 0; i < offered; i++, now += SIMULATION_STEP_MS) if (isStepDue(now)) count++;
    return count;
  };
  expect([3, 1, 11, 12, 10].map(stepsRun)).toEqual([0, 1, 3, 8, 10]);
});
