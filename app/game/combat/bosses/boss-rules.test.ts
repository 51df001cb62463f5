/** The rules for a boss's phases, damage, volleys and flight. */
import { Group, Vector3 } from "three";
import { expect, it } from "vitest";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import type { BossAttackState } from "./attack-state";
import "./attacks/shockwave";
import { pickAttack } from "./boss-attacks";
import { type BossFight, hitOnBoss, phaseFor } from "./boss-fight";
import { keepBossInPlace, moveBoss } from "./boss-flight";
import { signatureBossOf } from "./signature-bosses";
import { volleyOf } from "./volleys";

// The limits are 0.67 and 0.34, not exact thirds: 0.67 itself is still phase 1 and 0.669 is phase
// 2, just as 0.34 is phase 2 and 0.339 is phase 3.
it("changes phase strictly below two thirds and one third", () => {
  expect([1, 0.67, 0.669, 0.34, 0.339, 0].map(phaseFor)).toEqual([1, 1, 2, 2, 3, 3]);
});

// A hit is worth 1.08 times its damage, times 0.7 under the shield and times 1.18 while the boss
// is weak. Both factors can apply at once: 10 becomes 10.8 * 0.7 * 1.18, about 8.92. A hit of 0
// still counts as 0.25.
it.each([
  ["without a shield or weakness", 10, 0, 0, 10.8],
  ["at the start of a phase", 10, 900, 2600, 10.8 * 0.7 * 1.18],
  ["while it is weak", 10, 0, 2600, 10.8 * 1.18],
  ["of no damage", 0, 0, 0, 0.25],
])("a hit on a boss %s: %f", (_, damage, shieldUntil, weakUntil, expected) => {
  // The time is 500, so 900 and 2600 still lie ahead, and 0 has passed.
  expect(hitOnBoss(damage, { shieldUntil, weakUntil } as BossFight, 500)).toBeCloseTo(expected);
});

it.each([
  ["rail", 2, [0]],
  ["rail", 3, [-0.12, 0, 0.12]],
  ["split", 3, [-0.42, -0.25, -0.08, 0.08, 0.25, 0.42]],
  ["spiral", 1, [-0.22, 0, 0.22]],
  ["spiral", 3, [-0.3, 0, 0.3]],
  ["", 3, [-0.18, 0, 0.18]],
] as const)("a volley of style %j in phase %i", (projectileStyle, phase, spreads) => {
  expect(volleyOf({ projectileStyle, phase, orbitAngle: 0 }, 0)).toEqual(spreads);
});

/**
 * The height of 9, the orbit speed of 1, the drift of length 1.41 and the shot at 9000 all exceed
 * what the tests below expect after one step, so a limit that isn't applied shows up.
 */
function bossAt(x: number, z: number): EnemyRecord {
  const mesh = new Group();
  mesh.position.set(x, 9, z);
  const motion = {
    orbitAngle: 0,
    orbitRadius: 99,
    orbitSpeed: 1,
    reactionVelocity: new Vector3(1, 1, 0),
    arrivesAt: 0,
  };
  return { ...motion, mesh, isBoss: true, phase: 1, health: 83, maxHealth: 83, nextShotAt: 9000 } as EnemyRecord;
}

it.each([
  // its position, and its distance from a ship at the centre after one step
  ["continues its orbit", 5, 5],
  ["stays above the deck", 9, 6.6],
  ["backs off from the ship", 2.5, 2.5 + 0.4 * 0.055],
])("%s", (_, x, distance) => {
  stage.player = new Group();
  const boss = bossAt(x, 0);
  keepBossInPlace(boss, 0);
  // The tolerance is 0.005, so the 0.022 units of backing off in the last case still count.
  expect(Math.hypot(boss.mesh.position.x, boss.mesh.position.z)).toBeCloseTo(distance);
  expect(boss).toMatchObject({ nextShotAt: 1500, mesh: { position: { y: 2.55 } } });
  expect(boss.reactionVelocity.length()).toBeCloseTo(0.025);
});

it("never orbits faster than its limit, no matter how often its phase rises", () => {
  const boss = bossAt(5, 0);
  moveBoss(boss, 0);
  expect(boss.orbitAngle).toBe(0.00175);
});

it.each([
  // sector, phase, the last attack, and what may come next
  [2, 1, "strike", ["strike"]],
  [2, 2, "", ["beam", "strike"]],
  [3, 1, "strike", ["beam"]],
  [1, 3, "beam", ["ring", "strike"]],
  [5, 1, "", ["beam", "ring", "strike"]],
])("in sector %i and phase %i, after %j, a boss calls one of %j", (sector, phase, last, kinds) => {
  run.levelIndex = sector - 1;
  const state = { last } as BossAttackState;
  // All picks share one state, so the expected kinds hold only while `pickAttack` leaves `last`
  // alone. Sixty picks make it very unlikely that a permitted kind is missed.
  const picked = Array.from({ length: 60 }, () => pickAttack({ phase }, state));
  expect([...new Set(picked)].sort()).toEqual(kinds);
});

it("a boss with an attack of its own calls it every other time", () => {
  run.levelIndex = 0;
  const state = { last: "", sigTurn: false } as BossAttackState;
  // The shared state carries the turn from call to call. Ordinary picks in sector 1 and phase 1
  // must not be beams, or they would look like the boss's own attack.
  const picked = Array.from({ length: 4 }, () => pickAttack({ phase: 1, __sig: "beam" }, state) === "beam");
  expect(picked).toEqual([true, false, true, false]);
});

it.each([
  [4, undefined],
  [5, "Dide Devovo"],
  [25, "Void Leviathan"],
  [30, "Dide Devovo"],
  [51, undefined],
])("sector %i has the signature boss %s", (sector, name) => {
  expect(signatureBossOf(sector)?.name).toBe(name);
});
