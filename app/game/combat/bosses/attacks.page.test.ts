/** Boss attacks: each hits a player who stands still, and can be avoided by doing what it asks for. */
import { type Mesh, Vector3 } from "three";
import { beforeAll, beforeEach, describe, expect, it, test, vi } from "vitest";
import { holdFire, startRun, stopSpawning } from "../../../../test/fight";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { type Services, services } from "../../core/services";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

/**
 * Boss fights run in the opened game, and the attacks are driven through the game's own service.
 * The game is opened once, but a new run against a sector 6 boss starts before each test and sets
 * the shared `boss`, which the helpers read. Tests force an attack or wait for one, then move time
 * on with fly(), which switches off other dangers before every step. Calling meetBoss() again
 * replaces `boss`, so values needed from the old one must be read first.
 */
let attacks: Services["virizaBossV2"];
let boss: EnemyRecord;
const ship = () => stage.player.position;

beforeAll(async () => {
  await openGame();
  attacks = services.virizaBossV2 as Services["virizaBossV2"];
});

/** Switches off everything but the boss's attacks. */
function calm(): void {
  stopSpawning();
  holdFire();
  // Refilled before every step, so that hits add to run.damageTaken without ending the run.
  run.playerHealth = 1e6;
  run.playerArmor = 0; // damage to armour isn't counted
  // Repeated in every step, which also covers enemies that join later, such as shield drones.
  for (const enemy of run.enemies) enemy.nextShotAt = Number.POSITIVE_INFINITY;
}

/**
 * `each` runs after calm() and before the step, so the step sees the position that it sets.
 */
function fly(steps: number, each = () => {}): void {
  for (let i = 0; i < steps; i++) {
    calm();
    each();
    advance(1);
  }
}

function meetBoss(sector: number): void {
  startRun(sector);
  ops.spawnEnemyShip(clock.now(), true);
  // This takes the first entry, so no other enemy may be listed before the boss.
  boss = run.enemies[0] as EnemyRecord;
  boss.mesh.position.set(4, 2.55, 0);
  boss.orbitAngle = 0;
  ship().set(-1, 0.08, 0);
  fly(30);
  // Clears whatever the thirty steps of settling in have added, so that tests count from zero.
  run.damageTaken = 0;
}

beforeEach(() => meetBoss(6));

/** Moves the ship to a bearing as seen from the boss, in radians from +x toward +z. */
function goTo(bearing: number, distance: number): void {
  const { x, z } = boss.mesh.position;
  ship().set(x + Math.cos(bearing) * distance, 0.08, z + Math.sin(bearing) * distance);
}

type Wave = { gapAt: number; gap: number; center: { x: number; z: number } };

/** How a player avoids each attack. Called in every step. */
const EVASIONS: Record<string, () => void> = {
  strike: () => ship().set(-12, 0.08, 0),
  // The sweep is laid around the ship's bearing at its start, up to 65 degrees to each side. With
  // the boss near x = 4 and the ship starting at x = -1, that bearing is about pi, which leaves
  // bearing 0 well outside.
  beam: () => goTo(0, 4),
  // The move is still called after the attack has gone, and the fallback to 0 covers those steps.
  ring: () => goTo((attacks.attacks[0] as unknown as Wave | undefined)?.gapAt ?? 0, 5),
  // Stay out of their reach until they burn out.
  swarm: () => ship().set(-14 * Math.cos(attacks.clock / 1500), 0.08, 14 * Math.sin(attacks.clock / 1500)),
  gravity: () => ship().set(-5, 0.08, 0),
  crossbeam: () => goTo(0, 4),
  firetrail: () => ship().set(-1, 0.08, 5),
  darkness: () => ship().set(-12, 0.08, 0),
};

describe.each(Object.keys(EVASIONS))("%s", (kind) => {
  it("hits a player who stands still but not one who evades, and leaves nothing behind", () => {
    const { group } = attacks.kit;
    const evade = EVASIONS[kind] as () => void;
    for (const [move, isHurt] of [
      // The well pulls a ship that doesn't move into its burning core.
      [() => {}, true],
      [evade, false],
    ] as const) {
      run.damageTaken = 0;
      if (kind === "gravity" && isHurt) ship().set(2.6, 0.08, 0);
      else ship().set(-1, 0.08, 0);
      expect(attacks.force(kind)).toBe(true);
      expect(group.children.length + attacks.attacks.length).toBeGreaterThan(0);
      let steps = 0;
      // The limit makes an attack that never ends fail the next check instead of looping forever.
      for (; attacks.attacks.length > 0 && steps < 600; steps++) fly(1, move);
      expect(steps).toBeLessThan(600);
      // Effects that outlast their attack get thirty more steps to disappear before the group is
      // counted.
      fly(30, move);
      expect([run.damageTaken > 0, group.children.length]).toEqual([isHurt, 0]);
    }
  });
});

