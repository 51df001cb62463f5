/** Perks as a pilot meets them: offered in breaks, picked by every hand, and each true to the figure in its text. */
import { beforeAll, beforeEach, expect, it, vi } from "vitest";
import { holdFire, meteorAt, startRun } from "../../../../test/fight";
import { advance, openGame } from "../../../../test/open-game";
import { arsenal } from "../../combat/weapons/arsenal";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { seedRandom } from "../../core/values/random";
import { startBreak } from "../run/wave-break";
import { startNextWave } from "../run/wave-start";
import { perkRun } from "./perk-levels";
import { choose, grant, showOffer } from "./perk-offer";
import { rollPerks } from "./perk-roll";
import { PERKS, type PerkId } from "./perks.data";

beforeAll(() => openGame());

beforeEach(() => {
  seedRandom(3);
  Object.assign(progress, { maxSector: 5, hero: "scout", weapon: "pulse" });
  startRun(3);
});

const cards = () => [...document.querySelectorAll<HTMLElement>("#prkOffer:not([hidden]) .perk")];
const key = (code: string, focused = document.body) =>
  focused.dispatchEvent(new KeyboardEvent("keydown", { code, bubbles: true, cancelable: true }));
const levels = () => Object.values(perkRun.stacks).reduce((sum, level) => sum + level, 0);

const shoot = (target: VirizaRecord) => ops.spawnProjectile(target, getWeapon(), {}, 0);

/** So many volleys at one target; answers how many shots they were. */
function volleys(count: number): number {
  meteorAt(0, 9);
  let shots = 0;
  for (let volley = 0; volley < count; volley++) {
    run.projectiles = [];
    clock.skip(2000);
    ops.fireWeaponIfReady(clock.now());
    shots += run.projectiles.length;
  }
  return shots;
}

/** What a perk's text names, as it is in play; at which level, and how much it is then. */
const FIGURES: [PerkId, number, measure: () => number, expected: number][] = [
  ["overcharge", 2, () => ops.applyCombatDamage(meteorAt(8, 9), 100, 0, false).damage, 124],
  ["loader", 3, () => timesMore("loader", () => ops.getShipAbilityModifiers().fireRateMultiplier ?? 1), 1.18],
  ["plating", 2, () => timesMore("plating", hurtShip), 0.84],
  ["bounty", 3, () => ops.getRunModuleBonuses().coinMultiplier ?? 1, 1.45],
  ["magnet", 2, () => ops.getRunModuleBonuses().magnetBonus ?? 0, 4.4],
  ["pierce", 2, () => shoot(meteorAt(0, 9)).pierce, 2],
  ["twin", 2, () => volleys(8), 10],
  ["crit", 4, () => shareOfCriticals(), 0.24],
  ["frost", 2, () => hitOnce(meteorAt(0, 9, 0, { speed: 0.02 })).speed / 0.02, 0.76],
  ["ricochet", 2, () => bounces(), 2],
  ["shockwave", 2, () => blast(), 42],
  ["wingman", 2, () => wingmenShots(), 2],
  ["nanites", 1, () => mended(), 5],
  ["secondwind", 1, () => survive(), 40],
];

/** A figure as a share of what it is without the perk. */
function timesMore(id: PerkId, measure: () => number): number {
  const withPerk = measure();
  delete perkRun.stacks[id];
  return withPerk / measure();
}

/** What a heavy hit takes from the hull. */
function hurtShip(): number {
  Object.assign(run, { playerArmor: 0, playerHitGraceUntil: 0, playerHealth: 1e6 });
  ops.applyPlayerDamage(1e5);
  return 1e6 - run.playerHealth;
}

function shareOfCriticals(): number {
  const target = meteorAt(8, 9);
  const share = () => {
    let criticals = 0;
    for (let i = 0; i < 6000; i++) if (ops.applyCombatDamage(target, 1, 0).critical) criticals++;
    return criticals / 6000;
  };
  const withPerk = share();
  delete perkRun.stacks.crit;
  // The second roll has its chance where the first one failed.
  const without = share();
  return (withPerk - without) / (1 - without);
}

function hitOnce(meteor: VirizaRecord): VirizaRecord {
  const shot = shoot(meteor);
  shot.mesh.position.copy(meteor.mesh.position);
  shot.hitTargets.add(meteor);
  ops.applyWeaponImpactEffects(shot, meteor);
  return meteor;
}

/** One after another, each at half the damage of the last. */
function bounces(): number {
  const meteors = [meteorAt(0, 9), meteorAt(3, 9), meteorAt(6, 9), meteorAt(9, 9)];
  let shot = shoot(meteors[0] as VirizaRecord);
  for (let count = 0; ; count++) {
    const target = shot.target as VirizaRecord;
    shot.mesh.position.copy(target.mesh.position);
    shot.hitTargets.add(target);
    ops.applyWeaponImpactEffects(shot, target);
    const next = run.projectiles.at(-1);
    if (!next || next === shot) return count;
    expect(next.damage).toBeCloseTo(shot.damage / 2);
    expect([next.pierce, next.mesh.position.distanceTo(target.mesh.position)]).toEqual([0, 0]);
    shot = next;
  }
}

/** What a neighbour within reach loses of 100 health; one beyond loses nothing. */
function blast(): number {
  const burst = meteorAt(6, 9);
  const near = meteorAt(6, 9, 2.5);
  const far = meteorAt(6, 9, -2.8);
  holdFire();
  ops.destroyViriza(burst, true);
  advance(1);
  expect(far.health).toBe(100);
  return 100 - near.health;
}

