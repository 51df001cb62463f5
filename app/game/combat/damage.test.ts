/** What hits and kills are worth, as tables of cases. */
import { Group, PerspectiveCamera, Scene, Vector3 } from "three";
import { beforeEach, describe, expect, it, vi } from "vitest";
import "../rooms";
import { clock } from "../core/clock";
import { ops } from "../core/operations";
import { progress } from "../core/progress";
import { seedRandom } from "../core/random";
import type { EnemyRecord, VirizaRecord } from "../core/records";
import { run } from "../core/run";
import { stage } from "../core/stage";
import { blastAt } from "../meteors/deck-impact";
import { splitHit } from "./ship-damage";

// Effects ask the system how much motion it wants.
vi.stubGlobal("window", { matchMedia: () => ({ matches: false }) });

// The run, the stage and the clock are shared between tests, so each test starts from the same
// values. Fields missing here, such as levelMinesSpawned and the coins, are set or compared by the
// tests that need them.
beforeEach(() => {
  clock.hold();
  clock.skip(60_000);
  seedRandom(1);
  stage.scene = new Scene();
  stage.camera = new PerspectiveCamera();
  stage.player = new Group();
  ops.clearDangerObjects();
  Object.assign(run, { gameRunning: true, levelIndex: 0, waveIndex: 1, activeRoute: null, currentDangerEvent: null });
  Object.assign(run, { carrierIntegrity: 2200, carrierMaxIntegrity: 2200, playerHealth: 100, playerArmor: 0 });
  Object.assign(run, { comboStreak: 0, bestCombo: 0, score: 0, waveVirizaAirKills: 0, waveReplacementSpawns: 0 });
});

/**
 * Puts the new meteor 9 units to the side of the ship, which stands at the origin. The spawn adds
 * to the end of run.obstacles, hence at(-1).
 */
function meteor(height = 5): VirizaRecord {
  ops.spawnObstacle(clock.now());
  const added = run.obstacles.at(-1) as VirizaRecord;
  added.mesh.position.set(9, height, 0);
  return added;
}

describe("a hit on the ship", () => {
  // Columns are the hit, the armour before it, and the parts that armour and hull lose. The parts
  // needn't add up to the hit: 34 against full armour costs 26 and 16. Too little armour is used
  // up, and a fractional hit of 30.6 still gives whole numbers.
  it.each([
    [34, 100, 26, 16],
    [34, 5, 5, 31],
    [34, 0, 0, 34],
    [34 * 0.9, 100, 23, 15],
  ])("of %f with %i armour takes %i of it and %i hull", (amount, armor, fromArmor, fromHull) => {
    expect(splitHit(amount, armor)).toEqual({ armor: fromArmor, hull: fromHull });
  });

  it("opens a moment in which no other counts", () => {
    // Both calls happen at the same held time, so the second is refused; 420 ms later a hit counts
    // again.
    expect([ops.applyPlayerDamage(20), ops.applyPlayerDamage(20)]).toEqual([true, false]);
    clock.skip(420);
    expect(ops.applyPlayerDamage(20)).toBe(true);
  });

  it("weighs less the farther the explosion", () => {
    // Damage falls by 8 per unit of distance from 20, and stops at 0 instead of going negative.
    expect([0, 1, 2, 2.5].map(blastAt)).toEqual([20, 12, 4, 0]);
  });
});

describe("the carrier", () => {
  // The second call gets a meteor that has already gone off and must cost nothing: 2200 - 45 =
  // 2155.
  it("loses 45 when a meteor lands in sector 1, once", () => {
    const falling = meteor();
    ops.detonateVirizaOnPlatform(falling);
    ops.detonateVirizaOnPlatform(falling);
    expect(run.carrierIntegrity).toBe(2155);
    expect(run.obstacles).toHaveLength(0);
  });

  // Columns are the damage, the danger event and the integrity lost. A hit of 1 still costs 1, so
  // the reduction never rounds this small hit away.
  it.each([
    [1, null, 1],
    [100, null, 72],
    [100, "shieldCurrent", 46],
  ])("loses of %i during %s: %i", (amount, id, lost) => {
    if (id) run.currentDangerEvent = { id } as typeof run.currentDangerEvent;
    ops.applyCarrierDamage(amount);
    expect(run.carrierIntegrity).toBe(2200 - lost);
  });
});

