/** Grazes, rams and power-ups. */
import { beforeAll, beforeEach, describe, expect, it, test } from "vitest";
import { holdFire, meteorAt, startRun, stopSpawning } from "../../../../test/fight";
import { advance, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { getPlayerHitRadius, getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { EnemyProjectileRecord, EnemyRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { POWER_UPS } from "./power-ups/power-ups.data";
import { createEnemyProjectile } from "./raiders/shots";

/**
 * Assigned in `beforeAll`, once `openGame` has finished. The tests reach grazes, rams and capsules
 * through this service.
 */
let skill: NonNullable<typeof services.virizaGameplayV3>;
/** Hits that reached the layers inside the shield's. */
let innerHits = 0;

beforeAll(async () => {
  // This layer lies inside the shield's, so a hit that the shield takes leaves `innerHits`
  // unchanged.
  wrap("applyPlayerDamage", "run-telemetry", (next) => (...hit) => {
    innerHits++;
    return next(...hit);
  });
  await openGame();
  skill = services.virizaGameplayV3 as typeof skill;
});

/** Nothing spawns on its own, and the guns don't fire. */
function silence(): void {
  ops.clearDangerObjects();
  stopSpawning();
  holdFire();
}

beforeEach(() => {
  Object.assign(progress, { hero: "scout", weapon: "pulse" });
  startRun();
  clock.skip(1000);
  silence();
});

describe("a graze", () => {
  /** Fires a shot that misses the ship by this distance. */
  function pass(gap: number): EnemyProjectileRecord {
    const { position } = stage.player;
    // Only a few fields of a raider are filled in, hence the cast. It borrows the ship's mesh.
    const raider = { mesh: stage.player, role: "fighter", color: 0, isBoss: false, phase: 1 } as unknown as EnemyRecord;
    const shot = createEnemyProjectile(raider, position.clone(), position.clone().set(0, 0, 1));
    // With both radii added, `gap` is the space between the two edges. A negative gap means the
    // shot overlaps the ship.
    const aside = shot.radius + getPlayerHitRadius() + gap;
    shot.mesh.position.set(position.x + aside, position.y, position.z - 2);
    return shot;
  }

  it.each([
    ["closely", 0.1, 8, 1],
    ["too far away", 0.8, 0, 0],
  ])("of a shot that passes %s", (_, gap, points, grazes) => {
    // The service counts grazes since the page was opened, so only the difference belongs to this
    // test.
    const before = skill.stats().grazes;
    pass(gap);
    advance(60);
    expect([run.score, skill.stats().grazes - before]).toEqual([points, grazes]);
  });

  it("doesn't count if only the dash saved the ship; others shorten the ability's cooldown", () => {
    const ability = services.__virizaUniversalAbilityState as NonNullable<
      typeof services.__virizaUniversalAbilityState
    >;
    // Ten seconds of immunity outlast both passes, so the overlapping shot does no damage, and it
    // must not pay as a graze either.
    run.dashInvulnerableUntil = clock.now() + 1e4;
    ability.cooldownUntil = clock.now() + 9000;
    pass(-0.2);
    advance(60);
    expect(run.score).toBe(0);
    pass(0.1);
    pass(0.2);
    // The cooldown is stored as a point in time, so it doesn't move by itself while frames
    // advance. Two grazes bring it forward by 900 ms together, and their pops merge into one: 2 x
    // 8 = 16 points.
    const until = ability.cooldownUntil;
    advance(60);
    expect(until - ability.cooldownUntil).toBe(900);
    expect(document.querySelector(".pop[data-kind=graze]")?.textContent).toBe("GRAZE x2 +16");
  });

  // Only a band of distances pays: the score stays 0 at 3.6, but also closer in, at 2.2.
  it.each([
    [2.6, 8],
    [3.6, 0],
    [2.2, 0],
  ])("of a meteor that lands %f away pays %i", (distance, points) => {
    const { x, z } = stage.player.position;
    // From a height of 0.5, falling 0.1 per step, the meteor is down well within the ten steps
    // below.
    meteorAt(x + distance, 0.5, z, { speed: 0.1 });
    advance(10);
    expect([run.obstacles.length, run.score]).toEqual([0, points]);
  });
});

test("the screen only flashes red if a hit does damage", () => {
  const red = document.getElementById("virizaV41DamageOverlay") as HTMLElement;
  for (const [safeFor, flashes] of [
    [1000, 0],
    [0, 1],
  ] as const) {
    // Animations left from the previous round would be counted as well.
    for (const flash of red.getAnimations()) flash.cancel();
    // Grace time and the emergency shield would also block the hit, so both are cleared and the
    // dash alone decides. With `safeFor` 0 the immunity ends right now, and the hit lands.
    Object.assign(run, { dashInvulnerableUntil: clock.now() + safeFor, playerHitGraceUntil: 0, shieldReady: false });
    ops.applyPlayerDamage(5);
    expect(red.getAnimations()).toHaveLength(flashes);
  }
});

test.each([
  ["scout", "a fragment", 0.5, true],
  ["scout", "a meteor", 0.82, false],
  ["knight", "a meteor", 0.82, true],
])("the dash of the %s through %s of radius %f: %s", (hero, _, radius, gives) => {
  progress.hero = hero;
  const { x, z } = stage.player.position;
  // The meteor waits 0.9 ahead in the direction of the dash. One point of health and no special
  // type leave the hero and the radius to decide the outcome.
  meteorAt(x, 1.3, z - 0.9, { radius, specialVirizaType: undefined, health: 1 });
  const before = skill.stats().rams;
  ops.tryDash(clock.now(), stage.player.position.clone().set(0, 0, -1));
  advance(1);
  expect([skill.stats().rams - before, run.waveVirizaAirKills]).toEqual(gives ? [1, 1] : [0, 0]);
});

describe("a capsule", () => {
  it("activates its power-up when the ship touches it, and its time stops in menus", () => {
    const { x, z } = stage.player.position;
    // Three capsules fill the limit, so the fourth drop is ignored and its power-up stays off
    // below.
    for (const { id } of POWER_UPS.slice(0, 3)) skill.drop(id, x, z);
    skill.drop("slow", x, z); // one too many
    expect(skill.capsules()).toHaveLength(3);
    advance(1);
    ops.updateHud();
    expect(POWER_UPS.map(({ id }) => skill.isOn(id))).toEqual([true, true, true, false]);
    const chips = [...document.querySelectorAll("#dvPowerups .cockpit-chip")].map((chip) => chip.textContent);
    expect(chips).toEqual(["⋔Triple shot8s", "⊃Magnet10s", "⬡ShieldON"]);

    ops.toggleMenu();
    // 900 steps are 15 seconds, longer than the triple shot's eight. It survives only because its
    // time stands still in the menu.
    advance(900);
    ops.toggleMenu();
    expect(skill.isOn("triple")).toBe(true);
    // 480 steps are eight seconds: the triple shot has run out, and the magnet has two of its ten
    // seconds left, hence its bar at 20%.
    advance(480);
    expect([skill.isOn("triple"), skill.isOn("magnet")]).toEqual([false, true]);
    ops.updateHud();
    // Each chip also shows the time as a bar. On phones it has only room for the icon.
    const bars = [...document.querySelectorAll<HTMLElement>("#dvPowerups .cockpit-chip")];
    expect(bars.map(({ style }) => style.getPropertyValue("--left"))).toEqual(["20%", "73%"]);
    ops.startGame({ sector: 1 });
    expect([skill.isOn("magnet"), skill.stats().simTime]).toEqual([false, 0]);
  });

  it("disappears after twelve seconds", () => {
    // The point (6, 6) is about 8.5 from the centre of the deck. The capsule is pulled in to a
    // distance of 6.
    skill.drop("slow", 6, 6);
    const [capsule] = skill.capsules();
    expect(Math.hypot(capsule?.x as number, capsule?.z as number)).toBeCloseTo(6);
    advance(720);
    expect(skill.capsules()).toHaveLength(1);
    advance(2);
    expect(skill.capsules()).toEqual([]);
  });

  it("is dropped in pairs by bosses, and by the next raider after ninety seconds without one", () => {
    // The second argument says that the ship was shot down.
    ops.destroyEnemy(ops.spawnEnemyShip(clock.now(), true) as EnemyRecord, true);
    const [first, second] = skill.capsules();
    expect(skill.capsules()).toHaveLength(2);
    expect(first?.type).not.toBe(second?.type);

    // A new run sets `simTime` back to 0, so the wait for ninety seconds starts afresh.
    ops.startGame({ sector: 1 });
    while (skill.stats().simTime <= 90_000) {
      silence();
      advance(60);
    }
    silence();
    // A raider that wasn't shot down drops nothing and doesn't use up the capsule that is due; the
    // next one still brings it.
    ops.destroyEnemy(ops.spawnEnemyShip(clock.now()) as EnemyRecord, false);
    expect(skill.capsules()).toEqual([]);
    ops.destroyEnemy(ops.spawnEnemyShip(clock.now()) as EnemyRecord, true);
    expect(skill.capsules()).toHaveLength(1);
  });
});

test("the shield blocks exactly one hit, and inner layers don't see it", () => {
  skill.give("shield");
  const hull = run.playerHealth;
  run.playerArmor = innerHits = 0;
  // While the dash protects the ship, the hit passes the shield without using it up and is stopped
  // further in, so `innerHits` rises to 1.
  run.dashInvulnerableUntil = clock.now() + 1;
  expect([ops.applyPlayerDamage(20), skill.isOn("shield"), innerHits]).toEqual([false, true, 1]);
  clock.skip(2);
  expect([ops.applyPlayerDamage(20), skill.isOn("shield"), innerHits]).toEqual([false, false, 1]);
  expect(run.playerHealth).toBe(hull);
  clock.skip(501);
  // The ship's own emergency shield is a separate one and would stop this last hit.
  run.shieldReady = false;
  expect([ops.applyPlayerDamage(20), run.playerHealth < hull, innerHits]).toEqual([true, true, 2]);
});

test("a triple shot copies every shot once with half its damage, and slow meteors fall at half speed", () => {
  progress.weapon = "tri";
  skill.give("triple");
  ops.spawnObstacle(clock.now());
  const [target] = run.obstacles as [VirizaRecord];
  // Three calls give nine projectiles, each shot followed by its two copies. Copies that were
  // copied again would give more.
  for (let i = 0; i < 3; i++) ops.spawnProjectile(target, getWeapon(), {}, 0);
  expect(run.projectiles).toHaveLength(9);
  const [shot, left, right] = run.projectiles.map(({ virizaDamage }) => virizaDamage) as [number, number, number];
  expect([left / shot, right / shot]).toEqual([0.5, 0.5]);
  // Shots still in flight could destroy the meteor while its fall is measured.
  run.projectiles = [];

  Object.assign(target, { speed: 0.02, drift: 0 });
  const fall = () => {
    const { y } = target.mesh.position;
    advance(10);
    return y - target.mesh.position.y;
  };
  const usual = fall();
  skill.give("slow");
  expect(fall() / usual).toBeCloseTo(0.5);
});
