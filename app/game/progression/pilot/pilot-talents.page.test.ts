/** Talents in the browser: each has exactly the effect that its text promises, and ranks cost points. */
import { beforeAll, beforeEach, expect, it } from "vitest";
import { meteorAt, startRun } from "../../../../test/fight";
import { advance, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { EnemyRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { seedRandom } from "../../core/values/random";
import { startNextLevel } from "../run/sector";
import { startBreak } from "../run/wave-break";
import { talentRank } from "./talent-ranks";
import { TALENTS, type TalentId } from "./talents.data";

beforeAll(() => openGame());

beforeEach(() => {
  // A fixed seed makes the critical hits in `normalHits` the same on each execution of a test.
  seedRandom(3);
  run.gameRunning = false;
  Object.assign(progress, { tutorialComplete: true, maxSector: 5, pilotXp: 560, hero: "scout", talents: {} });
  progress.coins = 100_000;
});

const talents = () => services.virizaTalents as NonNullable<typeof services.virizaTalents>;

/**
 * Writes the ranks straight into the record, without points and without the `applyMods` that a
 * purchase triggers. They are set before the run starts because the salvo and the carrier's
 * defence hold copies of their modifiers, which are refreshed when a wave is prepared.
 */
function fly(ranks: Partial<Record<TalentId, number>> = {}): void {
  progress.talents = ranks;
  startRun(4);
}

/**
 * The huge health lets one meteor outlast the 20,000 hits of `normalHits`.
 */
const meteor = () => meteorAt(8, 9, 0, { health: 1e6, maxHealth: 1e6 });

function boss(): EnemyRecord {
  return ops.spawnEnemyShip(clock.now(), true) as EnemyRecord;
}

/**
 * The last argument switches critical hits off, so the damage depends on the talent factors alone
 * and two measurements can be compared exactly.
 */
const hit = (target: VirizaRecord | EnemyRecord) => ops.applyCombatDamage(target, 100, 0, false).damage;

/** The fraction of hits that aren't critical. The precision talent turns some of them into critical hits. */
function normalHits(): number {
  const target = meteor();
  let normal = 0;
  // The 20,000 hits keep the random error of the fraction near 0.002, below the 0.005 that
  // `toBeCloseTo` tolerates by default. Far fewer would make the result depend on the seed.
  for (let i = 0; i < 20_000; i++) if (!ops.applyCombatDamage(target, 1, 0).critical) normal++;
  return normal / 20_000;
}

/** The number of missiles in a salvo, and the seconds until the next one. */
function salvo(): { missiles: number; recharge: number } {
  const kit = services.virizaSalvo as NonNullable<typeof services.virizaSalvo>;
  for (let i = 0; i < 10; i++) meteor();
  kit.launch();
  const missiles = kit.state.missiles.length;
  return { missiles, recharge: (kit.state.readyAt - kit.state.clock) / 1000 };
}

function hurtShip(): number {
  // Armour and the grace period after a hit are cleared, so that neither hides part of the damage.
  // The ship has ten times the health that the hit could take, so it survives and the loss isn't
  // cut off at zero.
  Object.assign(run, { playerArmor: 0, playerHitGraceUntil: 0, playerHealth: 1e6 });
  ops.applyPlayerDamage(1e5);
  return 1e6 - run.playerHealth;
}

function hurtCarrier(): number {
  run.carrierIntegrity = 1e6;
  ops.applyCarrierDamage(1e5);
  return 1e6 - run.carrierIntegrity;
}

/** Hull regenerated in one second. */
function hullRegenerated(): number {
  // With an infinite last spawn time, the time since the last spawn stays below any interval, so
  // no new obstacle disturbs the measurement.
  run.lastSpawnTime = Number.POSITIVE_INFINITY;
  // Well below the maximum, because the talent never heals beyond it and a fuller hull would show
  // too small a gain.
  run.playerHealth = 50;
  advance(60);
  return run.playerHealth - 50;
}

function armourOfNextSector(): number {
  // A low start leaves room for the bonus, which is capped at the missing armour. What the sector
  // itself may add is in both measurements and cancels out in the difference.
  run.playerArmor = 5;
  startNextLevel(clock.now());
  return run.playerArmor - 5;
}

/** Shots per second of a deck turret. */
function turretRate(): number {
  const defence = services.virizaCarrierDefense as NonNullable<typeof services.virizaCarrierDefense>;
  defence.buy("turret");
  meteor().mesh.position.set(8, 5, 8);
  const [turret] = defence.state.turrets;
  if (!turret) return 0;
  // Advances one step at a time and stops at the first shot, at most 120 steps later. Just then
  // `next` lies a full interval ahead; in later steps the remaining time would be shorter and the
  // rate would come out too high.
  for (let step = 0; step < 120 && turret.fired === 0; step++) advance(1);
  return 1000 / (turret.next - clock.now());
}

function domeSeconds(): number {
  const defence = services.virizaCarrierDefense as NonNullable<typeof services.virizaCarrierDefense>;
  run.carrierIntegrity = 10;
  defence.activateShield();
  return (defence.state.domeUntil - clock.now()) / 1000;
}

/** Percent of the carrier repaired in a break. The menu is opened in between, which must not repair it twice. */
function carrierRepaired(): number {
  run.carrierIntegrity = 100;
  startBreak("wave");
  ops.toggleMenu();
  clock.skip(5000);
  ops.toggleMenu();
  advance(30);
  // The repair as a percentage of the carrier's maximum, which is how the talent defines it: rank
  // 3 adds 9 points to whatever a break repairs without it.
  return (100 * (run.carrierIntegrity - 100)) / run.carrierMaxIntegrity;
}

const coins = () => ops.getRunModuleBonuses().coinMultiplier ?? 1;
const turretPrice = () => services.virizaCarrierDefense?.price.turret() ?? 0;

/** For each talent, the figure that its text promises to change: measured in the game, compared with rank 0. */
const FIGURES: [TalentId, rank: number, measure: () => number, "times" | "plus", expected: number][] = [
  ["gunnery", 5, () => hit(meteor()), "times", 1.15],
  ["trigger", 3, () => ops.getShipAbilityModifiers().fireRateMultiplier ?? 1, "times", 1.06],
  ["precision", 3, normalHits, "times", 0.94],
  ["slayer", 3, () => hit(boss()), "times", 1.3],
  ["slayer", 3, () => hit(meteor()), "times", 1],
  ["salvoPlus", 2, () => salvo().missiles, "plus", 2],
  ["hull", 5, () => run.playerHealth, "times", 1.25],
  ["reactive", 3, hurtShip, "times", 0.91],
  ["regen", 3, hullRegenerated, "plus", 1.5],
  ["plating", 2, armourOfNextSector, "plus", 20],
  ["reload", 3, () => salvo().recharge, "times", 0.76],
  ["deck", 5, hurtCarrier, "times", 0.8],
  ["crew", 3, turretRate, "times", 1.24],
  ["capacitor", 3, domeSeconds, "plus", 3],
  ["repairs", 3, carrierRepaired, "plus", 9],
  ["quarter", 3, coins, "times", 1.12],
  ["quarter", 3, turretPrice, "times", 0.85],
];

// The figure without the talent is measured in the same test, so the expected values don't depend
// on the balance of ships or weapons. If a hull of 80 became 100, for example, the change would be
// 1.25.
it.each(FIGURES)("%s at rank %i does what its text says", (id, rank, measure, kind, expected) => {
  fly();
  const without = measure();
  fly({ [id]: rank });
  const change = kind === "times" ? measure() / without : measure() - without;
  expect(change).toBeCloseTo(expected);
});

// The set drops the second rows of `slayer` and `quarter`, and sorting makes the order irrelevant.
// A talent that is added without a row in `FIGURES` fails here.
it("tests every talent", () => {
  expect([...new Set(FIGURES.map(([id]) => id))].toSorted()).toEqual(TALENTS.map(({ id }) => id).toSorted());
});

it("sells one rank per pilot level, from level 3 on, and refunds them only between runs", () => {
  // One point of experience short of the level that gives the first talent points.
  progress.pilotXp = 559;
  expect(talents().add("gunnery")).toBe(false);
  progress.pilotXp = 560;
  // The record may still hold ranks of an id that isn't a talent. They must not use up points: the
  // three points of this level still buy three ranks, and the fourth purchase fails.
  progress.talents = { retired: 2 };
  expect([1, 2, 3, 4].map(() => talents().add("gunnery"))).toEqual([true, true, true, false]);
  expect(talents().add("toString" as TalentId)).toBe(false);
  ops.startGame({ sector: 4 });
  // During a run the refund is refused and the ranks stay as they were.
  expect([talents().reset(), talentRank("gunnery")]).toEqual([false, 3]);
  run.gameRunning = false;
  // The array is evaluated from left to right, so the talents and points are read after the
  // refund. It empties the record, including the unknown id, and gives back all three points.
  expect([talents().reset(), progress.talents, talents().points()]).toEqual([true, {}, 3]);
});
