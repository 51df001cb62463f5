/** Rules for fire rate, target choice and collisions of shots. */
import { Group, Scene, Vector3 } from "three";
import { beforeEach, describe, expect, it } from "vitest";
import "../../all-files";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import type { CombatTarget, EnemyRecord, PlayerProjectileRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { getVirizaPlatformImpactY } from "../threats/impact-height";
import { priorityBonus, scoreCombatTarget } from "../threats/target-score";
import { volleyInterval } from "./fire-control";
import { touchTime } from "./swept-hit";
import type { TargetChoice } from "./target-choice";

const NOW = 100_000;
const at = (x: number, y = 0) => {
  const mesh = new Group();
  mesh.position.set(x, y, 0);
  return mesh;
};
const healthy = { health: 8, maxHealth: 8 };

/**
 * A partial record, cast to the full type: a field that isn't set here reads as undefined, so code
 * that starts to use another one needs it added. The same goes for `meteor`.
 */
function raider(x: number, nextShotAt = NOW + 1000): EnemyRecord {
  const added = { ...healthy, mesh: at(x), isBoss: false, role: "fighter", nextShotAt } as EnemyRecord;
  run.enemies.push(added);
  return added;
}

function meteor(y: number, x = 12): VirizaRecord {
  const added = { type: "viriza", mesh: at(x, y), radius: 0.82, speed: 0.026, health: 10, isBoss: false };
  run.obstacles.push(added as VirizaRecord);
  return added as VirizaRecord;
}

beforeEach(() => {
  clock.hold();
  stage.scene = new Scene();
  stage.player = new Group();
  // The helpers add to these lists, so they are emptied for each test. The new player stands at
  // the origin, which makes a raider's x its distance.
  Object.assign(run, { enemies: [], obstacles: [], groundHazards: [], projectiles: [], lockedCombatTarget: null });
});

describe("time between two volleys", () => {
  // The numbers are priority, pressure, shots in the air and the result. From a base of 500, the
  // rows expect factors of 0.82, 0.82 × 0.93, 1.2, 1.36 and 0.84; a priority of 300 is not yet
  // urgent, 341 is.
  it.each([
    ["at a meteor", { type: "viriza" }, 300, 0, 0, 410],
    ["at an urgent meteor", { type: "viriza" }, 341, 0, 0, 381.3],
    ["at a raider under pressure", {}, 0, 10, 0, 600],
    ["with 60 shots in the air", {}, 0, 0, 60, 680],
    ["at an exposed raider", { statusExposedUntil: NOW + 1 }, 0, 0, 0, 420],
  ])("%s", (_when, item, priority, pressure, shots, expected) => {
    const choice = { item, priority } as TargetChoice;
    expect(volleyInterval(500, choice, NOW, pressure, shots)).toBeCloseTo(expected, 1);
  });
});

describe("target score", () => {
  // Ten units more distance cost 130 points, and a shot due in 559 instead of 1000 adds 86. Beyond
  // 16 the score is minus infinity, so a target in range wins.
  it.each([
    ["a fighter", 6, 1000, 332],
    ["a fighter about to fire", 6, 559, 418],
    ["a fighter at maximum range", 16, 1000, 202],
    ["a fighter out of range", 16.01, 1000, Number.NEGATIVE_INFINITY],
  ])("%s", (_what, distance, untilShot, score) => {
    expect(scoreCombatTarget(raider(distance, NOW + untilShot), NOW)).toBe(score);
  });

  it("rises while a meteor is about to land", () => {
    const impact = getVirizaPlatformImpactY({ radius: 0.82 });
    // A share of 0 is a height of 9.5, and 1 is the height of impact. The bonus jumps to 420 near
    // 0.45 and has grown to 940 at impact.
    const bonusAt = (share: number) => priorityBonus(meteor(impact + (1 - share) * (9.5 - impact)));
    expect([0.44, 0.4501, 1].map((share) => Math.round(bonusAt(share)))).toEqual([0, 420, 940]);
  });
});

it.each([
  ["enough damage is", 12, 1],
  ["not quite enough damage is", 10.5, 0],
])("if %s on its way to the most urgent meteor, the guns choose meteor %#", (_what, virizaDamage, chosen) => {
  // The lower meteor is the urgent one. A shot of 10.5 exceeds its 10 health but isn't relied on;
  // with 12, the guns turn to the other meteor.
  const meteors = [meteor(2, 8), meteor(9, 8)];
  const shot = { target: meteors[0], hitTargets: new Set(), virizaDamage };
  run.projectiles.push(shot as unknown as PlayerProjectileRecord);
  expect(ops.findPrimaryTarget(NOW)?.item).toBe(meteors[chosen] as CombatTarget);
});

// The target has radius 1 around x = 5, and the result is the share of the path flown at first
// contact: the surface begins at 4 of 10, hence 0.4. Infinity means no contact.
it.each([
  ["hits the target on its path", [0, 0, 0], [10, 0, 0], 0.4],
  ["starts inside the target", [5, 0.5, 0], [10, 0, 0], 0],
  ["passes beside the target", [0, 1.01, 0], [10, 1.01, 0], Number.POSITIVE_INFINITY],
  ["stops before the target", [0, 0, 0], [3.9, 0, 0], Number.POSITIVE_INFINITY],
])("a shot that %s", (_what, start, end, time) => {
  const [from, to] = [new Vector3(...start), new Vector3(...end)];
  expect(touchTime(from, to, new Vector3(5, 0, 0), 1)).toBeCloseTo(time);
});
