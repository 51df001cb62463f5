/** Perks in the browser: offered in breaks, picked by key, and each with exactly the effect that its text promises. */
import { beforeAll, beforeEach, expect, it } from "vitest";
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

// The game opens once and all tests share the page, so the state they depend on is set again
// before each one.
beforeAll(() => openGame());

// The fixed seed makes random picks repeatable. The sector progress keeps perks unlocked, which
// lockPerks reverses for one case.
beforeEach(() => {
  seedRandom(3);
  Object.assign(progress, { maxSector: 5, hero: "scout", weapon: "pulse" });
  startRun(3);
});

/**
 * Closing an offer only hides it and leaves its cards in the document, so the selector has to
 * exclude a hidden one.
 */
const cards = () => [...document.querySelectorAll<HTMLElement>("#prkOffer:not([hidden]) .perk")];
/**
 * The event must bubble, because the game listens on the window while the key may be pressed in a
 * focused input.
 */
const key = (code: string, focused = document.body) =>
  focused.dispatchEvent(new KeyboardEvent("keydown", { code, bubbles: true, cancelable: true }));
const levels = () => Object.values(perkRun.stacks).reduce((sum, level) => sum + level, 0);

const shoot = (target: VirizaRecord) => ops.spawnProjectile(target, getWeapon(), {}, 0);

/** Fires this many volleys at one target and returns the number of shots. */
function volleys(count: number): number {
  // Gives the guns, and the extra missile of Twin Barrel, something to aim at.
  meteorAt(0, 9);
  let shots = 0;
  for (let volley = 0; volley < count; volley++) {
    // Emptied each time, so that the length counts the shots of this volley alone.
    run.projectiles = [];
    clock.skip(2000);
    ops.fireWeaponIfReady(clock.now());
    shots += run.projectiles.length;
  }
  // With Twin Barrel at level 2, the 4th and 8th volleys add a missile each, so 8 volleys give 10
  // shots.
  return shots;
}

/** For each perk, the figure that its text promises at a level, measured in the game. */
const FIGURES: [PerkId, number, measure: () => number, expected: number][] = [
  ["overcharge", 2, () => ops.applyCombatDamage(meteorAt(8, 9), 100, 0, false).damage, 124],
  ["loader", 3, () => ratioTo("loader", () => ops.getShipAbilityModifiers().fireRateMultiplier ?? 1), 1.18],
  ["plating", 2, () => ratioTo("plating", hurtShip), 0.84],
  ["bounty", 3, () => ops.getRunModuleBonuses().coinMultiplier ?? 1, 1.45],
  ["magnet", 2, () => ops.getRunModuleBonuses().magnetBonus ?? 0, 4.4],
  ["pierce", 2, () => shoot(meteorAt(0, 9)).pierce, 2],
  ["twin", 2, () => volleys(8), 10],
  ["crit", 4, () => addedCriticalChance(), 0.24],
  ["frost", 2, () => hitOnce(meteorAt(0, 9, 0, { speed: 0.02 })).speed / 0.02, 0.76],
  ["ricochet", 2, () => bounces(), 2],
  ["shockwave", 2, () => blastDamage(), 42],
  ["wingman", 2, () => wingmenShots(), 2],
  ["nanites", 1, () => carrierRepaired(), 5],
  ["secondwind", 1, () => hullAfterRescue(), 40],
];

/** A figure, divided by what it is without the perk. */
function ratioTo(id: PerkId, measure: () => number): number {
  // Must be measured first, since the next line removes the perk for the comparison.
  const withPerk = measure();
  delete perkRun.stacks[id];
  return withPerk / measure();
}

/** Hull damage by a heavy hit. */
function hurtShip(): number {
  // No armour may absorb damage, and no grace time from the first measurement may block the
  // second. The health far exceeds the hit, so the ship survives it.
  Object.assign(run, { playerArmor: 0, playerHitGraceUntil: 0, playerHealth: 1e6 });
  ops.applyPlayerDamage(1e5);
  return 1e6 - run.playerHealth;
}

function addedCriticalChance(): number {
  const target = meteorAt(8, 9);
  const criticalRate = () => {
    let criticals = 0;
    // Many hits are needed because the rate is only an estimate, and it is measured twice.
    for (let i = 0; i < 6000; i++) if (ops.applyCombatDamage(target, 1, 0).critical) criticals++;
    return criticals / 6000;
  };
  const withPerk = criticalRate();
  delete perkRun.stacks.crit;
  // The perk rolls a second time, but only for hits that weren't critical anyway.
  const without = criticalRate();
  // Solves with = without + (1 - without) * perk for the perk's share. For example, rates of 0.316
  // and 0.1 give 0.216 / 0.9 = 0.24.
  return (withPerk - without) / (1 - without);
}

