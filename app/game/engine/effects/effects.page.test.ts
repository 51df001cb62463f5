/*
 * Runs the effects inside one opened game and judges them by what the scene holds, what the
 * batches report and what the renderer draws. Before each test the world is hidden, the run's
 * objects are cleared and high quality is set, because all tests share the same run, stage and
 * clock. Time is simulated: a test advances whole steps, draws frames, or skips the clock and
 * calls the step functions or emits the frame moment itself. Many expected numbers follow from
 * lifetimes in steps, so a changed lifetime in an emitter or flash also changes the step counts
 * here.
 */
import {
  BoxGeometry,
  Group,
  type InstancedBufferGeometry,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  Vector3,
} from "three";
import { afterAll, beforeAll, beforeEach, describe, expect, it } from "vitest";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { requestCanvasResize } from "../../core/browser/viewport";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { CoinRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { clearRunObjects } from "../../progression/run/clear-field";
import { flushRetiredGameObjects, removeAndRetire } from "../scene/disposal";
import { updateParticles } from "./effect-step";
import { emitParticles } from "./emitters";
import { renderBudget, trackPerformance } from "./frame-budget";
import { flashCombatTarget } from "./hit-flash";
import { showWake } from "./ship-trail";
import { drawInBatch } from "./shot-batch";

const particles = () => services.VirizaParticleBatch?.live();
/**
 * Draws a frame first, so that the count describes the scene as it is now and not an earlier one.
 */
const drawCalls = () => {
  drawFrames(1);
  return stage.renderer.info.render.calls;
};

beforeAll(() => openGame());
beforeEach(() => {
  // Hides the world, which takes most of the frame time and isn't needed here.
  for (const node of stage.scene.children) node.visible = false;
  clearRunObjects();
  // Without a reason argument this counts as the player's own choice, so it also ends an automatic
  // switch to low quality that an earlier test left behind.
  ops.setGraphicsQuality("high");
});

describe("particles", () => {
  it.each([
    ["low", 320],
    ["medium", 600],
    ["high", 900],
  ])("of 2,000 requested, %s quality shows %i in a few draw calls", (quality, limit) => {
    ops.setGraphicsQuality(quality);
    drawFrames(2);
    // Whatever else is drawn is in this baseline, so the difference below counts only what the
    // particles add.
    const before = drawCalls();
    for (let i = 0; i < 20; i++) emitParticles({ x: i / 2 - 5, y: 1, z: 0 }, 100, 0xff7a1a);
    expect(particles()).toBe(limit);
    expect(drawCalls() - before).toBeLessThanOrEqual(6);
    // Sparks that aren't tiny get a life of 45 steps, so after 45 steps even those emitted last
    // must be gone.
    advance(45);
    expect(particles()).toBe(0);
  });

  it("keep moving behind menus and are removed with the run", () => {
    emitParticles({ x: 0, y: 1, z: 0 }, 10, 0xff7a1a, true);
    run.menuPauseActive = true;
    // Tiny sparks live for 22 steps. After 21 all ten are still there, so the later drop to zero
    // comes from clearing the run and not from their age.
    advance(21);
    expect(particles()).toBe(10);
    run.menuPauseActive = false;
    clearRunObjects();
    expect(particles()).toBe(0);
  });
});

it("a flying ship leaves an even trail, and none while paused", () => {
  const lights = stage.scene.children.find(
    ({ name }) => name === "virizaParticleBatch light",
  ) as Mesh<InstancedBufferGeometry>;
  // Simulates one second as 60 steps of 1/60 s, then emits a single frame and reads how many
  // lights are drawn.
  const second = () => {
    for (let i = 0; i < 60; i++) {
      clock.skip(1000 / 60);
      ops.updateVisualPolishFX(clock.now());
      showWake(clock.now());
      updateParticles();
    }
    emit("frame", clock.now(), 1);
    return lights.geometry.instanceCount;
  };
  Object.assign(run, { gameRunning: true, menuPauseActive: false });
  // The expected 34 is a steady state: 40 wake lights a second times 34/60 s gives about 23, and
  // 30 engine glows times 24/60 s gives 12. The tolerance of 4 absorbs rounding and where the
  // emitters are in their rhythm.
  run.playerVelocity.set(0.1, 0, 0);
  // Each second 20 pairs of wake lights live for 34 steps and 15 pairs of engine glows for 24.
  expect(Math.abs(second() - 34)).toBeLessThanOrEqual(4);
  // Effects also age during a pause. The 60 steps of this second outlast both lifetimes, so no
  // light from the flying second is left to be counted.
  run.menuPauseActive = true;
  expect(second()).toBe(1); // an invisible one
  Object.assign(run, { gameRunning: false, menuPauseActive: false });
  run.playerVelocity.set(0, 0, 0);
});

describe("hit flash", () => {
  const hull = () => new MeshStandardMaterial({ color: 0x336699 });
  // Builds a target with the three cases a flash must handle: a mesh with one material, a mesh
  // with an array of materials, and a transparent unlit halo, which must keep its material.
  // `materials` reads what the meshes carry at the moment of the call, `originals` what they
  // started with.
  const target = () => {
    const group = new Group();
    const [single, pair] = [hull(), [hull(), hull()]];
    const halo = new MeshBasicMaterial({ transparent: true });
    group.add(new Mesh(undefined, single), new Mesh(undefined, pair), new Mesh(undefined, halo));
    stage.scene.add(group);
    const materials = () => group.children.map((part) => (part as Mesh).material);
    return { group, materials, originals: [single, pair, halo] };
  };

  it("restores the target's materials, also after a second hit and at the end of a run", () => {
    const { group, materials, originals } = target();
    flashCombatTarget(group);
    advance(5);
    // The second hit comes while the first flash still runs. It must restart the 9 steps, so the
    // flash is still on 8 steps later, and it must not take the flash materials for the target's
    // own.
    flashCombatTarget(group);
    advance(8);
    expect(materials().map((material, i) => material === originals[i])).toEqual([false, false, true]);
    advance(1);
    expect(materials()).toEqual(originals);

    // Clearing the run must end a flash that has only just begun, without any further step.
    flashCombatTarget(group);
    clearRunObjects();
    expect(materials()).toEqual(originals);
  });

  it("fades separately for each target, even if two share a material", () => {
    const [first, second] = [target(), target()];
    // With a shared material, a flash that changed the material itself would light up both
    // targets.
    (second.group.children[0] as Mesh).material = (first.group.children[0] as Mesh).material;
    const glow = ({ materials }: typeof first) => (materials()[0] as MeshStandardMaterial).emissiveIntensity;
    flashCombatTarget(first.group);
    advance(6);
    const cooled = glow(first);
    flashCombatTarget(second.group);
    expect([glow(first), glow(second)]).toEqual([cooled, 1.2]);
  });

  it("ends before a target is disposed, so that its own materials are disposed too", () => {
    const { group, originals } = target();
    let disposed = 0;
    // Listens on the target's own material, which its mesh doesn't carry during the flash. If the
    // flash weren't ended first, disposal would find only the flash material and this count would
    // stay 0.
    (originals[0] as MeshStandardMaterial).addEventListener("dispose", () => disposed++);
    flashCombatTarget(group);
    removeAndRetire({ mesh: group });
    flushRetiredGameObjects();
    expect(disposed).toBe(1);
  });
});

/** A point in the scene that is seen there, in clip space. */
const onScreen = (x: number, y: number) => new Vector3(x, y, 0.995).unproject(stage.camera);

it("ordinary damage numbers are limited to 16, critical ones always show", () => {
  const numbers = () => stage.scene.children.filter((node) => node.renderOrder === 999 && node.visible).length;
  // Spreads the numbers over 4 columns and 4 rows of the screen, so that neighbours don't replace
  // each other: i = 6 lands at x = 0.25, y = -0.4. From i = 16 on the spots repeat.
  for (let i = 0; i < 40; i++) {
    clock.skip(130); // closer ones are dropped
    ops.spawnFloatingDamageText(onScreen(0.5 * (i % 4) - 0.75, 0.4 * (Math.floor(i / 4) % 4) - 0.8), i);
  }
  expect(numbers()).toBe(16);
  // Placed above the top row, which is at 0.4, so it can't take the place of an ordinary number.
  ops.spawnFloatingDamageText(onScreen(0, 0.8), 3, true);
  expect(numbers()).toBe(17);
  // Ordinary numbers have ended after 32 steps, while the critical one lasts longer but ends
  // within the next 10.
  advance(32);
  expect(numbers()).toBe(1);
  advance(10);
  expect(numbers()).toBe(0);
});

it("damage numbers never lie on each other: the newer replaces the older, and critical ones stack", () => {
  const heights = () =>
    stage.scene.children
      .filter((node) => node.renderOrder === 999 && node.visible)
      .map(({ position }) => position.y)
      .sort((a, b) => a - b);
  const hit = (critical: boolean) => {
    clock.skip(200);
    ops.spawnFloatingDamageText({ x: 0, y: 1, z: 0 }, 25, critical);
  };
  for (let i = 0; i < 3; i++) hit(false);
  expect(heights()).toHaveLength(1);
  // Three heights and not four are expected afterwards: the first critical number also replaces
  // the ordinary one left at this point.
  for (let i = 0; i < 3; i++) hit(true);
  const [first = 0, second = 0, third = 0] = heights();
  expect(heights()).toHaveLength(3);
  expect(Math.min(second - first, third - second)).toBeGreaterThan(0.4);
  clearRunObjects();
});

describe("shots and coins", () => {
  beforeAll(() => {
    ops.setGraphicsQuality("high");
    drawFrames(120); // until the menu has compiled all shaders
    stage.scene.remove(stage.player); // its flames are drawn in batches, too
  });
  afterAll(() => {
    stage.scene.add(stage.player);
  });

  const stats = () => {
    drawFrames(1);
    return services.VirizaProjectileBatch?.stats();
  };
  // All parts below use this one geometry, so they count as equal even though each has its own
  // material.
  const shape = new BoxGeometry(0.2, 0.2, 0.2);
  shape.userData.keepAlive = true;

  it("draw 65 equal parts in one call, and only visible ones", () => {
    // Gives each of the 65 coins a different colour, which must not split the batch into more draw
    // calls.
    const coins = Array.from({ length: 65 }, (_, i) => {
      const mesh = new Group().add(new Mesh(shape, new MeshBasicMaterial({ color: i * 1000 })));
      mesh.position.set((i % 13) - 6, 1, Math.floor(i / 13) - 2);
      stage.scene.add(mesh);
      return { mesh, radius: 0 } as CoinRecord;
    });
    run.coins.push(...coins);
    expect(stats()).toMatchObject({ drawCalls: 1, parts: 65, projectiles: 65 });

    const [first, second] = coins as [CoinRecord, CoinRecord];
    first.mesh.visible = false;
    // Hiding the first coin takes away one part and this adds one, so the total stays 65. The
    // half-transparent part can't share a call with the opaque ones, hence two calls.
    second.mesh.add(new Mesh(shape, new MeshBasicMaterial({ transparent: true, opacity: 0.5 })));
    expect(stats()).toMatchObject({ drawCalls: 2, parts: 65 });
    for (const coin of coins) removeAndRetire(coin);
    run.coins.length = 0;
    expect(stats()).toMatchObject({ drawCalls: 0, parts: 0, projectiles: 0 });
  });

  it("share one batch even if one is first drawn during a hit flash", () => {
    const coins = Array.from({ length: 2 }, () => new Group().add(new Mesh(shape, new MeshStandardMaterial())));
    stage.scene.add(...coins);
    // While the flash lasts, only the other coin counts as a batched part. After its 9 steps both
    // must end up in the same draw call.
    flashCombatTarget(coins[0] as Group);
    for (const coin of coins) drawInBatch(coin);
    expect(stats()).toMatchObject({ parts: 1 });
    advance(9);
    expect(stats()).toMatchObject({ drawCalls: 1, parts: 2 });
    stage.scene.remove(...coins);
  });

  it("draw an attached group only once, even if it is batched itself", () => {
    const child = new Group().add(new Mesh(shape, new MeshBasicMaterial()));
    const parent = new Group().add(child);
    stage.scene.add(parent);
    // The child is registered itself and is also reached through its parent, yet must count once.
    for (const group of [child, parent]) drawInBatch(group);
    expect(stats()).toMatchObject({ parts: 1 });
    // Once detached, the child must still be drawn through its own registration, although the
    // parent leaves the scene.
    stage.scene.attach(child);
    stage.scene.remove(parent);
    expect(stats()).toMatchObject({ parts: 1 });
    // Leaving the scene is enough to drop a group from the batch; nothing else is called for it.
    stage.scene.remove(child);
    expect(stats()).toMatchObject({ projectiles: 0 });
  });
});

describe("a slow machine", () => {
  /** Simulates frames at a frame rate for some seconds. */
  const feed = (fps: number, seconds: number, frame: (now: number) => void) => {
    // For example, 20 fps for 6 seconds gives 120 frames that are 50 ms apart.
    for (let i = 0; i < fps * seconds; i++) {
      clock.skip(1000 / fps);
      frame(clock.now());
    }
  };

  it("renders at a lower resolution, and at the full one when automatic quality is turned off", () => {
    renderBudget.scale = 1; // earlier tests may have lowered it
    requestCanvasResize();
    drawFrames(1);
    const ratio = stage.renderer.getPixelRatio();
    clock.skip(6000);
    feed(30, 3, trackPerformance);
    drawFrames(1);
    expect(stage.renderer.getPixelRatio()).toBeCloseTo(ratio * 0.92);
    // The frame rate stays at 30, so the return to the full ratio can only come from the setting.
    progress.autoQuality = false;
    feed(30, 2, trackPerformance);
    drawFrames(1);
    expect(stage.renderer.getPixelRatio()).toBe(ratio);
    progress.autoQuality = true;
  });

  it("gets fewer effects and low quality, and both back when it runs smoothly", () => {
    // Reads the newest notice, or undefined if none was ever shown.
    const notices = () => document.querySelector("#virizaMegaToastWrap")?.lastElementChild?.textContent;
    const play = (now: number) => emit("frame", now, 1);
    Object.assign(run, { gameRunning: true, menuOpen: false, tutorialMode: false });
    feed(20, 6, play);
    expect(services.virizaPerfGuard).toMatchObject({ level: 1, wasReduced: true });
    // The reduction only wraps what `getGraphicsQuality` returns; the player's stored choice stays
    // "high".
    expect([ops.getGraphicsQuality(), progress.graphicsQuality]).toEqual(["low", "high"]);
    expect(notices()).toBe("Performance mode: fewer effects");
    expect(document.documentElement.classList).toContain("viriza-performance-mode");
    // The player's pick ends low quality at once but leaves the effects level at 1, so the light
    // must stay off until the level is back at 2.
    ops.setGraphicsQuality("high"); // combat lights also need full effects
    feed(60, 1, play);
    expect(stage.combatLight?.visible).toBe(false);
    feed(60, 22, play);
    expect(services.virizaPerfGuard?.level).toBe(2);
    expect(ops.getGraphicsQuality()).toBe("high");
    expect(notices()).toBe("Smooth again: more effects");
    expect(stage.combatLight?.visible).toBe(true);
    run.gameRunning = false;
  });
});
