/** Coins and elite raiders. */
import { beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import { startRun, stopSpawning } from "../../../../test/fight";
import { advance, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { CoinRecord, EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { coinsFrom, dropChance } from "./coin-drops";
import { spawnCoin } from "./coins";
import { eliteBonus, eliteChance, stepElites } from "./raiders/elite-raiders";
import type { AffixId } from "./raiders/elite-raiders.data";

beforeAll(() => openGame());
// Every test starts from a new run with the same hero and without spawning, so coins and enemies
// come only from the test itself. A test that needs another hero sets it afterwards.
beforeEach(() => {
  progress.hero = "knight"; // a hero without a coin bonus
  startRun();
  stopSpawning();
});

describe("a coin", () => {
  // Drops coins from height 6 over the deck and returns the first, which the tests then follow.
  const fall = () => {
    coinsFrom({ x: 5, y: 6, z: 0 }, 9);
    return run.coins[0] as CoinRecord;
  };

  it("from a meteor beside the deck lands where the ship can reach it", () => {
    coinsFrom({ x: 19, y: 6, z: 0 });
    advance(150);
    stage.player.position.copy((run.coins[0] as CoinRecord).mesh.position); // the ship can't fly beyond the deck's edge
    advance(1);
    expect(run.coins).toHaveLength(0);
  });

  // The last column is the distance between ship and landed coin. At 2.5 the coin must come to the
  // ship, at 0 it is touched directly.
  it.each([
    ["touched by the ship", "knight", 0],
    ["pulled in by a magnet", "lunar", 2.5],
  ] as const)("falls and bounces, and pays once when it is %s", (_how, hero, away) => {
    progress.hero = hero;
    const coin = fall();
    expect(run.coins).toHaveLength(3); // the maximum in low quality
    // The ship waits at the spot where the coin starts. After 20 steps the coin must still be
    // there, because a falling coin can't be collected.
    stage.player.position.copy(coin.mesh.position);
    advance(20);
    expect([run.coins.includes(coin), coin.falling]).toEqual([true, true]);
    // Moves the ship away so that the coin can land and bounce without being picked up.
    stage.player.position.set(-8, 0, 0);
    advance(120);
    expect(coin).toMatchObject({ falling: false, bounces: 1, value: 4 });
    const before = run.runCoins;
    stage.player.position.set(coin.mesh.position.x + away, 0, coin.mesh.position.z);
    // Drops the other two coins from the list, so the gain of 4 can only come from this one.
    run.coins = [coin];
    advance(15);
    expect([run.runCoins - before, run.coins.length]).toEqual([4, 0]);
  });

  it("only comes from explosions, and doesn't move in a pause", () => {
    // Without a `from` position no coin appears.
    spawnCoin({ value: 5 });
    expect(run.coins).toHaveLength(0);
    const { position } = fall().mesh;
    run.menuPauseActive = true;
    advance(10);
    expect(position.y).toBe(6);
    run.menuPauseActive = false;
  });

  // The rows fit 0.3 times the rate, kept between 0.18 and 0.6: a rate of 1.45 gives 0.435, while
  // 3 would give 0.9 and is capped.
  it.each([
    [0.35, 0.18],
    [1, 0.3],
    [1.45, 0.435],
    [3, 0.6],
  ])("at a coin rate of %f drops with a chance of %f", (rate, chance) => {
    expect(dropChance(rate)).toBeCloseTo(chance);
  });
});

describe("an elite", () => {
  // Spawns a raider with the given affix that never fires: its next shot lies at infinity, and a
  // stagger only ever moves that time later.
  const elite = (id: AffixId): EnemyRecord => {
    const raider = services.virizaElites?.spawn(id) as EnemyRecord;
    raider.arrivesAt = 0;
    raider.nextShotAt = Number.POSITIVE_INFINITY;
    return raider;
  };

  it("spawns more often and pays more in later sectors", () => {
    // No elites in sector 1, then 0.12 in sector 2, rising to a ceiling of 0.3. The arrow function
    // keeps the array index from being passed as the second parameter.
    expect([1, 2, 10, 20, 50].map((sector) => eliteChance(sector))).toEqual([0, 0.12, 0.2, 0.3, 0.3]);
    // The second argument multiplies the chance: 3 times 0.12 is 0.36, and 3 times 0.2 is 0.6.
    expect([2, 10].map((sector) => eliteChance(sector, 3))).toEqual([0.36, 0.6]);
    expect([2, 10, 20].map(eliteBonus)).toEqual([18, 26, 36]);
  });

  it("has more health than other raiders, depending on its affix", () => {
    ops.spawnEnemyShip(clock.now(), false, "fighter");
    const { maxHealth } = run.enemies[0] as EnemyRecord;
    const toughness = (["armored", "swift"] as const).map((id) => {
      const raider = services.virizaElites?.spawn(id) as EnemyRecord;
      // Only a fighter can be compared with the plain fighter above. Another role gives undefined
      // and is filtered out below.
      return raider.role === "fighter" ? raider.maxHealth / maxHealth : undefined;
    });
    expect(toughness.filter(Boolean)).toSatisfy((all: number[]) => all.every((one) => one > 1.39));
  });

  it("shielded absorbs hits, and its shield recharges after four seconds without one", () => {
    const raider = elite("shielded");
    const full = raider.__elite?.shieldMax as number;
    expect(full).toBeCloseTo(0.8 * raider.maxHealth);
    // Half the shield's strength, so the shield must take all of it and health stays full.
    ops.damageEnemy(raider, full / 2, 0);
    expect([raider.health, raider.__elite?.shield]).toEqual([raider.maxHealth, full / 2]);
    stage.player.position.set(99, 0, 0); // out of reach, so that the raider can't ram it
    // Moves the clock and steps only the elites, so nothing else in the game can touch the raider
    // meanwhile.
    const rest = (steps: number) => {
      for (let i = 0; i < steps; i++) {
        clock.skip(1000 / 60);
        stepElites();
      }
      return raider.__elite?.shield;
    };
    // The calls run in order and add up: 238 steps are about 3967 ms, just short of four seconds,
    // and 30 more reach about 4467 ms, by which time the shield is full.
    expect([rest(238), rest(30)]).toEqual([full / 2, full]);
  });

  it("volatile damages a ship nearby when it dies", () => {
    const raider = elite("volatile");
    stage.player.position.copy(raider.mesh.position);
    // The spy still calls the real operation. It only records the amounts, which must be a single
    // hit of 20.
    const hits = vi.spyOn(ops, "applyPlayerDamage");
    ops.destroyEnemy(raider, true);
    expect(hits.mock.calls.map(([amount]) => amount)).toEqual([20]);
    hits.mockRestore();
  });

  it("summoner spawns meteors that don't count for the wave", () => {
    elite("summoner");
    // The first meteor must appear after step 238 and by step 242.
    advance(238);
    expect(run.obstacles).toHaveLength(0);
    advance(4);
    expect(run.obstacles.map(({ excludeWaveProgress }) => excludeWaveProgress)).toEqual([true]);
  });
});