/**
 * Stages an impact without flying the shot. Its position is where a bounce starts and searches,
 * and `hitTargets` keeps it from bouncing back to the same meteor.
 */
function hitOnce(meteor: VirizaRecord): VirizaRecord {
  const shot = shoot(meteor);
  shot.mesh.position.copy(meteor.mesh.position);
  shot.hitTargets.add(meteor);
  ops.applyWeaponImpactEffects(shot, meteor);
  return meteor;
}

/** Counts the bounces of a shot. Each has half the damage of the one before. */
function bounces(): number {
  // Neighbours are 3 apart, within the bounce range of 6.5. With four meteors, two bounces still
  // leave one unhit, so the perk's level sets the limit and not a lack of targets.
  const meteors = [meteorAt(0, 9), meteorAt(3, 9), meteorAt(6, 9), meteorAt(9, 9)];
  let shot = shoot(meteors[0] as VirizaRecord);
  for (let count = 0; ; count++) {
    const target = shot.target as VirizaRecord;
    shot.mesh.position.copy(target.mesh.position);
    shot.hitTargets.add(target);
    ops.applyWeaponImpactEffects(shot, target);
    // A bounced shot is appended to the list. If the last entry is still the current shot, there
    // was no bounce and the count is final.
    const next = run.projectiles.at(-1);
    if (!next || next === shot) return count;
    expect(next.damage).toBeCloseTo(shot.damage / 2);
    expect([next.pierce, next.mesh.position.distanceTo(target.mesh.position)]).toEqual([0, 0]);
    shot = next;
  }
}

/** Damage to a meteor within range. One out of range must take none. */
function blastDamage(): number {
  const exploding = meteorAt(6, 9);
  // At level 2 the blast must reach this meteor at 2.5 but not the next one at 2.8 on the other
  // side.
  const near = meteorAt(6, 9, 2.5);
  const far = meteorAt(6, 9, -2.8);
  // Shots from the ship would add to the damage measured here.
  holdFire();
  ops.destroyViriza(exploding, true);
  // The explosion is queued and takes effect in a simulation step.
  advance(1);
  expect(far.health).toBe(100);
  return 100 - near.health;
}

/** Shots in the first second, while the ship itself doesn't fire. */
function wingmenShots(): number {
  holdFire();
  meteorAt(0, 12);
  // A shot stays in flight over several steps, and the set counts it once.
  const shots = new Set<unknown>();
  for (let step = 0; step < 60; step++) {
    advance(1);
    for (const shot of run.projectiles) shots.add(shot);
  }
  // The drones first fire after 600 and 950 ms and then wait another 950 ms, so each gets exactly
  // one shot in this second.
  return shots.size;
}

/** Percent of the carrier repaired in a break. */
function carrierRepaired(): number {
  run.carrierIntegrity = 100;
  startBreak("wave");
  return (100 * (run.carrierIntegrity - 100)) / run.carrierMaxIntegrity;
}

function hullAfterRescue(): number {
  // Second Wind steps in only when the ship or carrier is really lost, so the health must be zero
  // before `gameOver` is called.
  run.playerHealth = 0;
  ops.gameOver("The hull gave way.");
  expect([run.gameRunning, perkRun.stacks.secondwind]).toEqual([true, undefined]);
  // A dash must not shorten the two seconds of invulnerability.
  ops.tryDash(clock.now(), run.playerVelocity);
  // Just short of the 2000 ms of protection, so the hit must still be refused.
  clock.skip(1900);
  expect(ops.applyPlayerDamage(10)).toBe(false);
  return (100 * run.playerHealth) / ops.getMaxHealth();
}

it.each(FIGURES)("%s at level %i does what its text says", (id, level, measure, expected) => {
  for (let i = 0; i < level; i++) grant(id);
  // One digit allows an error of 0.05 instead of 0.005, because the critical chance is sampled.
  const digits = id === "crit" ? 1 : 2;
  expect(measure()).toBeCloseTo(expected, digits);
});

it("lets each missile of a triple shot bounce once, without tripling the bounced ones", () => {
  grant("ricochet");
  services.virizaGameplayV3?.give("triple");
  const target = meteorAt(0, 9);
  meteorAt(3, 9);
  shoot(target);
  // Loops over a copy, because each bounce adds to the list and the bounced shots must not be hit
  // as well. Three missiles plus three bounces make six.
  for (const shot of [...run.projectiles]) {
    shot.mesh.position.copy(target.mesh.position);
    shot.hitTargets.add(target);
    ops.applyWeaponImpactEffects(shot, target);
  }
  expect(run.projectiles).toHaveLength(6);
});