it("a hit counts the weapon's hold on the faction, the exposure and the boss", () => {
  // A partial record with just the fields this case needs. The exposure ends 1 ms after the held
  // time, so it still applies.
  const boss = { isBoss: true, faction: "sentinels", statusExposedUntil: clock.now() + 1, mesh: new Group() };
  const result = ops.applyCombatDamage(boss as unknown as EnemyRecord, 10, 0xffffff, false, { weaponId: "rail" });
  expect(result).toEqual({ damage: 18.28, critical: false, color: 0x7df9ff, affinity: "weakness" });
});

describe("the combo", () => {
  it("raises what kills pay", () => {
    // All 52 kills fall in the same held moment, so the combo can't lapse between them. The factor
    // for a streak sits at index streak - 1. Steps of 0.08 per four kills would give 2.04 at 52,
    // so the expected 2 shows the ceiling.
    const factors = Array.from({ length: 52 }, () => ops.registerComboKill(new Vector3(), 0));
    expect([3, 4, 8, 52].map((streak) => factors[streak - 1])).toEqual([1, 1.08, 1.16, 2]);
  });

  it("gives armour at every fifth kill and starts afresh after 5.2 s", () => {
    for (let i = 0; i < 5; i++) ops.registerComboKill(new Vector3(), 0);
    expect(run.playerArmor).toBe(4);
    // One millisecond past the limit. The late kill itself starts the new streak, which is why it
    // reads 1 and not 0.
    clock.skip(5201);
    ops.registerComboKill(new Vector3(), 0);
    expect(run.comboStreak).toBe(1);
  });
});

describe("a meteor shot down", () => {
  it("pays by sector and combo, and only once", () => {
    // Sector 10, with a streak of 7 that is still alive for 1 ms, so this kill becomes the eighth.
    Object.assign(run, { levelIndex: 9, comboStreak: 7, comboExpiresAt: clock.now() + 1 });
    const target = meteor();
    // Coins aren't reset between tests, so the gain is measured as a difference.
    const coins = progress.coins;
    ops.destroyViriza(target, true);
    ops.destroyViriza(target, true);
    expect(run).toMatchObject({ score: 23, waveVirizaAirKills: 1, comboStreak: 8 });
    expect(progress.coins - coins).toBe(3);
  });

  it("counts as lost when it has all but landed", () => {
    const target = meteor();
    // At 0.22 above its impact height the meteor brings no score and no air kill, but one
    // replacement is counted.
    target.mesh.position.y = ops.getVirizaPlatformImpactY(target) + 0.22;
    ops.destroyViriza(target, true);
    expect(run).toMatchObject({ score: 0, waveVirizaAirKills: 0, waveReplacementSpawns: 1 });
  });
});

it("a raider that is gone can't be hit or paid again", () => {
  ops.spawnEnemyShip(clock.now(), false, "fighter");
  const raider = run.enemies[0] as EnemyRecord;
  expect(raider.maxHealth).toBe(8);
  // The first call pays 25; the damage and the second removal must leave both the score and the
  // empty list as they are.
  ops.destroyEnemy(raider, true);
  ops.damageEnemy(raider, 100, 0);
  ops.destroyEnemy(raider, false);
  expect(run).toMatchObject({ score: 25, enemies: [] });
});

describe("mines", () => {
  it("come at most seven to a sector, whatever became of them", () => {
    run.levelMinesSpawned = 0;
    // Clearing the deck before each attempt shows that the limit counts mines laid, not mines
    // present.
    const laid = Array.from({ length: 8 }, () => {
      ops.clearGroundMines();
      return ops.spawnGroundHazard(clock.now());
    });
    expect(laid).toEqual([true, true, true, true, true, true, true, false]);
  });

  it("arm after a moment, then go off under the ship", () => {
    run.levelMinesSpawned = 0;
    ops.spawnGroundHazard(clock.now());
    // Moves the mine to 1 unit from the ship, so that its arming time alone decides: nothing
    // happens at 949 ms, and at 950 ms it goes off.
    run.groundHazards[0]?.mesh.position.set(1, 0.16, 0);
    clock.skip(949);
    ops.updateGroundHazards();
    expect(run.groundHazards).toHaveLength(1);
    clock.skip(1);
    ops.updateGroundHazards();
    expect(run.groundHazards).toHaveLength(0);
    expect(run.playerHealth).toBeLessThan(100);
  });
});
