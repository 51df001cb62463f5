/** Checks in the running game that guns, bonuses and specializations do what their descriptions say. */
import { beforeAll, beforeEach, describe, expect, it } from "vitest";
import { holdFire, meteorAt, raiderAt, startRun } from "../../../../test/fight";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { EnemyRecord, PlayerProjectileRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { WEAPONS } from "../../core/tables";
import { seedRandom } from "../../core/values/random";
import { updateParticles } from "../../engine/effects/effect-step";
import { sharedLookOf } from "../../engine/effects/shared-look";
import { clearRunObjects } from "../../progression/run/clear-field";
import { ensureShipAbilityState } from "../abilities/auto-cast-boost";
import { arsenal } from "./arsenal";
import { updateCombat } from "./fire-control";
import { updateProjectiles } from "./shots";
import { choices, choose } from "./specializations";

/**
 * Replaces the whole level table and drops the specializations, so a test must call `choose` after
 * this, not before. Talents and wave modules stay as they are.
 */
function equip(id: string, level = 1): void {
  progress.weapon = id;
  progress.weaponLevels = { [id]: level };
  progress.weaponSpecs = {};
}

beforeAll(() => openGame());
beforeEach(() => {
  progress.hero = "scout";
  startRun();
});

it("the pilot is told that the boss is out of range, until it no longer is", () => {
  const boss = ops.spawnEnemyShip(clock.now() - 1000, true) as EnemyRecord;
  boss.mesh.position.set(-5, 2, 0);
  const isTold = [15, 10].map((x) => {
    stage.player.position.x = x;
    ops.fireWeaponIfReady(clock.now());
    return document.getElementById("rangeNotice") !== null;
  });
  expect(isTold).toEqual([true, false]);
});

/** Sturdy meteors in a row, 1.5 apart. */
function row(count: number): [VirizaRecord, ...VirizaRecord[]] {
  // The x positions are 4, 5.5, 7 and so on, so the others are 1.5, 3, 4.5 and 6 away from the
  // first. The tests below rely on these distances to put meteors inside or outside the reach of
  // an effect.
  const meteors = Array.from({ length: count }, (_, i) => meteorAt(4 + 1.5 * i, 5, -3, { speed: 0.02 }));
  return meteors as [VirizaRecord, ...VirizaRecord[]];
}

/** Fires one volley of the equipped gun, a second after the last one. */
function fire(target: VirizaRecord): PlayerProjectileRecord[] {
  // Calls `spawnProjectile` directly, once per shot of the volley, so the fire interval has no
  // say. Tests that then pass a shot to `applyWeaponImpactEffects` by hand see its effects without
  // the direct damage.
  clock.skip(1000);
  const weapon = getWeapon();
  return Array.from({ length: weapon.shots }, () => ops.spawnProjectile(target, weapon, {}, 0));
}

/** The damage that each meteor has taken. */
const damageTaken = (meteors: readonly VirizaRecord[]) => meteors.map(({ health }) => 100 - health);

/** How many seconds a ship that doesn't move needs for the first wave, with this random seed. */
function secondsToClear(id: string, seed: number): number {
  equip(id);
  seedRandom(seed);
  startRun();
  ensureShipAbilityState().lastAutoCastAt = Number.POSITIVE_INFINITY; // no auto-cast, only the gun
  const plan = ops.getWavePlan();
  let steps = 0;
  while (run.waveVirizaAirKills < plan.regularTarget || run.waveEnemyKills < plan.enemyTarget) {
    // Refilled before every step, so that the unmoving ship survives until the wave is done.
    run.playerHealth = 1e4;
    advance(1);
    // Gives up after 6000 steps, which is 100 s at 60 steps per second, so a gun that can't clear
    // the wave yields a bad time instead of an endless loop.
    if (++steps > 6000) break;
  }
  return steps / 60;
}

it("no gun in the shop takes longer for the first wave than the free one", () => {
  // Results depend on the wave, so this compares the average of several, with some tolerance.
  const [free = 0, ...bought] = WEAPONS.map(({ id }) =>
    [1, 2, 3, 4, 5, 6].reduce((sum, seed) => sum + secondsToClear(id, seed) / 6, 0),
  );
  // This also keeps the next check meaningful. Below 60 s for the free gun, the limit for the
  // others is below 66 s; at the 100 s where `secondsToClear` gives up, it would be 110 s, which
  // no gun could exceed.
  expect(free).toBeLessThan(60);
  expect(bought.filter((seconds) => seconds > 1.1 * free)).toEqual([]);
});

/** The gun's actual shots per second while it keeps firing at one meteor. */
function firePerSecond(): number {
  const [target] = row(1);
  // A long time makes the volley at either end negligible: three shots more or less change the
  // result by 3 / 240 = 0.0125, while the comparison below tolerates 0.05.
  const seconds = 240;
  let shots = 0;
  for (let step = 0; step < 60 * seconds; step++) {
    // Recent kills and spin raise the fire rate too, so they are wiped before each step and the
    // measured change comes from the tested bonus.
    Object.assign(arsenal, { kills: [], spin: 0 });
    clock.skip(1000 / 60);
    ops.fireWeaponIfReady(clock.now());
    // `splice(0)` empties the list while handing over its shots. They are counted and taken out of
    // the scene before they can fly to the meteor.
    for (const { mesh } of run.projectiles.splice(0)) {
      shots++;
      mesh.removeFromParent();
    }
    target.health = 100;
  }
  return shots / seconds;
}

describe("fire rate bonuses have their full effect, up to the gun's rate cap", () => {
  // Returns a function, so the talent is set when `improve` runs, after the plain rate was
  // measured, and not while the table is built.
  const trigger = (rank: number) => () => (progress.talents = { trigger: rank });
  it.each([
    ["a fast gun", "laser", 1, trigger(1), 1.02],
    ["a fast gun", "laser", 1, trigger(2), 1.04],
    ["a slow gun", "nova", 1, trigger(3), 1.06],
    ["a gun close to its cap", "rail", 30, trigger(3), 1.06],
    ["a gun at its cap", "pulse", 45, trigger(3), 1.06],
    ["a specialized gun at its cap", "solar", 45, () => choose("solar", 2, "b"), 1.12],
    ["a gun at its cap with a module", "tri", 45, () => (run.activeWaveModule = "warOverdriveCore"), 1.12],
  ])("%s: %s at level %i", (_, id, level, improve, factor) => {
    equip(id, level);
    progress.talents = {};
    run.activeWaveModule = "";
    const plain = firePerSecond();
    improve();
    expect(firePerSecond()).toBeCloseTo(Math.min(factor * plain, getWeapon().rateCap), 1);
    progress.talents = {};
    run.activeWaveModule = "";
  });
});

describe("gun bonuses", () => {
  it.each([
    ["Tri-Burst's third shot", "tri", 1, 1, 2, 2],
    ["Tri-Burst's third shot from level 5 on", "tri", 5, 1, 2, 3],
    ["the Laser Needle's 16th shot at one target", "laser", 1, 16, 0, 1.6],
    ["the Laser Needle's 16th shot from level 5 on", "laser", 5, 16, 0, 1.9],
  ])("%s does more damage", (_, id, level, volleys, shot, factor) => {
    equip(id, level);
    // The first shot is the yardstick, so it must not start with focus left over from an earlier
    // test. Full focus then gives 1 + 0.6 = 1.6 at level 1 and 1 + 0.9 = 1.9 from level 5 on.
    arsenal.focusTarget = null;
    const [target] = row(1);
    const damages = Array.from({ length: volleys }, () => fire(target)).map((shots) =>
      shots.map((s) => s.virizaDamage),
    );
    expect((damages.at(-1)?.[shot] as number) / (damages[0]?.[0] as number)).toBeCloseTo(factor);
  });

  it.each([
    [1, 10],
    [5, 8],
  ])("Nova Storm at level %i causes a shockwave with every %ith volley", (level, every) => {
    equip("nova", level);
    arsenal.volley = 0;
    const meteors = row(4);
    const bursts = Array.from({ length: 2 * every }, (_, i) => (fire(meteors[0])[0]?.novaBurst ? i + 1 : 0));
    expect(bursts.filter(Boolean)).toEqual([every, 2 * every]);

    const shot = run.projectiles.find(({ novaBurst }) => novaBurst) as PlayerProjectileRecord;
    // The wave leaves out the meteor that is hit. Those at 1.5 and 3 are within its radius of 4.2
    // and take four times the shot's damage.
    ops.applyWeaponImpactEffects(shot, meteors[0]);
    // The last one is out of range, at 4.5.
    expect(damageTaken(meteors).map((damage) => Math.round(damage / shot.virizaDamage))).toEqual([0, 4, 4, 0]);
  });

  it("frost slows a meteor, and the third hit shatters it; the kill counts once", () => {
    equip("frost");
    const [target] = row(1);
    const [shot] = fire(target) as [PlayerProjectileRecord];
    // No time passes between these hits, so the first one slows the meteor and the other two fall
    // within the 450 ms pause. The third brings `__arsFrost` to 3, which deals 0.9 of the damage
    // and sets the count back to 0.
    for (let hit = 0; hit < 3; hit++) ops.applyWeaponImpactEffects(shot, target);
    expect(target.speed).toBeCloseTo(0.02 * 0.82);
    expect(damageTaken([target])[0]).toBeCloseTo(0.9 * shot.virizaDamage);
    for (let hit = 0; hit < 9; hit++) {
      // Just over the 450 ms pause, so each hit slows again. Ten slowdowns by 0.82 would leave
      // about 0.14 of the speed; the expected 0.45 is a floor.
      clock.skip(451);
      ops.applyWeaponImpactEffects(shot, target);
    }
    expect(target.speed).toBeCloseTo(0.02 * 0.45);

    // The direct hit leaves half a shot's worth of health, and the shatter that follows, with 0.9,
    // destroys the meteor inside `applyWeaponImpactEffects`. The code that handles the direct hit
    // must not count that kill again.
    target.health = shot.virizaDamage * 1.5;
    target.__arsFrost = 2;
    shot.mesh.position.copy(target.mesh.position);
    updateProjectiles();
    expect([run.obstacles.includes(target), run.waveVirizaAirKills]).toEqual([false, 1]);
  });

  it("Void Splitter's hits also damage the closest meteors", () => {
    equip("void");
    const meteors = row(5);
    const [shot] = fire(meteors[0]) as [PlayerProjectileRecord];
    // Shards reach 3.2, so the neighbours at 1.5 and 3 are hit and those at 4.5 and 6 are not. The
    // limit of three shards doesn't come into play.
    ops.applyWeaponImpactEffects(shot, meteors[0]);
    const shares = damageTaken(meteors).map((damage) => damage / shot.virizaDamage);
    expect(shares.map((share) => share.toFixed(1))).toEqual(["0.0", "0.3", "0.3", "0.0", "0.0"]);
  });

  it("Solar Twin repairs the carrier with each kill", () => {
    equip("solar", 5);
    Object.assign(run, { carrierIntegrity: 500, activeRoute: null });
    ops.destroyViriza(row(1)[0], true);
    expect(run.carrierIntegrity).toBeCloseTo(502);
  });
});

describe("specializations", () => {
  it("can't be picked above the gun's level, and have no effect if they are stored there", () => {
    equip("pulse", 24);
    // Level 24 is one short of the second tier, which the laser test below uses at 25. Index 3
    // lies past the three picks that a gun stores.
    expect([choose("pulse", 0, "a"), choose("pulse", 1, "a"), choose("pulse", 3, "a")]).toEqual([true, false, false]);
    // Bypasses `choose`. Picks above the level stay stored but are ignored, so the higher level
    // further down brings them to life without a new choice.
    progress.weaponSpecs = { pulse: ["a", "b", "a"] };
    expect(choices("pulse")).toEqual(["a", "", ""]);
    expect(services.virizaWeaponSpecs?.fx()).toMatchObject({ dmg: 1.15, splash: undefined, every: undefined });
    progress.weaponLevels = { pulse: 45 };
    expect(services.virizaWeaponSpecs?.fx()).toMatchObject({ dmg: 1.15, splash: [1.4, 0.3], every: [6, 3] });
  });

  it("also apply to the hit that shatters a meteor", () => {
    equip("frost", 10);
    choose("frost", 0, "b");
    const [target, beside] = row(2) as [VirizaRecord, VirizaRecord];
    beside.mesh.position.x = target.mesh.position.x + 1;
    const [shot] = fire(target) as [PlayerProjectileRecord];
    // With health left and two frost hits counted, the next hit shatters and destroys the meteor.
    // `addSpecializationHit` runs before `freeze`, so the neighbour gets its share while the
    // meteor still exists.
    Object.assign(target, { health: 0.1, __arsFrost: 2 });
    ops.applyWeaponImpactEffects(shot, target);
    expect(run.obstacles).not.toContain(target);
    expect(damageTaken([beside])[0]).toBeCloseTo(0.25 * shot.virizaDamage, 1);
  });

  it("triple the damage of every fifth volley", () => {
    equip("plasma", 45);
    choose("plasma", 2, "a");
    const [target] = row(1);
    const strong: boolean[] = [];
    for (let steps = 0; strong.length < 15 && steps < 3000; steps++) {
      // Keeps the target alive and in place, while the emptied list makes each pass see just the
      // shots of its own step.
      Object.assign(target, { health: 1e5, speed: 0 });
      run.projectiles = [];
      clock.skip(1000 / 60);
      ops.fireWeaponIfReady(clock.now());
      for (const shot of run.projectiles) strong.push(shot.empowered === true);
    }
    const at = strong.indexOf(true);
    expect(strong.map((is, i) => is === (i % 5 === at))).not.toContain(false);
  });

  it("make hits burn for two seconds and jump to other meteors, to each only once", () => {
    equip("void", 45);
    choose("void", 1, "b");
    choose("void", 2, "b");
    const meteors = row(4);
    const [shot] = fire(meteors[0]) as [PlayerProjectileRecord];
    shot.weaponId = "void";
    shot.hitTargets.add(meteors[0]);
    ops.applyWeaponImpactEffects(shot, meteors[0]);
    // The same shot hits again: shards fly once more, but the jumps don't repeat. The neighbours
    // end at 0.6 + 2 × 0.45 = 1.5, where repeated jumps would give 2.1.
    ops.applyWeaponImpactEffects(shot, meteors[0]);
    // Two jumps at 0.6, and both hits send shards at 0.45 to the two meteors in range.
    const shares = damageTaken(meteors).map((damage) => damage / shot.virizaDamage);
    expect(shares.map((share) => share.toFixed(1))).toEqual(["0.0", "1.5", "1.5", "0.0"]);
    run.projectiles = [];
    // Five seconds in steps of 250 ms, well past the end of the burn, so the total is final. Shots
    // that the gun fires meanwhile are dropped, so they don't add damage.
    for (let i = 0; i < 20; i++) {
      clock.skip(250);
      updateCombat(clock.now());
      run.projectiles = [];
    }
    expect(100 - meteors[0].health).toBeCloseTo(0.3 * shot.virizaDamage, 0);
  });
});

/** A raider that has arrived, and a meteor right beside it. */
function raiderBesideMeteor(): [EnemyRecord, VirizaRecord] {
  const [meteor] = row(1);
  const raider = raiderAt(0, 0, "fighter", { health: 1000, maxHealth: 1000 });
  // At 1.6 the meteor is within reach of a splash of 0.42, which is 1.35 + 0.42 = 1.77, and of
  // shards, which is 3.2. An effect set off by hitting the raider would show on it.
  raider.mesh.position.copy(meteor.mesh.position).x -= 1.6;
  return [raider, meteor];
}

it("the lock marker disappears with its target, even between waves", () => {
  equip("pulse");
  const [meteor] = row(1);
  advance(60);
  drawFrames(2);
  const marker = stage.scene.getObjectByName("virizaLockMarker");
  expect(marker?.visible).toBe(true);
  ops.clearDangerObjects();
  // Holds the game in the pause between waves, where the marker must still be hidden.
  run.wavePauseUntil = Number.POSITIVE_INFINITY;
  drawFrames(30);
  expect([meteor.mesh.parent, marker?.visible]).toEqual([null, false]);
});

it.each(["plasma", "solar", "void"])("%s: hitting a raider doesn't trigger the effects of hits on meteors", (id) => {
  equip(id);
  const [raider, meteor] = raiderBesideMeteor();
  const [shot] = fire(meteor) as [PlayerProjectileRecord];
  run.projectiles = [shot];
  // The shot was made for the meteor and is now aimed at the raider and placed right on it, so the
  // next update is a hit. Without pierce, the shot ends there.
  Object.assign(shot, { target: raider, pierce: 0 }).mesh.position.copy(raider.mesh.position);
  updateProjectiles();
  expect([raider.health < 1000, meteor.health, run.projectiles.length]).toEqual([true, 100, 0]);
});

it("a burning meteor keeps taking damage while it is being hit", () => {
  equip("laser", 25);
  choose("laser", 1, "a");
  const [meteor] = row(1);
  const [shot] = fire(meteor) as [PlayerProjectileRecord];
  // Two seconds of hits, 100 ms apart. If each hit restarted the wait for the next burn damage,
  // the burn might never do any; the hits themselves add no direct damage here.
  for (let hit = 0; hit < 20; hit++) {
    ops.applyWeaponImpactEffects(shot, meteor);
    run.projectiles = [];
    holdFire();
    clock.skip(100);
    updateCombat(clock.now());
  }
  expect(damageTaken([meteor])[0]).toBeGreaterThan(0.2 * shot.virizaDamage);
});

describe("looks of shots", () => {
  it("don't leak geometries, textures or shaders", () => {
    const left = () => {
      const { memory, programs } = stage.renderer.info;
      return [memory.geometries, memory.textures, programs?.length];
    };
    services.VirizaCoreV32?.saveSettings({ damageNumbers: false }); // their labels are cached
    /** Fires each gun at the same meteors for this many seconds. */
    const play = (seconds: number) => {
      for (const { id } of WEAPONS) {
        equip(id, 25);
        for (let i = 0; i < seconds * 60; i++) {
          if (i % 60 === 0) row(6);
          clock.skip(1000 / 60);
          updateCombat(clock.now());
          updateParticles();
          // The renderer creates buffers and shaders when it draws, so undrawn shots wouldn't
          // count. As 149 isn't a multiple of 60, the frames fall at varying times after new
          // meteors appear.
          if (i % 149 === 0) drawFrames(1);
        }
        clearRunObjects();
        drawFrames(2);
      }
      return left();
    };
    // Shared objects may still be created late, but a leak grows in every round.
    const counts = [play(60), play(60)];
    // Plays up to five rounds, until two in a row agree. The counts are arrays, which `!==` would
    // compare by identity, hence the strings.
    while (counts.length < 5 && String(counts.at(-1)) !== String(counts.at(-2))) counts.push(play(60));
    expect(counts.at(-1)).toEqual(counts.at(-2));
  });

  it.each([
    ["normal", [], "A"],
    ["fallback", ["VirizaMissileLooksFactory"], undefined],
    ["simplest", ["VirizaMissileLooksFactory", "VirizaShotLooksFactory"], undefined],
  ] as const)("are the %s ones if nothing better is available", (_, missing, style) => {
    const original = { ...services };
    for (const name of missing) delete services[name];
    const looks = WEAPONS.map((weapon) => ops.createProjectileMesh({ ...ops.getWeaponStats(weapon) }));
    // Put back before the checks, so a failed one doesn't leave later tests without these
    // services.
    Object.assign(services, original);
    expect(looks.map(({ userData }) => userData.projectileShape)).toEqual(WEAPONS.map(({ id }) => id));
    expect(looks[1]?.userData.missileStyle).toBe(style);
    expect(looks.every((look) => (sharedLookOf(look) ?? look.children).length > 1)).toBe(true);
  });
});