/** Shots in the first second, while the ship's own guns are silent. */
function wingmenShots(): number {
  holdFire();
  meteorAt(0, 12);
  const shots = new Set<unknown>();
  for (let step = 0; step < 60; step++) {
    advance(1);
    for (const shot of run.projectiles) shots.add(shot);
  }
  return shots.size;
}

/** Percent of the carrier that a break gives back. */
function mended(): number {
  run.carrierIntegrity = 100;
  startBreak("wave");
  return (100 * (run.carrierIntegrity - 100)) / run.carrierMaxIntegrity;
}

function survive(): number {
  run.playerHealth = 0;
  ops.gameOver("The hull gave way.");
  expect([run.gameRunning, perkRun.stacks.secondwind]).toEqual([true, undefined]);
  // A dash right away takes nothing from the two seconds of protection.
  ops.tryDash(clock.now(), run.playerVelocity);
  clock.skip(1900);
  expect(ops.applyPlayerDamage(10)).toBe(false);
  return (100 * run.playerHealth) / ops.getMaxHealth();
}

it.each(FIGURES)("%s at level %i does what its text says", (id, level, measure, expected) => {
  for (let i = 0; i < level; i++) grant(id);
  const digits = id === "crit" ? 1 : 2;
  expect(measure()).toBeCloseTo(expected, digits);
});

it("lets each of a triple shot's missiles bounce, and copies none of them there", () => {
  grant("ricochet");
  services.virizaGameplayV3?.give("triple");
  const target = meteorAt(0, 9);
  meteorAt(3, 9);
  shoot(target);
  for (const shot of [...run.projectiles]) {
    shot.mesh.position.copy(target.mesh.position);
    shot.hitTargets.add(target);
    ops.applyWeaponImpactEffects(shot, target);
  }
  expect(run.projectiles).toHaveLength(6);
});

it("bounces on without taking the Laser Needle's focus from its target", () => {
  progress.weapon = "laser";
  grant("ricochet");
  const target = meteorAt(0, 9);
  shoot(target);
  meteorAt(3, 9);
  hitOnce(target);
  expect([run.projectiles.length, arsenal.focusTarget === target, arsenal.focus]).toEqual([3, true, 0.07]);
});

it("has a figure for every perk", () => {
  expect([...new Set(FIGURES.map(([id]) => id))].toSorted()).toEqual(PERKS.map(({ id }) => id).toSorted());
});

it("offers three cards in a break; X takes the second, and its chip stays", () => {
  startBreak("wave");
  expect(cards().map((card) => card.querySelector("kbd")?.textContent)).toEqual(["Z", "X", "C"]);
  const { id, name } = perkRun.offer?.[1] ?? {};
  const chat = document.body.appendChild(document.createElement("input"));
  key("KeyC", chat);
  chat.remove();
  key("KeyX");
  expect([cards(), perkRun.stacks]).toEqual([[], { [id ?? ""]: 1 }]);
  expect(run.damageNoticeText).toContain(`Perk: ${name}`);
  startNextWave(clock.now());
  expect(document.querySelector("#prkChips .cockpit-chip")?.getAttribute("title")).toBe(name);
});

it("keeps its cards through a menu, and picks for a pilot who doesn't", () => {
  startBreak("wave");
  const { offer } = perkRun;
  ops.toggleMenu();
  key("KeyX"); // the menu has the keys
  advance(1200);
  ops.toggleMenu();
  expect(perkRun.offer).toBe(offer);
  advance(598);
  expect(levels()).toBe(0);
  advance(3);
  expect(offer?.map(({ id }) => id)).toContain(Object.keys(perkRun.stacks)[0]);
  expect(run.damageNoticeText).toMatch(/^Auto-picked: /);
  expect([run.waveIndex, levels(), cards()]).toEqual([2, 1, []]);
});

function forgetSectors(): void {
  Object.assign(progress, { maxSector: 1, bestSector: 1, sectorBossKills: {} });
  run.levelIndex = 0;
}

it.each([
  ["before the third sector", () => forgetSectors()],
  ["in the training", () => Object.assign(run, { tutorialMode: true })],
  ["after the last sector", () => Object.assign(run, { levelIndex: 50, levelPauseUntil: 1 })],
])("offers nothing %s", (_, prepare) => {
  prepare();
  startBreak(run.levelPauseUntil ? "sector" : "wave");
  expect(perkRun.offer).toBeNull();
});

it("draws no perk twice, none that is full, and better ones after a mission", () => {
  for (let i = 0; i < 5; i++) grant("overcharge");
  for (let i = 0; i < 200; i++) {
    const ids = rollPerks(4).map(({ id }) => id);
    expect(new Set(ids).size).toBe(4);
    expect(ids).not.toContain("overcharge");
  }
  perkRun.rareNext = true;
  expect(rollPerks().map(({ rarity }) => rarity)).not.toContain("common");
  expect(perkRun.rareNext).toBe(false);
});

it("takes everything along when the run ends, blasts that still wait as well", async () => {
  for (const id of ["shockwave", "wingman", "overcharge"] as const) grant(id);
  showOffer(PERKS.slice(0, 3));
  ops.destroyViriza(meteorAt(6, 9), true);
  ops.gameOver("The hull gave way.");
  choose("crit");
  expect([levels(), perkRun.offer]).toEqual([3, null]); // whoever reports on the run can still read them
  await vi.waitFor(() => expect(perkRun.stacks).toEqual({}));
  ops.startGame({ sector: 3 });
  const meteor = meteorAt(6, 9);
  holdFire();
  advance(1);
  expect(meteor.health).toBe(100);
});