/** Whether a shockwave hurts a ship at this distance from the gap's middle, as a share of half its width. */
function isHurtBeside(gapShare: number): boolean {
  run.damageTaken = 0;
  attacks.force("ring");
  const wave = attacks.attacks[0] as unknown as Wave;
  fly(230, () => {
    // A share of 1 is the gap's edge. With a gap of 1 radian, 0.95 puts the ship 0.475 from the
    // middle, just inside, and 1.05 puts it 0.525 away, just outside.
    const bearing = wave.gapAt + (gapShare * wave.gap) / 2;
    ship().set(wave.center.x + 6 * Math.cos(bearing), 0.08, wave.center.z + 6 * Math.sin(bearing));
  });
  return run.damageTaken > 0;
}

test("the gap of a shockwave is safe in exactly the area that is drawn", () => {
  expect([-1.05, -0.95, 0, 0.95, 1.05].map(isHurtBeside)).toEqual([true, false, false, false, true]);
  attacks.force("ring");
  const { ring, gapMark, gapAt, gap } = attacks.attacks[0] as unknown as Wave & Record<"ring" | "gapMark", Mesh>;
  /** The share of a mesh's vertices that are inside the gap in world space. */
  const inGap = (part: Mesh) => {
    part.updateMatrixWorld();
    const corners = part.geometry.getAttribute("position");
    let count = 0;
    for (let i = 0; i < corners.count; i++) {
      const corner = part.localToWorld(new Vector3().fromBufferAttribute(corners, i)).sub(part.position);
      const aside = Math.atan2(corner.z, corner.x) - gapAt;
      // Sine and cosine wrap the difference into -pi to pi, so a gap across that boundary is
      // measured correctly: bearings 3.1 and -3.1 are 0.08 apart, not 6.2. The extra 0.001 allows
      // for rounding at the edges.
      if (Math.abs(Math.atan2(Math.sin(aside), Math.cos(aside))) < gap / 2 + 1e-3) count++;
    }
    return count / corners.count;
  };
  expect(inGap(gapMark)).toBe(1);
  expect(inGap(ring)).toBeLessThan(0.05); // only the ring's two ends
});

test("a dash through a beam uses up its one hit", () => {
  attacks.force("beam");
  const beam = attacks.attacks[0] as unknown as { hit: boolean };
  fly(180, () => {
    // The ship is invulnerable until the beam records its hit and vulnerable from then on, so a
    // second hit in the same sweep would show up as damage.
    run.dashInvulnerableUntil = beam.hit ? 0 : Number.POSITIVE_INFINITY;
  });
  expect([beam.hit, run.damageTaken]).toEqual([true, 0]);
});

test("an attack freezes in a pause and is removed at the end of the run", () => {
  attacks.force("strike");
  fly(60);
  const { clock: before } = attacks;
  ops.toggleMenu();
  // Half a minute passes behind the open menu. If the attack clock counted it, the strike would be
  // over before the check that it is still pending.
  clock.skip(30_000);
  drawFrames(5);
  ops.toggleMenu();
  expect(attacks.clock).toBe(before);
  fly(30);
  expect([attacks.attacks.length, run.damageTaken]).toEqual([1, 0]);
  ops.gameOver();
  // The removal is checked after a drawn frame, not directly after gameOver().
  drawFrames(1);
  expect(attacks.kit.group.children).toHaveLength(0);
});

test("an attack that fails to start leaves nothing behind, and the boss tries again later", () => {
  const silent = vi.spyOn(console, "error").mockImplementation(() => {});
  let tries = 0;
  attacks.register("broken", {
    start() {
      tries++;
      // A real strike is started before the error, so there is something to clean up.
      attacks.kit.startStrike(boss);
      throw new Error("broken");
    },
    step: () => true,
    cleanup() {},
  });
  boss.__sig = "broken";
  // At about 60 steps a second this is 6.7 seconds. The first attack is due after 4.5, which
  // leaves room for one try but shows that the boss doesn't retry at once.
  fly(400);
  expect([tries, attacks.attacks.length, attacks.kit.group.children.length]).toEqual([1, 0, 0]);
  silent.mockRestore();
});

