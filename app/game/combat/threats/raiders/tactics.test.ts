/** Flight tactics of raiders. */
import { Group } from "three";
import { expect, it } from "vitest";
import type { EnemyRecord } from "../../../core/state/records";
import { type Course, chartCourse, findDamagedAllyFor } from "./tactics";

/**
 * `strafePhase` is 0, so at time 0 the sine terms vanish and the expected numbers follow from the
 * home radius of 5. `changes` is spread last so that a case can override the defaults.
 */
function raider(changes: Partial<EnemyRecord>, x = 5, z = 0): EnemyRecord {
  const mesh = new Group();
  mesh.position.set(x, 0, z);
  const plain = { role: "fighter", health: 100, maxHealth: 100, strafePhase: 0, orbitAngle: 0, tacticalSide: -1 };
  return { ...plain, mesh, baseOrbitRadius: 5, isBoss: false, ...changes } as EnemyRecord;
}

// The radii are sums: 5 + 1.1 = 6.1 for the sniper, 5 + 2.1 = 7.1 below a health share of 0.45,
// and another 1.4 below 0.22 gives 8.5. The charger stays at 5 because its role is exempt from
// that last step.
it.each([
  ["a sniper keeps its distance", { tacticalBehavior: "retreatingSniper" }, 6.1, 0],
  ["a damaged sniper keeps more distance", { tacticalBehavior: "retreatingSniper", health: 40 }, 7.1, 0],
  [
    "a careful raider retreats below a third of its health",
    { tacticalBehavior: "retreatOnLowHull", health: 31 },
    7.1,
    0,
  ],
  ["it returns above that", { tacticalBehavior: "retreatOnLowHull", health: 33 }, 5, 0.12],
  ["it retreats farther if it is nearly dead", { tacticalBehavior: "retreatOnLowHull", health: 21 }, 8.5, 0],
  ["a flanker turns to its side", { tacticalBehavior: "flanker" }, 5, -1.35],
  [
    "a charger attacks even if it is nearly dead",
    { tacticalBehavior: "pressureCharge", role: "charger", health: 1 },
    5,
    0,
  ],
] as const)("%s", (_, changes, radius, turn) => {
  const course: Course = { radius: 0, turn: 0, lift: 0 };
  chartCourse(course, raider(changes), 0, []);
  expect(course.radius).toBeCloseTo(radius);
  expect(course.turn).toBeCloseTo(turn);
});

it("a support raider flies to a damaged ally nearby, never to the boss", () => {
  const support = raider({ role: "support", tacticalBehavior: "allySupport" });
  const whole = raider({}, 5, 1);
  const far = raider({ health: 5 }, -5, 0);
  const boss = raider({ health: 5, isBoss: true }, 5, 1);
  const hurt = raider({ health: 50 }, 0, 4);
  // `whole` is undamaged, `far` is 10 away with a limit of 7.2, and the boss is skipped although
  // it is only 1 away.
  expect(findDamagedAllyFor(support, [support, whole, far, boss])).toBeNull();
  expect(findDamagedAllyFor(support, [support, whole, far, boss, hurt])).toBe(hurt);

  const course: Course = { radius: 0, turn: 0, lift: 0 };
  chartCourse(course, support, 0, [support, hurt]);
  // The ally is 4 from the centre, plus 0.8. It sits a quarter turn ahead of the support raider's
  // orbit angle of 0.
  expect(course).toMatchObject({ radius: 4.8, turn: Math.PI / 2 });
});
