/** Where raiders want to fly, as a table of cases. */
import { Group } from "three";
import { expect, it } from "vitest";
import type { EnemyRecord } from "../../../core/state/records";
import { type Course, chartCourse, findDamagedAllyFor } from "./tactics";

function raider(changes: Partial<EnemyRecord>, x = 5, z = 0): EnemyRecord {
  const mesh = new Group();
  mesh.position.set(x, 0, z);
  const plain = { role: "fighter", health: 100, maxHealth: 100, strafePhase: 0, orbitAngle: 0, tacticalSide: -1 };
  return { ...plain, mesh, baseOrbitRadius: 5, isBoss: false, ...changes } as EnemyRecord;
}

it.each([
  ["a sniper keeps out", { tacticalBehavior: "retreatingSniper" }, 6.1, 0],
  ["a hurt one further", { tacticalBehavior: "retreatingSniper", health: 40 }, 7.1, 0],
  ["below a third the careful retreat", { tacticalBehavior: "retreatOnLowHull", health: 31 }, 7.1, 0],
  ["and come back above it", { tacticalBehavior: "retreatOnLowHull", health: 33 }, 5, 0.12],
  ["nearly dead, still further", { tacticalBehavior: "retreatOnLowHull", health: 21 }, 8.5, 0],
  ["a flanker swings to its side", { tacticalBehavior: "flanker" }, 5, -1.35],
  ["a charger dives, however hurt", { tacticalBehavior: "pressureCharge", role: "charger", health: 1 }, 5, 0],
] as const)("%s", (_, changes, radius, turn) => {
  const course: Course = { radius: 0, turn: 0, lift: 0 };
  chartCourse(course, raider(changes), 0, []);
  expect(course.radius).toBeCloseTo(radius);
  expect(course.turn).toBeCloseTo(turn);
});

it("support flies to an ally that is hurt and near, never to the boss", () => {
  const support = raider({ role: "support", tacticalBehavior: "allySupport" });
  const whole = raider({}, 5, 1);
  const far = raider({ health: 5 }, -5, 0);
  const boss = raider({ health: 5, isBoss: true }, 5, 1);
  const hurt = raider({ health: 50 }, 0, 4);
  expect(findDamagedAllyFor(support, [support, whole, far, boss])).toBeNull();
  expect(findDamagedAllyFor(support, [support, whole, far, boss, hurt])).toBe(hurt);

  const course: Course = { radius: 0, turn: 0, lift: 0 };
  chartCourse(course, support, 0, [support, hurt]);
  expect(course).toMatchObject({ radius: 4.8, turn: Math.PI / 2 });
});
