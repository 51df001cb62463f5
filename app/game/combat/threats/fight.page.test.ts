/** Combat in a running game. */
import type { Vector3 } from "three";
import { beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import { holdFire, meteorAt, raiderAt, startRun, stopSpawning } from "../../../../test/fight";
import { advance, openGame } from "../../../../test/open-game";
import { page } from "../../core/browser/page-elements";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getHero, getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { EnemyRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { LEVELS, type SectorModifier, type SectorRow } from "../../core/tables";
import { seedRandom } from "../../core/values/random";
import { ParticlePool } from "../../engine/effects/particle-pool";
import { clearGroundMines } from "../../progression/run/clear-field";
import { emitWeaponMuzzleEffect } from "../weapons/muzzle";
import { updateProjectiles } from "../weapons/shots";
import { updateGroundHazards } from "./deck-mines";
import { getVirizaPlatformImpactY } from "./impact-height";
import { spawnSupportPickup } from "./support";

// The game is opened once and shared by the tests. Each test gets a new run and the same random
// seed, but the clock and changes to `progress` can carry over, which is why some tests put values
// back.
beforeAll(() => openGame());
beforeEach(() => {
  seedRandom(1);
  startRun();
});

it("plays a minute of sector 1", () => {
  // Nobody steers the ship, so it has to survive some hits.
  run.playerHealth = 1000;
  // The spies only record; messages still reach the console. The last check wants both lists
  // empty.
  const errors = vi.spyOn(console, "error");
  const warnings = vi.spyOn(console, "warn");
  expect(ops.getWavePlan()).toMatchObject({ regularTarget: 17, enemyTarget: 1 });

  run.nextDangerEventAt = Number.POSITIVE_INFINITY; // a Shield Current would reduce the first impact's damage
  let steps = 0;
  holdFire(); // so that the first meteor lands
  // Waits for the first landing, for 3600 steps at most so that a missing impact can't hang the
  // test. `steps` then holds the number of steps flown, and the second `advance` flies the rest of
  // the minute.
  while (run.carrierIntegrity === run.carrierMaxIntegrity && steps++ < 3600) advance(1);
  run.lastShotTime = 0;
  expect(run.carrierMaxIntegrity - run.carrierIntegrity).toBe(45);
  // Danger events may come again, and the next one is due at once.
  run.nextDangerEventAt = clock.now();
  advance(3600 - steps);
  expect(run.gameRunning).toBe(true);
  expect(run.obstaclesDodged).toBeGreaterThan(5);
  expect(run.score).toBeGreaterThan(100);
  expect(run.runCoins).toBeGreaterThan(10);
  expect([...errors.mock.calls, ...warnings.mock.calls]).toEqual([]);
});

it.each([
  [1, 930],
  [4, 721.4],
  [28, 396.7],
  [29, 392],
])("sector %i spawns a meteor every %f ms", (sector, interval) => {
  // Sectors count from 1, `levelIndex` from 0. The modifier holds nothing but a neutral rate of 1,
  // so the expected intervals are the sectors' own.
  run.levelIndex = sector - 1;
  const modifier = { virizaRate: 1 } as SectorModifier;
  expect(ops.getVirizaSpawnInterval(LEVELS[sector - 1] as SectorRow, modifier)).toBeCloseTo(interval, 1);
});

it("a piercing shot hits several targets in a line one after the other", () => {
  const mouth = services.VirizaTurret?.nextMuzzle() as Vector3;
  // The meteors stand at x = 5, 7, 9 and 11, level with the muzzle. With 0.1 health, one hit is
  // enough for each.
  const line = [0, 1, 2, 3].map((i) => meteorAt(5 + 2 * i, mouth.y, mouth.z));
  for (const meteor of line) meteor.health = 0.1;
  const lance = { ...getWeapon(), speed: 12 };
  ops.spawnProjectile(line[0] as VirizaRecord, lance, { pierce: 2 }, 0);
  // There is only one update, so this fast shot has to meet its targets within a single step. A
  // pierce of 2 means two more targets after the first: three meteors fall, the fourth stays and
  // the shot is used up.
  updateProjectiles();
  expect(line.map((meteor) => run.obstacles.includes(meteor))).toEqual([false, false, false, true]);
  expect(run.projectiles).toHaveLength(0);
});

// The columns are a label, the run's module, the ship's skills, the expected damage ratio and the
// expected extra pierce. The last row shows that pierce from both sources adds up.
it.each([
  ["nothing", "", [], 1, 0],
  ["Targeting AI", "targetingAi", [], 1.14, 1],
  ["Boss Breaker Rounds", "warBossBreaker", [], 1.22, 0],
  ["Mastery Core", "", ["mastery"], 1, 1],
  ["Targeting AI and Mastery Core", "targetingAi", ["mastery"], 1.14, 2],
])("with %s a shot at a boss has the promised bonus", (_what, module, skills, damage, pierce) => {
  ops.spawnEnemyShip(clock.now(), true);
  const shoot = () => {
    return ops.spawnProjectile(run.enemies[0] as EnemyRecord, getWeapon(), {}, 0);
  };
  // The shot without bonuses is the baseline. Comparing with it keeps the expected values
  // independent of the weapon's own damage and pierce.
  const plain = shoot();
  run.activeWaveModule = module;
  progress.shipSkills = { [getHero().id]: skills };
  const shot = shoot();
  // Skills belong to `progress`, not to the run. They are reset before the checks, so a failure
  // doesn't pass them on to later tests.
  progress.shipSkills = {};
  expect(shot.damage / plain.damage).toBeCloseTo(damage);
  expect(shot.pierce - plain.pierce).toBe(pierce);
});

it("the sentinel fires an extra shot at its target", () => {
  progress.hero = "sentinel";
  const target = meteorAt(0, 9, 0);
  run.projectiles = [];
  // Enough time for the weapon to be ready again.
  clock.skip(2000);
  ops.fireWeaponIfReady(clock.now());
  progress.hero = "scout";
  // Two shots, both at the one target: the normal one and the sentinel's extra.
  expect(run.projectiles.map((shot) => shot.target === target)).toEqual([true, true]);
});

it("effects on the ship appear at its hull, not on the deck below it", () => {
  const heights: number[] = [];
  // Replaces the particle pool's `write`, so that the height of each particle is noted instead of
  // drawn.
  const sparks = vi.spyOn(ParticlePool.prototype, "write").mockImplementation(({ y }) => heights.push(y));
  emitWeaponMuzzleEffect({ ...getWeapon(), fireRate: 500 }, 1);
  ops.applyPlayerDamage(5);
  spawnSupportPickup();
  sparks.mockRestore();
  // Without this check the next one would pass even if no particle appeared, because the minimum
  // of an empty list is infinity.
  expect(heights).not.toHaveLength(0);
  expect(Math.min(...heights)).toBeGreaterThan(2);
});

describe("a click", () => {
  // Takes pixels from the canvas's top left corner and adds the canvas's place on the page,
  // because pointer events use window coordinates.
  const click = (x: number, y: number) => {
    const { left, top } = stage.canvas.getBoundingClientRect();
    const place = { clientX: left + x, clientY: top + y, bubbles: true, button: 0 };
    stage.canvas.dispatchEvent(new PointerEvent("pointerdown", { ...place, pointerType: "mouse" }));
  };

  it.each([
    ["on a meteor", 0],
    ["slightly beside it", 50],
  ])("%s locks it, and one on empty sky keeps the lock", (_where, beside) => {
    const meteor = meteorAt(4, 3, -2);
    // A second meteor elsewhere, so that locking just anything isn't enough to pass.
    meteorAt(-6, 2, 1);
    const spot = meteor.mesh.position.clone().project(stage.camera);
    const { clientWidth: width, clientHeight: height } = stage.canvas;
    // Each pass presses the switch for announcements and then clicks the meteor. The switch starts
    // on, so the first lock is silent and the second is announced, and the setting ends as it
    // began for the next row.
    const said = ["off", "on"].map(() => {
      document.getElementById("virizaV107AnnounceTargets")?.click();
      // `project` gives coordinates from -1 to 1 with y pointing up, while pixels count downward.
      // On a canvas 600 high, a y of 0.5 becomes (1 - 0.5) / 2 * 600 = 150.
      click(((spot.x + 1) / 2) * width + beside, ((1 - spot.y) / 2) * height);
      return run.damageNoticeText;
    });
    expect(said).toEqual(["", "Viriza manually locked."]);
    click(5, height - 5);
    expect(run.lockedCombatTarget === meteor).toBe(true);
    // Gives the ship up to 60 steps to fire. Its first shot has to go for the locked meteor.
    for (let steps = 0; steps < 60 && run.projectiles.length === 0; steps++) advance(1);
    expect(run.projectiles[0]?.target === meteor).toBe(true);
  });
});

describe("the carrier", () => {
  it("takes the damage of a landing only once", () => {
    const meteor = meteorAt(9, 1, 0);
    ops.detonateVirizaOnPlatform(meteor);
    ops.detonateVirizaOnPlatform(meteor);
    expect(run.carrierMaxIntegrity - run.carrierIntegrity).toBe(45);
    expect(run.obstacles).toHaveLength(0);
  });

  // A hit of 100 costs the carrier 72, or 46 during a Shield Current. A hit of 1 still costs 1, so
  // small hits aren't reduced to nothing.
  it.each([
    [1, null, 1],
    [100, null, 72],
    [100, "shieldCurrent", 46],
  ])("damaged by %i during %s loses %i", (amount, id, lost) => {
    run.currentDangerEvent = id ? ({ id } as typeof run.currentDangerEvent) : null;
    ops.applyCarrierDamage(amount);
    expect(run.carrierMaxIntegrity - run.carrierIntegrity).toBe(lost);
  });
});

it("the reason for a run's end isn't overwritten by later hits in the same step", () => {
  run.carrierIntegrity = 1;
  const { x, z } = stage.player.position;
  // The meteor lands right where the ship is, so the same explosion can also hurt the ship after
  // the carrier has broken apart.
  ops.detonateVirizaOnPlatform(meteorAt(x, 1, z));
  expect(page.statusDisplay.textContent).toMatch(/^The evacuation carrier broke apart/);
});

it("a raider that ends the run by ramming the ship gives no points, because the result is already saved", () => {
  stopSpawning();
  const { x, z } = stage.player.position;
  raiderAt(x, z);
  Object.assign(run, { score: 500, playerHealth: 1, playerArmor: 0 });
  advance(1);
  expect([run.gameRunning, run.enemies.length, run.score]).toEqual([false, 0, 500]);
});

describe("a kill", () => {
  it("in the air pays by sector and combo, and only once", () => {
    // The combo expires 1 ms from now and the clock stands still here, so the kill still extends
    // the streak from 7 to 8.
    Object.assign(run, { levelIndex: 9, comboStreak: 7, comboExpiresAt: clock.now() + 1 });
    const meteor = meteorAt(9, 5, 0);
    ops.destroyViriza(meteor, true);
    ops.destroyViriza(meteor, true);
    expect(run).toMatchObject({ score: 23, waveVirizaAirKills: 1, comboStreak: 8 });
  });

  it("just above the deck counts as a loss", () => {
    const meteor = meteorAt(9, 0, 0);
    // The impact height depends on the meteor, so it can only be placed once it exists. At 0.22
    // above that height a kill brings no score, and a replacement is owed to the wave.
    meteor.mesh.position.y = getVirizaPlatformImpactY(meteor) + 0.22;
    ops.destroyViriza(meteor, true);
    expect(run).toMatchObject({ score: 0, waveVirizaAirKills: 0, waveReplacementSpawns: 1 });
  });

  it("of a raider pays only once", () => {
    const raider = ops.spawnEnemyShip(clock.now(), false, "fighter") as EnemyRecord;
    expect(raider.maxHealth).toBe(8);
    // The first hit far exceeds the fighter's 8 health. The two calls after it must change neither
    // the score nor the count.
    ops.damageEnemy(raider, 100, 0);
    ops.damageEnemy(raider, 100, 0);
    ops.destroyEnemy(raider, false);
    expect(run).toMatchObject({ score: 25, enemiesDestroyed: 1 });
  });

  it("of a raider flashes orange, unlike its hits", () => {
    const raider = raiderAt(9, 0);
    const flashes = [1, 1e6].map((damage) => {
      // Lets the previous flash pass, since of two flashes at the same moment only the first is
      // shown. The lethal hit therefore checks that `damageEnemy` destroys the enemy before it
      // emits `enemyHit`; the other way round, the flash would be cyan.
      clock.skip(1000);
      ops.damageEnemy(raider, damage, 0);
      return document.getElementById("virizaCombatFlash")?.style.background;
    });
    expect(flashes).toEqual([expect.stringContaining("73, 245, 255"), expect.stringContaining("255, 122, 26")]);
  });

  // In the first sector a raider is worth 4 coins before bonuses, of which 72 % is paid: 2.88,
  // rounded down to 2.
  it.each([
    // the first ship gets double coins from meteors
    ["a meteor", 0, "", 2],
    ["a meteor", 3, "salvageMagnet", 4],
    ["a raider", 0, "", 2],
    ["a raider", 3, "salvageMagnet", 5],
  ])("of %s after %i others with the module %j pays %i coins", (what, comboStreak, activeWaveModule, coins) => {
    Object.assign(run, { comboStreak, comboExpiresAt: clock.now() + 1, activeWaveModule });
    if (what === "a meteor") ops.destroyViriza(meteorAt(9, 5, 0), true);
    else {
      ops.spawnEnemyShip(clock.now(), false, "fighter");
      ops.destroyEnemy(run.enemies[0] as EnemyRecord, true);
    }
    expect(run.runCoins).toBe(coins);
  });

  it("that is the fifth in a row restores armour", () => {
    run.playerArmor = 0;
    for (let i = 0; i < 5; i++) ops.destroyViriza(meteorAt(9, 5, 0), true);
    expect(run.playerArmor).toBe(4);
    // After this pause the streak has run out, so the next kill starts again at 1 instead of
    // continuing to 6.
    clock.skip(5201);
    ops.destroyViriza(meteorAt(9, 5, 0), true);
    expect(run.comboStreak).toBe(1);
  });
});

it("a notice sometimes mentions whether the weapon is strong or weak against an enemy", () => {
  clock.skip(20_000); // an earlier test may have shown it
  const raider = ops.spawnEnemyShip(clock.now(), false, "fighter") as EnemyRecord;
  // With 1000 health the raider outlives the hits below.
  Object.assign(raider, { faction: "swarm", health: 1000 });
  const notices = vi.spyOn(ops, "showMegaToast");
  run.damageNoticeText = "";
  // With a single weapon, `noticeAffinity` returns before it notes the time, so this hit doesn't
  // delay the notice expected below.
  progress.ownedWeapons = ["frost"]; // nothing to switch to
  ops.damageEnemy(raider, 1, 0, { weaponId: "frost" });
  expect(run.damageNoticeText).toBe("");
  progress.ownedWeapons = ["pulse", "frost"];
  // The hits are 1 second apart, well within the 20 seconds between equal notices, so the second
  // frost hit adds none. Weakness has its own timer and can be mentioned soon after resistance.
  for (const weaponId of ["frost", "frost", "solar", "pulse"] as const) {
    clock.skip(1000);
    ops.damageEnemy(raider, 1, 0, { weaponId });
  }
  expect(notices.mock.calls.map(([text]) => text)).toEqual([
    "Enemy resistance: switch weapon.",
    "Weapon weakness exploited: damage increased.",
  ]);
  notices.mockRestore();
});

describe("mines", () => {
  it("spawn at most seven times per sector, even if earlier ones are gone", () => {
    const laid = Array.from({ length: 8 }, () => {
      // The deck is cleared before each attempt, so the eighth is refused because of the mines
      // laid, not those present.
      clearGroundMines();
      return ops.spawnGroundHazard(clock.now()) !== undefined;
    });
    expect(laid).toEqual([true, true, true, true, true, true, true, false]);
  });

  it("arm after a moment, then explode under the ship", () => {
    ops.spawnGroundHazard(clock.now())?.mesh.position.copy(stage.player.position);
    // Arming takes 950 ms and includes the last one: at 949 the mine lies still under the ship, at
    // 950 it explodes.
    clock.skip(949);
    updateGroundHazards();
    expect(run.groundHazards).toHaveLength(1);
    clock.skip(1);
    updateGroundHazards();
    expect(run.groundHazards).toHaveLength(0);
    expect(run.waveHullHit).toBe(true);
  });
});

// Each strike is far more than the ship or the carrier can take, and each has its own reason for
// the end.
it.each([
  ["the ship", () => ops.applyPlayerDamage(1e4, "Viriza impact damaged your hull."), /^Viriza impact damaged/],
  ["the carrier", () => ops.applyCarrierDamage(1e4), /^The evacuation carrier broke apart/],
])("the run ends with %s", (_what, strike, reason) => {
  strike();
  expect(run.gameRunning).toBe(false);
  expect(page.statusDisplay.textContent).toMatch(reason);
});
