import { BoxGeometry, Group, type InstancedBufferGeometry, Mesh, MeshBasicMaterial, MeshStandardMaterial } from "three";
import { beforeAll, beforeEach, describe, expect, it } from "vitest";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { refitCanvas } from "../../core/browser/viewport";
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
import { pictureBudget, trackPerformance } from "./frame-budget";
import { flashCombatTarget } from "./hit-flash";
import { showWake } from "./ship-trail";
import { drawInBatch } from "./shot-batch";

const particles = () => services.VirizaParticleBatch?.live();
const drawCalls = () => {
  drawFrames(1);
  return stage.renderer.info.render.calls;
};

beforeAll(() => openGame());
beforeEach(() => {
  // The world itself is not needed here, and costs most of each frame.
  for (const node of stage.scene.children) node.visible = false;
  clearRunObjects();
  ops.setGraphicsQuality("high");
});

describe("particles", () => {
  it.each([
    ["low", 320],
    ["medium", 600],
    ["high", 900],
  ])("of 2,000 asked for, %s quality shows %i in a handful of draws", (quality, limit) => {
    ops.setGraphicsQuality(quality);
    drawFrames(2);
    const before = drawCalls();
    for (let i = 0; i < 20; i++) emitParticles({ x: i / 2 - 5, y: 1, z: 0 }, 100, 0xff7a1a);
    expect(particles()).toBe(limit);
    expect(drawCalls() - before).toBeLessThanOrEqual(6);
    advance(45);
    expect(particles()).toBe(0);
  });

  it("move on in menus and are gone with the run", () => {
    emitParticles({ x: 0, y: 1, z: 0 }, 10, 0xff7a1a, true);
    run.menuPauseActive = true;
    advance(21);
    expect(particles()).toBe(10);
    run.menuPauseActive = false;
    clearRunObjects();
    expect(particles()).toBe(0);
  });
});

it("a flying ship leaves an even trail of light, and none in a pause", () => {
  const lights = stage.scene.children.find(
    ({ name }) => name === "virizaParticleBatch light",
  ) as Mesh<InstancedBufferGeometry>;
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
  run.playerVelocity.set(0.1, 0, 0);
  // Twenty pairs a second live for 34 steps, fifteen smaller ones for 24.
  expect(Math.abs(second() - 34)).toBeLessThanOrEqual(4);
  run.menuPauseActive = true;
  expect(second()).toBe(0);
  Object.assign(run, { gameRunning: false, menuPauseActive: false });
  run.playerVelocity.set(0, 0, 0);
});

describe("hit flash", () => {
  const hull = () => new MeshStandardMaterial({ color: 0x336699 });
  const target = () => {
    const group = new Group();
    const [own, pair] = [hull(), [hull(), hull()]];
    const halo = new MeshBasicMaterial({ transparent: true });
    group.add(new Mesh(undefined, own), new Mesh(undefined, pair), new Mesh(undefined, halo));
    stage.scene.add(group);
    const worn = () => group.children.map((part) => (part as Mesh).material);
    return { group, worn, own: [own, pair, halo] };
  };

  it("ends with the target's own materials, also after a second hit and with the run", () => {
    const { group, worn, own } = target();
    flashCombatTarget(group);
    advance(5);
    flashCombatTarget(group);
    advance(8);
    expect(worn().map((material, i) => material === own[i])).toEqual([false, false, true]);
    advance(1);
    expect(worn()).toEqual(own);

    flashCombatTarget(group);
    clearRunObjects();
    expect(worn()).toEqual(own);
  });

  it("cools down for each target by itself, also where two share a material", () => {
    const [first, second] = [target(), target()];
    (second.group.children[0] as Mesh).material = (first.group.children[0] as Mesh).material;
    const glow = ({ worn }: typeof first) => (worn()[0] as MeshStandardMaterial).emissiveIntensity;
    flashCombatTarget(first.group);
    advance(6);
    const cooled = glow(first);
    flashCombatTarget(second.group);
    expect([glow(first), glow(second)]).toEqual([cooled, 1.2]);
  });

  it("ends before a target is freed, so that its own materials go too", () => {
    const { group, own } = target();
    let freed = 0;
    (own[0] as MeshStandardMaterial).addEventListener("dispose", () => freed++);
    flashCombatTarget(group);
    removeAndRetire({ mesh: group });
    flushRetiredGameObjects();
    expect(freed).toBe(1);
  });
});