test("a boss attacks on its own, and a strike still lands after the boss's death", () => {
  // 300 steps are about 5 seconds, a little more than the 4.5 before a new boss's first attack.
  for (let i = 0; i < 300 && attacks.attacks.length === 0; i++) fly(1);
  expect(attacks.attacks).toHaveLength(1);
  attacks.clearAll();
  for (const kind of ["strike", "beam", "ring", "gravity"]) attacks.force(kind);
  boss.mesh.position.set(9, 2.55, 9);
  ops.damageEnemy(boss, 1e9, 0xffffff);
  fly(2);
  // The beam, the shockwave and the well end with their boss; only the strike goes on without it.
  expect(attacks.attacks.map(({ kind }) => kind)).toEqual(["strike"]);
  expect(attacks.force("strike")).toBe(false);
});

/** Damages the boss down to a share of its health. */
function damageTo(share: number): void {
  // For a share of 0.6 the health is set to 61% and a hit of 2% follows, so that real damage, not
  // the assignment, takes it past the mark.
  boss.health = boss.maxHealth * (share + 0.01);
  ops.damageEnemy(boss, boss.maxHealth * 0.02, 0xffffff);
  fly(2);
}

describe("in its second phase a boss", () => {
  const drones = () => run.enemies.filter(({ __shieldFor }) => __shieldFor === boss);

  it("is shielded until its drones are gone", () => {
    damageTo(0.6);
    const { health, maxHealth } = boss;
    expect(drones().map((drone) => drone.maxHealth >= 0.07 * maxHealth)).toEqual([true, true]);
    const status = () => {
      ops.updateHud();
      return document.getElementById("virizaV40BossStatus")?.textContent;
    };
    // The list is read once, but the shield is checked again before each kill: it must still hold
    // with one drone left.
    for (const drone of drones()) {
      expect(status()).toBe("Phase 2 · shielded by its drones");
      expect(attacks.shieldActive(boss)).toBe(true);
      ops.damageEnemy(boss, 1e9, 0xffffff);
      expect(boss.health).toBe(health);
      ops.damageEnemy(drone, 1e9, 0xffffff);
      fly(1);
    }
    expect(attacks.shieldActive(boss)).toBe(false);
    expect(status()).toBe("Phase 2 · slowed/attackable core");
    ops.damageEnemy(boss, 5, 0xffffff);
    expect(boss.health).toBeLessThan(health);
    attacks.clearAll();
    expect(attacks.kit.group.children).toHaveLength(0);
  });

  it("loses its shield after fifteen seconds of play", () => {
    damageTo(0.6);
    // Together with the two steps in damageTo() this is just under 15 seconds, and the 15 steps
    // below take it just over.
    fly(890);
    expect(attacks.shieldActive(boss)).toBe(true);
    fly(15);
    expect(attacks.shieldActive(boss)).toBe(false);
  });

  it("has no drones in the first sectors, or if it skips to the third phase", () => {
    damageTo(0.2);
    expect([boss.phase, drones().length]).toEqual([3, 0]);
    // drones() reads `boss` at each call, so from here on it counts those of the new boss.
    meetBoss(3);
    damageTo(0.6);
    expect([boss.phase, drones().length]).toEqual([2, 0]);
  });
});

test("every fifth sector's boss has its own name, more health, and starts with its signature attack", () => {
  // Read before meetBoss(5) replaces the boss, so the comparison is with the ordinary boss of a
  // later sector.
  const { maxHealth } = boss;
  meetBoss(5);
  expect(boss).toMatchObject({ __sig: "swarm", bossProfile: { name: "Dide Devovo" }, health: boss.maxHealth });
  expect(boss.maxHealth).toBeGreaterThan(1.2 * maxHealth);
  expect(document.querySelector(".stage-banner")?.textContent).toMatch(/^\s*BOSS WAVE INCOMING/);
  for (let i = 0; i < 300 && attacks.attacks.length === 0; i++) fly(1);
  expect(attacks.attacks[0]?.kind).toBe("swarm");
});
