/** Raiders and bosses in a running game. */
import { beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import { holdFire, startRun, stopSpawning } from "../../../../test/fight";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { SIMULATION_STEP_MS, simulationSteps } from "../../core/loop/frame-loop";
import { ops } from "../../core/operations";
import { type Services, services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { BOSS_SECTOR_PROFILES } from "../../core/tables";
import { removeAndRetire } from "../../engine/scene/disposal";
import { prepareWave } from "../../progression/run/wave-start";
import type { BossFight } from "./boss-fight";
import { spawnSectorBossNow } from "./sector-gate";

// The game is opened once for all tests here, so whatever a test changes outside the run stays
// changed for the next one unless it is reset.
beforeAll(() => openGame());
beforeEach(() => {
  Object.assign(progress, { sectorBossKills: {}, bossIntel: {} });
  startRun();
  // The player does nothing.
  stopSpawning();
  holdFire();
  // Set after `startRun`, so that the new run can't overwrite it. With this much health,
  // collisions at 28 damage each can't end the run in the middle of a test.
  run.playerHealth = 1e6;
});

/**
 * Looks the enemy up on each call, because `run.enemies` is replaced by new arrays. The cast hides
 * that the result is undefined when no enemy is left.
 */
const firstEnemy = () => run.enemies[0] as EnemyRecord;
const findBoss = () => run.enemies.find(({ isBoss }) => isBoss);

/** Waits until an enemy has fired, then tries to destroy it twice. */
function fight(enemy: EnemyRecord): { shots: number; paysOnce: boolean } {
  // Stops at the first projectiles, so `shots` is the size of the first volley. It stays 0 if
  // nothing is fired within 300 rounds.
  for (let i = 0; i < 300 && run.enemyProjectiles.length === 0; i++) advance(1);
  const shots = run.enemyProjectiles.length;
  // The second hit goes to the same record after its death. Each round reads the score anew, so a
  // reward paid twice would show as a second difference other than 0.
  const [first, second] = [1, 2].map(() => {
    const before = run.score;
    ops.damageEnemy(enemy, 1e9, 0xffffff);
    return run.score - before;
  });
  return { shots, paysOnce: first !== 0 && second === 0 };
}

describe("a raider", () => {
  it.each([
    ["fighter", 2],
    ["sniper", 1],
    ["shield", 1],
    ["mineLayer", 1],
    ["charger", 1],
    ["support", 1],
  ] as const)("of the role %s fires %i, and pays once", (role, shots) => {
    ops.spawnEnemyShip(clock.now(), false, role);
    expect(fight(firstEnemy())).toEqual({ shots, paysOnce: true });
    expect(run.enemies).toHaveLength(0);
  });

  it("lays mines or repairs its allies, depending on its role", () => {
    for (const role of ["mineLayer", "support", "fighter"] as const) ops.spawnEnemyShip(clock.now(), false, role);
    const [, mender, hurt] = run.enemies as [EnemyRecord, EnemyRecord, EnemyRecord];
    // The two start in the same place, so the distance between them can't prevent the repair.
    mender.mesh.position.copy(hurt.mesh.position);
    hurt.health = 1;
    advance(171);
    // Starting from 1, the repairs must add exactly 2.5 in this time, and exactly one mine must
    // have been laid.
    expect(hurt.health).toBe(3.5);
    expect(run.levelMinesSpawned).toBe(1);
  });

  it("shows its role above its hull, unless the player has switched that off", () => {
    // The spawn time lies 5000 ms in the past, so a delay of up to that length, counted from the
    // spawn, is already over.
    ops.spawnEnemyShip(clock.now() - 5000, false, "sniper");
    const isSeen = (enemyRoleVfx: boolean) => {
      services.VirizaCoreV32?.saveSettings({ enemyRoleVfx });
      advance(2);
      drawFrames(1);
      const { v32RoleLabel, v32RoleLine } = firstEnemy();
      return [v32RoleLabel?.visible, v32RoleLine?.visible];
    };
    expect(firstEnemy().v32RoleLabel?.position.y).toBeGreaterThan(0.8);
    // The calls run in order on the same raider, so the last one proves that the label and line
    // come back after being switched off.
    expect([true, false, true].map(isSeen)).toEqual([
      [true, true],
      [false, false],
      [true, true],
    ]);
  });

  it("hides its name if a nearer raider's name is in the same place", () => {
    for (let i = 0; i < 4; i++) ops.spawnEnemyShip(clock.now() - 5000, false, "sniper");
    for (let frame = 0; frame < 30; frame++) {
      // Drawing a frame can also run simulation steps, which would move the raiders apart. They
      // are put back before each frame, 0.1 units from one another, so that their names keep
      // overlapping.
      for (const [i, { mesh }] of run.enemies.entries()) mesh.position.set(6 + 0.1 * i, 2, 0);
      drawFrames(1);
    }
    expect(run.enemies.map(({ v32RoleLabel }) => v32RoleLabel?.visible)).toEqual([true, false, false, false]);
  });

  it("flies and fights with the fallback hull if the model is missing", () => {
    const hulls = vi.spyOn(services.virizaHdShips as Services["virizaHdShips"], "createHostile").mockReturnValue(null);
    ops.spawnEnemyShip(clock.now(), false, "shield");
    expect(fight(firstEnemy())).toEqual({ shots: 1, paysOnce: true });
    drawFrames(1);
    // Later tests use the same page and need the real hulls again.
    hulls.mockRestore();
  });

  it("is destroyed when it rams the ship, and hurts it, but only once it has arrived", () => {
    ops.spawnEnemyShip(clock.now(), false, "charger");
    // The raider moves, so the ship has to be put below it again before each step.
    const hover = () => stage.player.position.copy(firstEnemy().mesh.position).setY(0.08);
    hover();
    advance(1);
    // A raider that is still arriving passes through the ship: it survives, does no damage and
    // can't be targeted yet.
    expect([run.enemies.length, run.damageTaken, ops.findPrimaryTarget()]).toEqual([1, 0, null]);
    for (let i = 0; i < 60 && run.enemies.length > 0; i++) {
      hover();
      advance(1);
    }
    expect(run.enemies).toHaveLength(0);
    expect(run.damageTaken).toBeGreaterThan(0);
  });
});

/** Completes all goals of the last wave except its boss. */
function meetGoals(): void {
  // The third wave is the last one, where the gate demands a boss. The plan is read after the wave
  // is prepared, and the kill counts are set to exactly its targets, which is enough because the
  // gate compares with >=.
  run.waveIndex = 3;
  prepareWave();
  const { regularTarget, enemyTarget } = ops.getWavePlan();
  run.waveVirizaAirKills = regularTarget;
  run.waveEnemyKills = run.waveEnemySpawned = enemyTarget;
}

describe("a boss", () => {
  it.each([
    ["rail", 1],
    ["flare", 3],
    ["orb", 2],
    ["split", 4],
    ["spiral", 3],
    ["saw", 3],
    ["missile", 2],
    ["crystal", 3],
    ["pulse", 3],
  ])("of the style %s fires %i, and pays once", (style, shots) => {
    // Takes the first sector whose boss has this style, as the spawned boss gets its profile from
    // the sector.
    run.levelIndex = BOSS_SECTOR_PROFILES.findIndex(({ projectile }) => projectile === style);
    ops.spawnEnemyShip(clock.now(), true);
    expect(fight(firstEnemy())).toEqual({ shots, paysOnce: true });
  });

  it("spawns when the goals are met, and only its death unlocks the end of the sector", () => {
    run.waveIndex = 3;
    prepareWave();
    expect(spawnSectorBossNow()).toBeNull();
    meetGoals();
    advance(1);
    const boss = findBoss() as EnemyRecord;
    expect(boss.bossProfile?.name).toBe("Azure Dreadnought");
    // While a boss lives, the call returns that boss and spawns no second one.
    expect(spawnSectorBossNow()).toBe(boss);

    ops.clearDangerObjects();
    expect(run.enemies).toEqual([boss]);
    boss.health -= 25;
    // The boss needs time to arrive before a collision can count.
    advance(30);
    stage.player.position.copy(boss.mesh.position).setY(0.08);
    advance(1);
    expect(findBoss()).toBe(boss);
    expect(run.damageTaken).toBeGreaterThan(0);
    // The gate swallows this call while the boss lives, so neither pause begins.
    ops.completeWave(clock.now());
    expect([run.wavePauseUntil, run.levelPauseUntil]).toEqual([0, 0]);

    // The boss vanishes without dying, so the sector stays locked and the gate must send another.
    // The wait also has to cover the 700 ms between two attempts.
    stage.scene.remove(boss.mesh);
    run.enemies = [];
    advance(60);
    expect(findBoss()).toBeDefined();
    expect(findBoss()).not.toBe(boss);
  });

  it("spawns away from the player's ship, and doesn't hurt a ship that stays where it is", () => {
    const ship = stage.player.position;
    run.waveStartedAt = Number.POSITIVE_INFINITY; // a wave that takes too long spawns meteors
    for (const [x, z] of [
      [0, 0],
      [0, -3],
      [1.5, 3.4],
      [-4.5, 1],
      [6, 5],
    ] as const) {
      ship.set(x, 0.08, z);
      for (let arrival = 0; arrival < 6; arrival++) {
        ops.spawnEnemyShip(clock.now(), true);
        const boss = firstEnemy().mesh.position;
        // Without shots, only a collision could hurt the ship.
        firstEnemy().nextShotAt = Number.POSITIVE_INFINITY;
        expect(Math.hypot(boss.x - x, boss.z - z)).toBeGreaterThan(2.85);
        advance(60);
        // Takes the boss away without destroying it, so no death, reward or unlocked sector
        // affects the next arrival.
        removeAndRetire(firstEnemy());
        run.enemies = [];
        run.enemyProjectiles = [];
      }
    }
    expect(run.damageTaken).toBe(0);
  });

  it("drifts away from a ship that touches it, and shrinks back to its size after a hit", () => {
    ops.spawnEnemyShip(clock.now(), true);
    const { mesh } = firstEnemy();
    const size = mesh.scale.x;
    ops.damageEnemy(firstEnemy(), 1, 0xffffff);
    expect(mesh.scale.x).toBeGreaterThan(size);
    const ship = stage.player.position.copy(mesh.position).setY(0.08);
    const before = mesh.position.clone();
    for (let i = 0; i < 60; i++) {
      advance(1);
      // The boss must glide away: a jump of 0.4 units or more within one step fails, even if it
      // ends up far enough from the ship.
      expect(before.distanceTo(mesh.position)).toBeLessThan(0.4);
      before.copy(mesh.position);
    }
    expect(Math.hypot(before.x - ship.x, before.z - ship.z)).toBeGreaterThan(2);
    expect(mesh.scale.x).toBeCloseTo(size, 2);
  });

  it("keeps its lights frozen behind a menu and after a defeat", () => {
    ops.spawnEnemyShip(clock.now(), true);
    advance(60);
    drawFrames(30);
    const { lights } = firstEnemy().v32Boss as BossFight;
    // Copies plain numbers out of the lights, so a snapshot doesn't change along with them.
    const seen = () => lights.all.children.map(({ scale, rotation, visible }) => [scale.x, rotation.z, visible]);
    const before = seen();
    const wait = () => {
      clock.skip(30_000);
      drawFrames(2);
      return seen();
    };
    ops.toggleMenu();
    expect(wait()).toEqual(before);
    ops.toggleMenu();
    drawFrames(2);
    // The 30 seconds behind the menu must not be caught up on afterwards, which would let the
    // charge light grow too far.
    expect(lights.charge.scale.x).toBeLessThan(1.4);
    const atEnd = seen();
    ops.gameOver();
    expect(wait()).toEqual(atEnd);
  });

  it("spawns with full health, even if the difficulty assist has lowered it", () => {
    progress.sectorFailures = { 1: 4 };
    ops.spawnEnemyShip(clock.now(), true);
    // `beforeEach` doesn't reset the failures, so they would also lower the health of bosses in
    // later tests.
    progress.sectorFailures = {};
    advance(1);
    expect(firstEnemy().health).toBe(firstEnemy().maxHealth);
  });

  it("changes phase as it takes damage, and calls reinforcements if it lost health without a hit", () => {
    ops.spawnEnemyShip(clock.now(), true);
    const boss = firstEnemy();
    // Health is set directly, without a hit. The next step notices that 0.6 belongs to phase 2 and
    // calls two raiders.
    boss.health = boss.maxHealth * 0.6;
    advance(1);
    expect(run.enemies.map(({ role }) => role)).toEqual(["command", "support", "shieldRaider"]);
    // A share of 0.35 is still phase 2, and the hit takes it below 0.34. This change comes from a
    // hit, so no reinforcements join and the count stays at 3.
    boss.health = boss.maxHealth * 0.35;
    ops.damageEnemy(boss, boss.maxHealth * 0.05, 0xffffff);
    expect([boss.phase, run.enemies.length]).toEqual([3, 3]);
    // A phase never falls back, even at full health again.
    boss.health = boss.maxHealth;
    advance(1);
    expect(boss.phase).toBe(3);
  });

  it("dies with one hit-stop and one scorch mark, and its banner and the sector's end follow after the explosion", () => {
    meetGoals();
    advance(90);
    drawFrames(1);
    // This banner would last 4800 ms, so the check below for no visible banner also proves that
    // the boss's death removes it.
    ops.showBanner({ id: "mtIntro", about: "discovery", title: "Rammer", ms: 4800 });
    ops.damageEnemy(findBoss() as EnemyRecord, 1e9, 0xffffff);
    expect(services.virizaImpactFx?.marks).toHaveLength(1);
    expect(progress.sectorBossKills).toMatchObject({ 0: { defeated: true, boss: "Azure Dreadnought", sector: 1 } });
    expect(progress.bossIntel).toEqual({ "Azure Dreadnought": 1 });

    const steps = simulationSteps();
    let stopped = 0;
    // Frames are drawn until a simulation step runs again. Each frame counts as one step's length,
    // so `stopped` measures the hit-stop, and a second one added to it would exceed 220 ms.
    for (; simulationSteps() === steps; stopped += SIMULATION_STEP_MS) drawFrames(1);
    expect(stopped).toBeGreaterThan(180);
    expect(stopped).toBeLessThanOrEqual(220);

    // Nothing interrupts the explosion.
    run.nextDangerEventAt = 0;
    advance(95);
    expect(document.querySelector(".stage-banner.visible")).toBeNull();
    advance(20);
    expect(document.querySelector(".stage-banner.visible")?.textContent).toMatch(/^\s*BOSS DESTROYED/);
    // The banner is up, but the sector's end still waits. It comes only after another 2200 ms, and
    // the danger event that has been due since the explosion must not start in between.
    expect([run.levelPauseUntil, run.currentDangerEvent]).toEqual([0, null]);
    clock.skip(2200);
    advance(2);
    expect([run.levelPauseUntil, run.currentDangerEvent]).toEqual([Number.POSITIVE_INFINITY, null]);
  });
});