it("keeps the Laser Needle's focus on its target when a shot bounces", () => {
  progress.weapon = "laser";
  grant("ricochet");
  const target = meteorAt(0, 9);
  shoot(target);
  meteorAt(3, 9);
  hitOnce(target);
  // Two shots at the target and one bounce make three. The bounced shot aims at the other meteor,
  // yet the focus must stay on the first.
  expect([run.projectiles.length, arsenal.focusTarget === target, arsenal.focus]).toEqual([3, true, 0.07]);
});

it("tests every perk", () => {
  // Fails as soon as a perk is added to the table without a figure above.
  expect([...new Set(FIGURES.map(([id]) => id))].toSorted()).toEqual(PERKS.map(({ id }) => id).toSorted());
});

it("offers three cards in a break; X picks the second, whose chip then appears", () => {
  startBreak("wave");
  expect(cards().map((card) => card.querySelector("kbd")?.textContent)).toEqual(["Z", "X", "C"]);
  const { id, name } = perkRun.offer?.[1] ?? {};
  const chat = document.body.appendChild(document.createElement("input"));
  // A key typed into a text field must not pick. Otherwise the third card would be taken and the
  // offer closed before X is pressed.
  key("KeyC", chat);
  chat.remove();
  key("KeyX");
  expect([cards(), perkRun.stacks]).toEqual([[], { [id ?? ""]: 1 }]);
  expect(run.damageNoticeText).toContain(`Perk: ${name}`);
  startNextWave(clock.now());
  expect(document.querySelector("#prkChips .cockpit-chip")?.getAttribute("title")).toBe(name);
});

it("keeps the offer while the menu is open, and picks at random when the break is over", () => {
  startBreak("wave");
  // Kept for later comparison, because closing the offer sets `perkRun.offer` to null.
  const { offer } = perkRun;
  ops.toggleMenu();
  key("KeyX"); // ignored under the menu
  // Twice as many steps as the break lasts: under the menu its time must stand still.
  advance(1200);
  ops.toggleMenu();
  expect(perkRun.offer).toBe(offer);
  // The break ends at about 600 steps, so nothing may be picked yet, while three more steps bring
  // the automatic pick.
  advance(598);
  expect(levels()).toBe(0);
  advance(3);
  expect(offer?.map(({ id }) => id)).toContain(Object.keys(perkRun.stacks)[0]);
  expect(run.damageNoticeText).toMatch(/^Auto-picked: /);
  expect([run.waveIndex, levels(), cards()]).toEqual([2, 1, []]);
});

function lockPerks(): void {
  Object.assign(progress, { maxSector: 1, bestSector: 1, sectorBossKills: {} });
  run.levelIndex = 0;
}

// Each case breaks one of the three conditions for an offer: perks unlocked, no training, and a
// sector still to come.
it.each([
  ["before the third sector", () => lockPerks()],
  ["during the training", () => Object.assign(run, { tutorialMode: true })],
  ["after the last sector", () => Object.assign(run, { levelIndex: 50, levelPauseUntil: 1 })],
])("offers nothing %s", (_, prepare) => {
  prepare();
  startBreak(run.levelPauseUntil ? "sector" : "wave");
  expect(perkRun.offer).toBeNull();
});

it("offers no perk twice, none at its maximum level, and only rarer ones after a mission", () => {
  for (let i = 0; i < 5; i++) grant("overcharge");
  // The picks are random, so a single roll could miss a duplicate or a perk at its maximum by
  // luck.
  for (let i = 0; i < 200; i++) {
    const ids = rollPerks(4).map(({ id }) => id);
    expect(new Set(ids).size).toBe(4);
    expect(ids).not.toContain("overcharge");
  }
  perkRun.rareNext = true;
  // Common perks drop out only if enough rarer ones remain to fill the offer. Seven are available
  // here for three cards.
  expect(rollPerks().map(({ rarity }) => rarity)).not.toContain("common");
  expect(perkRun.rareNext).toBe(false);
});

it("resets everything after the run, including queued explosions", async () => {
  for (const id of ["shockwave", "wingman", "overcharge"] as const) grant(id);
  showOffer(PERKS.slice(0, 3));
  ops.destroyViriza(meteorAt(6, 9), true);
  ops.gameOver("The hull gave way.");
  // The end of the run has already closed the offer, so this must grant nothing and the sum stays
  // at 3.
  choose("crit");
  expect([levels(), perkRun.offer]).toEqual([3, null]); // reports of the run's end can still read them
  // The reset waits for a timer of 50 ms, so the test has to poll for it.
  await expect.poll(() => perkRun.stacks).toEqual({});
  ops.startGame({ sector: 3 });
  // Stands where the explosion was queued in the last run, so a leftover blast would cost it
  // health.
  const meteor = meteorAt(6, 9);
  holdFire();
  advance(1);
  expect(meteor.health).toBe(100);
});
