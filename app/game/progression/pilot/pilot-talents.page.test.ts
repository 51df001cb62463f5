/** Talents as a pilot meets them: bought with the points of their levels, and each true to the figure in its text. */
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
import { rankOf } from "./talent-ranks";
import { TALENTS, type TalentId } from "./talents.data";

beforeAll(() => openGame());

beforeEach(() => {
  seedRandom(3);
  run.gameRunning = false;
  Object.assign(progress, { tutorialComplete: true, maxSector: 5, pilotXp: 560, hero: "scout", talents: {} });
  progress.coins = 100_000;
});

const talents = () => services.virizaTalents as NonNullable<typeof services.virizaTalents>;

function fly(ranks: Partial<Record<TalentId, number>> = {}): void {
  progress.talents = ranks;
  startRun(4);
}

const meteor = () => meteorAt(8, 9, 0, { health: 1e6, maxHealth: 1e6 });

function boss(): EnemyRecord {
  return ops.spawnEnemyShip(clock.now(), true) as EnemyRecord;
}

const hit = (target: VirizaRecord | EnemyRecord) => ops.applyCombatDamage(target, 100, 0, false).damage;

/** The share of hits that are no critical ones: the talent gives each of them a second chance. */
function plainHits(): number {
  const target = meteor();
  let plain = 0;
  for (let i = 0; i < 20_000; i++) if (!ops.applyCombatDamage(target, 1, 0).critical) plain++;
  return plain / 20_000;
}

/** Missiles of a salvo, and seconds until the next one. */
function salvo(): { missiles: number; recharge: number } {
  const kit = services.virizaSalvo as NonNullable<typeof services.virizaSalvo>;
  for (let i = 0; i < 10; i++) meteor();
  kit.launch();
  const missiles = kit.state.missiles.length;
  return { missiles, recharge: (kit.state.readyAt - kit.state.clock) / 1000 };
}

function hurtShip(): number {
  Object.assign(run, { playerArmor: 0, playerHitGraceUntil: 0, playerHealth: 1e6 });
  ops.applyPlayerDamage(1e5);
  return 1e6 - run.playerHealth;
}

function hurtCarrier(): number {
  run.carrierIntegrity = 1e6;
  ops.applyCarrierDamage(1e5);
  return 1e6 - run.carrierIntegrity;
}

/** Hull that comes back in a second of play. */
function regained(): number {
  run.lastSpawnTime = Number.POSITIVE_INFINITY;
  run.playerHealth = 50;
  advance(60);
  return run.playerHealth - 50;
}

function armourOfNextSector(): number {
  run.playerArmor = 5;
  startNextLevel(clock.now());
  return run.playerArmor - 5;
}

/** Shots of a deck turret in a second. */
function turretRate(): number {
  const defence = services.virizaCarrierDefense as NonNullable<typeof services.virizaCarrierDefense>;
  defence.buy("turret");
  meteor().mesh.position.set(8, 5, 8);
  const [turret] = defence.state.turrets;
  if (!turret) return 0;
  for (let step = 0; step < 120 && turret.fired === 0; step++) advance(1);
  return 1000 / (turret.next - clock.now());
}

function domeSeconds(): number {
  const defence = services.virizaCarrierDefense as NonNullable<typeof services.virizaCarrierDefense>;
  run.carrierIntegrity = 10;
  defence.activateShield();
  return (defence.state.domeUntil - clock.now()) / 1000;
}

/** Percent of the carrier that comes back in a break, with a menu opened in its countdown. */
function mended(): number {
  run.carrierIntegrity = 100;
  startBreak("wave");
  ops.toggleMenu();
  clock.skip(5000);
  ops.toggleMenu();
  advance(30);
  return (100 * (run.carrierIntegrity - 100)) / run.carrierMaxIntegrity;
}

const coins = () => ops.getRunModuleBonuses().coinMultiplier ?? 1;
const turretPrice = () => services.virizaCarrierDefense?.price.turret() ?? 0;

/** What a talent's text names, as it is in play; at which rank, and what it is then beside what it was without. */
const FIGURES: [TalentId, rank: number, measure: () => number, "times" | "plus", expected: number][] = [
  ["gunnery", 5, () => hit(meteor()), "times", 1.15],
  ["trigger", 3, () => ops.getShipAbilityModifiers().fireRateMultiplier ?? 1, "times", 1.06],
  ["precision", 3, plainHits, "times", 0.94],
  ["slayer", 3, () => hit(boss()), "times", 1.3],
  ["slayer", 3, () => hit(meteor()), "times", 1],
  ["salvoPlus", 2, () => salvo().missiles, "plus", 2],
  ["hull", 5, () => run.playerHealth, "times", 1.25],
  ["reactive", 3, hurtShip, "times", 0.91],
  ["regen", 3, regained, "plus", 1.5],
  ["plating", 2, armourOfNextSector, "plus", 20],
  ["reload", 3, () => salvo().recharge, "times", 0.76],
  ["deck", 5, hurtCarrier, "times", 0.8],
  ["crew", 3, turretRate, "times", 1.24],
  ["capacitor", 3, domeSeconds, "plus", 3],
  ["repairs", 3, mended, "plus", 9],
  ["quarter", 3, coins, "times", 1.12],
  ["quarter", 3, turretPrice, "times", 0.85],
];

it.each(FIGURES)("%s at rank %i does what its text says", (id, rank, measure, kind, expected) => {
  fly();
  const without = measure();
  fly({ [id]: rank });
  const change = kind === "times" ? measure() / without : measure() - without;
  expect(change).toBeCloseTo(expected);
});

it("has a figure for every talent", () => {
  expect([...new Set(FIGURES.map(([id]) => id))].toSorted()).toEqual(TALENTS.map(({ id }) => id).toSorted());
});

it("sells one rank for each pilot level, from the third on, and gives all back between runs", () => {
  progress.pilotXp = 559;
  expect(talents().add("gunnery")).toBe(false);
  progress.pilotXp = 560;
  progress.talents = { retired: 2 };
  expect([1, 2, 3, 4].map(() => talents().add("gunnery"))).toEqual([true, true, true, false]);
  expect(talents().add("toString" as TalentId)).toBe(false);
  ops.startGame({ sector: 4 });
  expect([talents().reset(), rankOf("gunnery")]).toEqual([false, 3]);
  run.gameRunning = false;
  expect([talents().reset(), progress.talents, talents().points()]).toEqual([true, {}, 3]);
});
