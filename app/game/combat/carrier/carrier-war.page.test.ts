/** Tests the carrier's upgrades, defence and run modules in a real run. */
import type { InstancedBufferGeometry, Mesh } from "three";
import { beforeAll, beforeEach, describe, expect, it } from "vitest";
import { holdFire, meteorAt, raiderAt, startRun, stopSpawning } from "../../../../test/fight";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { CoinRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { seedRandom } from "../../core/values/random";
import { closeMenu } from "../../progression/run/menu-pause";
import { applyLevel } from "../../progression/run/sector";
import { ensureShipAbilityState } from "../abilities/auto-cast-boost";
import { coinsFrom } from "../threats/coin-drops";
import { updateEnemyRoleAction } from "../threats/raiders/role-actions";

// One game serves all the tests here, so saved progress and the page carry over from one to the
// next. That is why each test starts its own run with fly().
beforeAll(() => openGame());

/**
 * Looked up on each call, so that nothing is read before the game is open. The cast only satisfies
 * the compiler: without the service, the first property access throws.
 */
const defense = () => services.virizaCarrierDefense as NonNullable<typeof services.virizaCarrierDefense>;

/** Starts a run in which nothing spawns or fires by itself. */
function fly(upgrades: Record<string, number> = {}, sector = 5): void {
  // Replaces the whole upgrade table, so purchases of an earlier test are gone. The default value
  // is a new object on each call and can't collect them either. This must come before the run
  // starts, because a run takes its fleet from the upgrades.
  Object.assign(progress, { carrierBaseUpgrades: upgrades, maxSector: 12, coins: 5000 });
  startRun(sector);
  // The same seed for each run makes two runs comparable, which the module tests below depend on.
  seedRandom(3);
  stopSpawning();
  holdFire();
  // The time since an infinite timestamp is negative infinity, so no cooldown ever counts as over
  // and the ship's ability doesn't cast itself.
  ensureShipAbilityState().lastAutoCastAt = Number.POSITIVE_INFINITY;
}

/**
 * Enough health to survive the hits that are measured, so the damage can be read as 1000 minus
 * what is left.
 */
const TOUGH = { health: 1000, maxHealth: 1000 };

/**
 * Gives undefined if there is no such object, so an expected 0 also proves that the instanced mesh
 * is in the scene.
 */
const drawn = (name: string) => (stage.scene.getObjectByName(name) as { count?: number } | undefined)?.count;
/**
 * A missing element throws here and fails the test. A disabled button ignores the click silently,
 * so tests that care check its state themselves.
 */
const click = (selector: string) => (document.querySelector(selector) as HTMLElement).click();

it("the drone hangar adds a drone to the next run", () => {
  fly();
  drawFrames(2);
  expect(drawn("fleetDrones")).toBe(0);
  progress.coins = 500;
  ops.openMenu();
  ops.openMenuPage("shop");
  click('[data-carrier-upgrade="drone"]');
  click('[data-carrier-upgrade="repair"]'); // 80 coins are left, and it costs 300
  expect([progress.coins, progress.carrierBaseUpgrades?.drone, progress.carrierBaseUpgrades?.repair ?? 0]).toEqual([
    80, 1, 0,
  ]);
  expect(document.getElementById("statusDisplay")?.textContent).toBe("Need 300 coins for Repair Drone Bay.");
  // The end anchor matters: without it, a power of 10 would pass too.
  expect(ops.getMenuHeader().loadout).toMatch(/ \| Carrier Power 1$/);
  closeMenu();
  fly({ drone: 1 });
  drawFrames(2);
  expect(drawn("fleetDrones")).toBe(1);
});

it("the hangar is maxed once the fleet is full, and hull plating takes effect immediately", () => {
  // With five turret and two repair levels, there is room for exactly one more drone.
  fly({ turret: 5, repair: 2 });
  run.carrierIntegrity = 1000;
  const { carrierMaxIntegrity } = run;
  progress.coins = 5000;
  ops.openMenu();
  ops.openMenuPage("shop");
  // Fetched once and read again after the click, so the shop has to update this very button
  // instead of replacing it.
  const hangar = document.querySelector('[data-carrier-upgrade="drone"]') as HTMLButtonElement;
  expect([hangar.disabled, hangar.textContent?.trim()]).toEqual([false, "Upgrade  420"]);
  hangar.click();
  expect([hangar.disabled, hangar.textContent?.trim()]).toEqual([true, "MAXED"]);
  click('[data-carrier-upgrade="hull"]');
  // Plating raises the current integrity along with the maximum: 1000 becomes 1180. Its price
  // below happens to be 180 as well.
  expect([run.carrierIntegrity, run.carrierMaxIntegrity]).toEqual([1180, carrierMaxIntegrity + 180]);
  expect(progress.coins).toBe(5000 - 420 - 180);
  closeMenu();
});

it("the repair bay's timer continues during a countdown, but not behind a menu", () => {
  fly({ repair: 1 });
  run.carrierIntegrity = 1000;
  const mended = (seconds: number) => {
    advance(60 * seconds);
    return run.carrierIntegrity > 1000;
  };
  expect(mended(4)).toBe(false);
  ops.toggleMenu();
  clock.skip(60_000);
  ops.toggleMenu();
  // Four seconds passed before the menu, so these calls end at six and seven seconds of play. If
  // the skipped minute counted, the first one would already see a repair.
  expect([mended(2), mended(1)]).toEqual([false, true]);
  run.carrierIntegrity = 1000;
  run.wavePauseUntil = clock.now() + 10_000;
  expect(mended(7)).toBe(false);
  run.wavePauseUntil = 0;
  // A single step is enough: the timer ran out during the countdown, and only the repair itself
  // was held back.
  expect(mended(1 / 60)).toBe(true);
});

describe("the defence", () => {
  beforeEach(() => fly());

  it("a turret bought in a countdown shoots meteors but not ships, and lasts for one run", () => {
    run.wavePauseUntil = clock.now() + 10_000;
    run.carrierIntegrity--; // too little to be worth a repair
    ops.updateHud();
    expect(document.querySelector<HTMLButtonElement>('#cdPanel [data-buy="repair"]')?.disabled).toBe(true);
    const coins = progress.coins;
    click('#cdPanel [data-buy="turret"]');
    expect([coins - progress.coins, defense().state.turrets.length]).toEqual([160 + 30 * 5, 1]);
    run.wavePauseUntil = 0;
    ops.updateHud();
    expect(document.getElementById("cdPanel")?.hidden).toBe(true);

    // The raider comes first and alone, so any shot could only be meant for it. The meteor then
    // proves that the turret does work.
    const raider = raiderAt(10, 10, "sniper");
    advance(90);
    expect(defense().state.shots).toHaveLength(0);
    const meteor = meteorAt(8, 5, 8, TOUGH);
    meteor.health = 3;
    advance(120);
    expect(run.obstacles).not.toContain(meteor);
    expect(raider.health).toBe(raider.maxHealth);

    fly();
    advance(1);
    expect(defense().state.turrets).toHaveLength(0);
  });

  it("the shield blocks all damage and bursts meteors, and each sector refills it to one charge", () => {
    run.carrierIntegrity = 1500;
    click("#cdBadge");
    // The click has spent the only charge, so a second activation is refused.
    expect([defense().run.charges, defense().activateShield()]).toEqual([0, false]);
    ops.applyCarrierDamage(400);
    const inside = meteorAt(0, 6, 0, TOUGH);
    const beside = meteorAt(17, 1, 0, TOUGH);
    advance(1);
    expect(run.carrierIntegrity).toBe(1500);
    expect([run.obstacles.includes(inside), run.obstacles.includes(beside)]).toEqual([false, true]);

    // Five seconds outlast the shield, so the same hit now gets through.
    advance(60 * 5);
    ops.applyCarrierDamage(400);
    expect(run.carrierIntegrity).toBeLessThan(1500);
    // A new sector fills up to one charge but takes none away: 0 becomes 1, and 2 stays 2.
    for (const [before, after] of [
      [0, 1],
      [2, 2],
    ] as const) {
      defense().run.charges = before;
      applyLevel(++run.levelIndex);
      expect(defense().run.charges).toBe(after);
    }
  });

  it("the shield rises automatically when the carrier is in critical condition", () => {
    run.carrierIntegrity = 0.31 * run.carrierMaxIntegrity;
    ops.applyCarrierDamage(100);
    // Read between the two hits: the first one triggers the shield, and only the second must be
    // blocked completely.
    const { carrierIntegrity } = run;
    ops.applyCarrierDamage(100);
    expect([defense().run.charges, run.carrierIntegrity]).toEqual([0, carrierIntegrity]);
  });
});

it("breaches appear with damage and disappear with repairs", () => {
  fly();
  defense().run.charges = 0;
  const burns = stage.scene.getObjectByName("scorch marks") as Mesh<InstancedBufferGeometry>;
  // The level follows from the thresholds 0.72, 0.45 and 0.22. For example, 0.3 is below two of
  // them, which is level 2 with five breaches. A frame has to run after each change, because the
  // level is only compared there.
  const counts = [1, 0.71, 0.3, 0.2, 0.9].map((share) => {
    run.carrierIntegrity = share * run.carrierMaxIntegrity;
    drawFrames(1);
    return burns.geometry.instanceCount;
  });
  expect(counts).toEqual([1, 3, 5, 8, 1]); // an invisible one for an intact deck
});

describe("the module has an effect:", () => {
  const choose = (id: string) => {
    run.selectedRewardLootId = id;
    ops.claimSelectedRewardChoices();
  };
  /** The damage that the carrier takes from a hit of 100. */
  const hit = () => {
    // Positive for a loss. The bulkhead's row negates it, since a better module must give a larger
    // figure.
    const before = run.carrierIntegrity;
    ops.applyCarrierDamage(100);
    return before - run.carrierIntegrity;
  };
  const damage = (isBoss = false) => {
    const target = meteorAt(0, 5, 0, { ...TOUGH, isBoss });
    return ops.spawnProjectile(target, getWeapon(), {}, 0).damage;
  };
  const cleared = () => {
    run.carrierIntegrity = 1000;
    run.wavePauseUntil = 0;
    // Not 3, where the wave can't end until the boss is beaten.
    run.waveIndex = 1;
    ops.completeWave(clock.now());
    return run.carrierIntegrity;
  };
  /** How far a power-up capsule moves towards the ship in half a second. */
  const approach = () => {
    const { x, z } = stage.player.position;
    const skill = services.virizaGameplayV3;
    skill?.drop("slow", x + 4, z);
    advance(30);
    // Start minus end: a capsule that gets from x + 4 to x + 3 gives 1.
    return x + 4 - (skill?.capsules()[0]?.x ?? 0);
  };
  /** How far a coin moves towards the ship in half a second. */
  const coinApproach = () => {
    const { x, z } = stage.player.position;
    coinsFrom({ x, y: 2, z });
    const coin = run.coins[0] as CoinRecord;
    // Ends the coin's fall at once, so that the half second measures only the pull.
    coin.falling = false;
    coin.mesh.position.set(x + 5, 0.6, z);
    advance(30);
    return x + 5 - coin.mesh.position.x;
  };
  /** The carrier's integrity after the boss is defeated. */
  const bossBeaten = () => {
    const gate = services.VirizaBossGateV38;
    // Marks the boss as beaten; otherwise completing wave 3 would have no effect.
    if (gate) gate.defeatedSectors[run.levelIndex] = true;
    Object.assign(run, { carrierIntegrity: 1000, waveIndex: 3 });
    ops.completeWave(clock.now());
    return run.carrierIntegrity;
  };
  /** The damage that a meteor above the ship takes during `act`. */
  const hurt = (act: () => void) => {
    // Spawned before the action, which may need it: the reflector's row passes the newest obstacle
    // as the source of the hit.
    const meteor = meteorAt(1, 2, 0, TOUGH);
    act();
    return 1000 - meteor.health;
  };

  it.each<[string, () => number]>([
    ["warDroneLaser", () => hurt(() => advance(60))],
    ["warCarrierBulkhead", () => -hit()],
    ["warShieldReflector", () => hurt(() => ops.applyCarrierDamage(10, "", run.obstacles.at(-1)))],
    [
      "warPhoenixPayload",
      () => {
        progress.hero = "spark";
        return hurt(() => {
          services.VirizaAbilitiesV2 && ops.activateVirizaShipAbility();
          // Lets the ability run out now instead of after its full duration; the step that follows
          // handles its end.
          (services.__virizaUniversalAbilityState as { activeUntil: number }).activeUntil = clock.now();
          advance(1);
        });
      },
    ],
    ["warBossBreaker", () => damage(true)],
    ["warCollectorDrone", () => ops.getRunModuleBonuses().magnetBonus ?? 0],
    ["warCollectorDrone", approach],
    ["warCollectorDrone", coinApproach],
    ["carrierPatch", bossBeaten],
    ["warRepairSwarm", cleared],
    ["warOverdriveCore", damage],
  ])("%s", (id, figure) => {
    // Measures the same figure in two fresh runs, and only the second has the module. Comparing
    // them keeps the test independent of exact balance values.
    fly();
    const without = figure();
    fly();
    choose(id);
    expect(figure()).toBeGreaterThan(without);
  });

  it("Emergency Bulkhead repairs immediately, and the Drone Bay pays once", () => {
    fly();
    run.carrierIntegrity = run.carrierMaxIntegrity - 500;
    choose("warCarrierBulkhead");
    expect(run.carrierIntegrity).toBe(run.carrierMaxIntegrity - 380);

    progress.hero = "knight";
    run.playerArmor = 0;
    const { coins } = progress;
    choose("droneBay");
    // Undoes the block set by fly(): the cooldown now counts as long over, so the next step casts.
    ensureShipAbilityState().lastAutoCastAt = Number.NEGATIVE_INFINITY;
    advance(1);
    // The coins were counted before the claim, so a second payment at any point would show up as
    // more than 6.
    expect([run.shipAutoCasts, progress.coins - coins]).toEqual([1, 6]);
  });
});

it("repairs after a wave only once the wave is really complete", () => {
  fly({ repair: 2 });
  run.carrierIntegrity = 1000;
  run.waveIndex = 3; // the boss is still to come, so the wave can't end yet
  ops.completeWave(clock.now());
  expect(run.carrierIntegrity).toBe(1000);
  run.waveIndex = 1;
  ops.completeWave(clock.now());
  const withBay = run.carrierIntegrity;
  fly();
  run.carrierIntegrity = 1000;
  ops.completeWave(clock.now());
  // The difference cancels out whatever a wave's end restores without the bay. Level 2 leaves 10 +
  // 12 = 22.
  expect(withBay - run.carrierIntegrity).toBe(10 + 6 * 2);
});

it("the carrier hunter rams the carrier, and the shield raider heals its allies", () => {
  fly();
  stage.player.position.set(7, 0, -7);
  const hunter = raiderAt(0.5, 0.5, "carrierHunter");
  const before = run.carrierIntegrity;
  advance(6);
  expect([run.enemies.includes(hunter), run.carrierIntegrity < before]).toEqual([false, true]);

  const ally = raiderAt(6, 5, "sniper");
  const warden = raiderAt(6, 6, "shieldRaider");
  const full = ally.maxHealth;
  // Gains are measured from the ally's full health: each action adds 4, beyond the maximum, until
  // the surplus stops at 8.
  for (const gain of [4, 8, 8]) {
    // The time is set relative to the last action, so each call finds the cooldown over without
    // the clock moving and the raiders flying off.
    updateEnemyRoleAction(warden, warden.lastRoleActionAt + 2400);
    expect(ally.health).toBeCloseTo(full + gain);
  }
});