it("ordinary damage numbers stop at 16, critical ones always show", () => {
  const numbers = () => stage.scene.children.filter((node) => node.renderOrder === 999 && node.visible).length;
  for (let i = 0; i < 40; i++) {
    clock.skip(60); // every second one follows too closely
    ops.spawnFloatingDamageText({ x: 0, y: 1, z: 0 }, i);
  }
  expect(numbers()).toBe(16);
  ops.spawnFloatingDamageText({ x: 0, y: 1, z: 0 }, 3, true);
  expect(numbers()).toBe(17);
  advance(32);
  expect(numbers()).toBe(1);
  advance(10);
  expect(numbers()).toBe(0);
});

describe("shots and coins", () => {
  beforeAll(() => {
    ops.setGraphicsQuality("high");
    drawFrames(80); // all that the idle deck draws ahead
  });

  const stats = () => {
    drawFrames(1);
    return services.VirizaProjectileBatch?.stats();
  };
  const shape = new BoxGeometry(0.2, 0.2, 0.2);
  shape.userData.keepAlive = true;

  it("draw 65 equal parts at once, each as long as it is seen", () => {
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
    second.mesh.add(new Mesh(shape, new MeshBasicMaterial({ transparent: true, opacity: 0.5 })));
    expect(stats()).toMatchObject({ drawCalls: 2, parts: 65 });
    for (const coin of coins) removeAndRetire(coin);
    run.coins.length = 0;
    expect(stats()).toMatchObject({ drawCalls: 0, parts: 0, projectiles: 0 });
  });

  it("share one batch also when one is first seen in the light of a hit", () => {
    const coins = Array.from({ length: 2 }, () => new Group().add(new Mesh(shape, new MeshStandardMaterial())));
    stage.scene.add(...coins);
    flashCombatTarget(coins[0] as Group);
    for (const coin of coins) drawInBatch(coin);
    expect(stats()).toMatchObject({ parts: 1 });
    advance(9);
    expect(stats()).toMatchObject({ drawCalls: 1, parts: 2 });
    stage.scene.remove(...coins);
  });

  it("are drawn once with what they wear, also where that is drawn in batches by itself", () => {
    const worn = new Group().add(new Mesh(shape, new MeshBasicMaterial()));
    const wearer = new Group().add(worn);
    stage.scene.add(wearer);
    for (const group of [worn, wearer]) drawInBatch(group);
    expect(stats()).toMatchObject({ parts: 1 });
    stage.scene.attach(worn);
    stage.scene.remove(wearer);
    expect(stats()).toMatchObject({ parts: 1 });
    stage.scene.remove(worn);
    expect(stats()).toMatchObject({ projectiles: 0 });
  });
});

describe("a slow machine", () => {
  /** Feeds frames of a rate for some seconds. */
  const feed = (fps: number, seconds: number, frame: (now: number) => void) => {
    for (let i = 0; i < fps * seconds; i++) {
      clock.skip(1000 / fps);
      frame(clock.now());
    }
  };

  it("draws fewer pixels, and as many as before once the pilot says so", () => {
    pictureBudget.scale = 1; // whatever the tests before it have cost
    refitCanvas();
    drawFrames(1);
    const ratio = stage.renderer.getPixelRatio();
    clock.skip(6000);
    feed(30, 3, trackPerformance);
    drawFrames(1);
    expect(stage.renderer.getPixelRatio()).toBeCloseTo(ratio * 0.92);
    progress.autoQuality = false;
    feed(30, 2, trackPerformance);
    drawFrames(1);
    expect(stage.renderer.getPixelRatio()).toBe(ratio);
    progress.autoQuality = true;
  });

  it("has fewer effects in low quality, and all in the pilot's own when it runs smoothly", () => {
    const notices = () => document.querySelector("#virizaMegaToastWrap")?.lastElementChild?.textContent;
    const play = (now: number) => emit("frame", now, 1);
    Object.assign(run, { gameRunning: true, menuOpen: false, tutorialMode: false });
    feed(20, 6, play);
    expect(services.virizaPerfGuard).toMatchObject({ level: 1, wasReduced: true });
    expect([ops.getGraphicsQuality(), progress.graphicsQuality]).toEqual(["low", "high"]);
    expect(notices()).toBe("Performance mode: fewer effects");
    expect(document.documentElement.classList).toContain("viriza-performance-mode");
    ops.setGraphicsQuality("high"); // the lights of the fight wait for the effects all the same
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
