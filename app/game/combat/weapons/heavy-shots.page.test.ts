/** Spread volleys, charged shots and the missile salvo, in the running game. */
import { beforeAll, beforeEach, describe, expect, it, test } from "vitest";
import { userEvent } from "vitest/browser";
import { holdFire, meteorAt, startRun, stopSpawning } from "../../../../test/fight";
import { advance, openGame } from "../../../../test/open-game";
import { runtimeProfile } from "../../core/browser/runtime-profile";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { PlayerProjectileRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { shooting } from "../../core/state/settings";
import { stage } from "../../core/state/stage";
import { clearRunObjects } from "../../progression/run/clear-field";

beforeAll(() => openGame());
// Progress is set before the run starts, and spawning is stopped afterwards so that the tests can
// place their own meteors.
beforeEach(() => {
  Object.assign(progress, { hero: "scout", maxSector: 2, weapon: "pulse" });
  startRun(2);
  clock.skip(1000);
  stopSpawning();
});

describe("volleys spread over several meteors", () => {
  // Columns: gun, number of meteors, health of the first, and the index of the meteor that each of
  // three shots goes for. The third shot of `tri` returns to a sturdy first meteor but moves on to
  // the third one if the first has just 0.1 health left. `nova` moves on even at 100, and `pulse`
  // doesn't spread.
  it.each([
    ["tri", 3, 100, [0, 1, 0]],
    ["tri", 3, 0.1, [0, 1, 2]],
    ["tri", 1, 100, [0, 0, 0]],
    ["nova", 3, 100, [0, 1, 2]],
    ["pulse", 3, 100, [0, 0, 0]],
  ])("%s with %i meteors in range and %f health on the first: %j", (weapon, count, health, expected) => {
    progress.weapon = weapon;
    // The second one is more urgent than the third, and the fourth is too far away.
    const positions = [
      [0, 6, -3],
      [1, 3, -3],
      [-2, 7, -3],
      [0, 6, 5],
    ] as const;
    const meteors = positions.slice(0, count).map(([x, y, z]) => meteorAt(x, y, z));
    const [target] = meteors as [VirizaRecord];
    target.health = health;
    const shots = [1, 2, 3].map(() => ops.spawnProjectile(target, getWeapon(), {}, 0.1));
    expect(shots.map((shot) => meteors.indexOf(shot.target as VirizaRecord))).toEqual(expected);
  });
});

describe("the Rail Lance", () => {
  // Press and release share one pointer ID, because a charge belongs to the pointer that holds the
  // button. The release goes to the window, so it must count outside the canvas too.
  const point = (type: string, target: EventTarget = stage.canvas, button = 0) =>
    target.dispatchEvent(new PointerEvent(type, { pointerId: 5, pointerType: "mouse", button, bubbles: true }));

  /** Holds the fire button for this long, and returns the shots that are fired on release. */
  function hold(ms: number, button = 0): PlayerProjectileRecord[] {
    point("pointerdown", stage.canvas, button);
    advance(Math.round((ms * 60) / 1000));
    // Emptied before the release, so the result holds what the release fires and nothing from the
    // time of charging.
    run.projectiles = [];
    point("pointerup", window, button);
    return [...run.projectiles];
  }

  beforeEach(() => {
    progress.weapon = "rail";
  });

  it("does 3.8 times the damage after charging for 1.5 s, and fires nothing until then", () => {
    const target = meteorAt(0, 6, -3);
    // An uncharged shot at the same target is the reference for the factors below.
    const plain = ops.spawnProjectile(target, getWeapon(), {}, 0);
    run.projectiles = [];
    run.lastShotTime = clock.now();
    point("pointerdown");
    advance(90);
    expect([run.projectiles.length, services.virizaTargetingV2?.state.charge]).toEqual([0, 1]);
    point("pointerup", window);
    const [shot] = run.projectiles as [PlayerProjectileRecord];
    const grown = (key: "damage" | "virizaDamage") => shot[key] / plain[key];
    expect([grown("damage").toFixed(2), grown("virizaDamage").toFixed(2)]).toEqual(["3.80", "3.80"]);
    expect([shot.pierce - plain.pierce, shot.velocity.length() / plain.velocity.length()]).toEqual([
      4,
      expect.closeTo(1.6),
    ]);
    // A step later there is still one shot, so the release isn't followed at once by an ordinary
    // one.
    advance(1);
    expect(run.projectiles).toHaveLength(1);
  });

  it("vibrates even if the charge is released the moment that it is full", () => {
    const vibrations: unknown[] = [];
    navigator.vibrate = (ms) => Boolean(vibrations.push(ms));
    runtimeProfile.isMobile = true;
    meteorAt(0, 6, -3);
    // 1484 ms round to 89 steps, one fewer than the 90 in the test above, and the shot still
    // counts as fully charged.
    const shots = hold(1484);
    runtimeProfile.isMobile = false;
    expect([shots[0]?.railCharged, vibrations.at(-1)]).toEqual([1, 70]);
  });

  it("fires nothing if the charge is too small, there is no target, or another button was held", () => {
    expect(hold(1500)).toEqual([]);
    meteorAt(0, 6, -3);
    // 300 ms are 18 steps, and button 2 is the right mouse button. Both holds have a target, so
    // the lack of one isn't what stops them.
    expect([hold(300), hold(1500, 2)]).toEqual([[], []]);
    point("pointerdown");
    advance(60);
    // The gun changes during the charge, and one step lets the game notice. Shots that the new gun
    // may fire in that step are dropped, so that the release is tested alone.
    progress.weapon = "pulse";
    advance(1);
    run.projectiles = [];
    point("pointerup", window);
    expect(run.projectiles).toEqual([]);
  });
});

test("F fires six missiles that destroy meteors; the menu pauses the cooldown", async () => {
  for (const [x, y, z] of [
    [0, 7, -3],
    [3, 5, 0],
    [-3, 6, 2],
    [0, 3, 4],
  ] as const) {
    meteorAt(x, y, z, { health: 3 });
  }
  holdFire();
  await userEvent.keyboard("[KeyF]");
  const salvo = services.virizaSalvo as NonNullable<typeof services.virizaSalvo>;
  expect(salvo.state.missiles).toHaveLength(6);
  advance(240);
  expect([run.obstacles, run.waveVirizaAirKills, salvo.state.missiles]).toEqual([[], 4, []]);

  // Measured on the salvo's own clock. Ten seconds remain after the four just simulated, and the
  // 600 steps in the menu take nothing off.
  const left = () => salvo.state.readyAt - salvo.state.clock;
  expect(left()).toBeCloseTo(10_000);
  ops.toggleMenu();
  advance(600);
  expect([Math.round(left()), salvo.launch()]).toEqual([10_000, false]);
  ops.toggleMenu();
  // A new target is needed, because `launch` returns false without one. The 599 steps are one
  // short of the ten seconds.
  meteorAt(0, 7, -3);
  advance(599);
  expect(salvo.launch()).toBe(false);
  advance(1);
  expect(salvo.launch()).toBe(true);
  ops.gameOver();
  expect([salvo.state.missiles, salvo.ready()]).toEqual([[], true]);
});

test("there is no salvo without a target, while typing or at a checkpoint", async () => {
  const salvo = services.virizaSalvo as NonNullable<typeof services.virizaSalvo>;
  // The refused launch doesn't start the cooldown, so `ready` stays true.
  expect([salvo.launch(), salvo.ready()]).toEqual([false, true]);
  meteorAt(0, 7, -3);
  const field = document.createElement("input");
  document.body.append(field);
  field.focus();
  await userEvent.keyboard("f");
  field.remove();
  expect([field.value, salvo.state.missiles]).toEqual(["f", []]);
  run.rewardPause = { type: "wave", createdAt: 0 };
  expect(salvo.launch()).toBe(false);
  run.rewardPause = null;
});

test("missiles hit targets in every direction", () => {
  const salvo = services.virizaSalvo as NonNullable<typeof services.virizaSalvo>;
  const missed: string[] = [];
  for (let side = 0; side < 12; side++) {
    for (const [distance, height] of [
      [1, 1],
      [1, 4],
      [4, 1],
      [4, 9],
      [8, 6],
      [8, 11],
    ] as const) {
      const angle = (side * Math.PI) / 6;
      clearRunObjects();
      // Too sturdy to be destroyed, so no missile loses its target to an earlier hit.
      const endless = { health: 1e6, maxHealth: 1e6 };
      meteorAt(distance * Math.cos(angle), height, distance * Math.sin(angle), endless);
      holdFire();
      salvo.launch();
      let steps = 0;
      while (salvo.state.missiles.length > 0 && steps++ < 400) advance(1);
      // Missiles still in the air after 150 steps, or 2.5 s, count as having missed, even if they
      // hit later; the loop itself ends at 400. The text names the case when the test fails.
      if (steps > 150) missed.push(`${side} ${distance} ${height}: ${steps}`);
    }
  }
  expect(missed).toEqual([]);
});

test("a salvo vibrates phones, unless that is turned off", () => {
  const vibrations: unknown[] = [];
  navigator.vibrate = (ms) => Boolean(vibrations.push(ms));
  runtimeProfile.isMobile = true;
  for (const vibrate of [true, false]) {
    shooting.vibrate = vibrate;
    // The launches are about a second apart, less than the cooldown, so the second one relies on
    // this call to make the salvo ready again.
    clearRunObjects();
    clock.skip(1000);
    meteorAt(0, 7, -3);
    expect(services.virizaSalvo?.launch()).toBe(true);
  }
  // Reset before the check, so a failure doesn't pass these settings on to other tests.
  runtimeProfile.isMobile = false;
  shooting.vibrate = true;
  expect(vibrations).toEqual([40]);
});
