/*
 * Checks when the resources of removed objects are freed, and what keeps them. Retired objects
 * wait for a flush, and whatever uses or marks them by then counts; ended effects are freed
 * without that wait. Every test builds its objects with `box`, whose dispose listeners write down
 * what is freed and in which order. The state is shared between tests and is therefore reset
 * before each one.
 */
import {
  BoxGeometry,
  Group,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  Scene,
  Sprite,
  SpriteMaterial,
  Texture,
} from "three";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { ops } from "../../core/operations";
import type { ParticleRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import "./quality";
import { flushRetiredGameObjects, releaseParticleItem, removeAndRetire } from "./disposal";
import { trimRuntimeCollections } from "./live-caps";
import { keepAlive, keepTreeAlive } from "./shared-resources";

/** Adds a box to the scene and records which of its resources are disposed. */
function box(parent: Object3D = stage.scene) {
  // The texture belongs to this box alone, so its disposal can be told apart from that of the
  // material.
  const material = new MeshBasicMaterial({ map: new Texture() });
  const mesh = new Mesh(new BoxGeometry(), material);
  parent.add(mesh);
  const disposed: string[] = [];
  mesh.geometry.addEventListener("dispose", () => disposed.push("geometry"));
  material.addEventListener("dispose", () => disposed.push("material"));
  material.map?.addEventListener("dispose", () => disposed.push("texture"));
  return { mesh, disposed };
}

// The flush comes last: what an earlier test left retired no longer finds that test's scene, ship
// or lists, which could keep it. The lists are emptied in place because other modules hold the
// same arrays.
beforeEach(() => {
  stage.scene = new Scene();
  stage.player = new Group();
  run.obstacles.length = run.particles.length = run.coins.length = 0;
  flushRetiredGameObjects();
});

describe("a retired object", () => {
  const all = ["geometry", "material"];
  // Each row has a title, a change made between retiring and flushing, and the resources that the
  // flush must then dispose. The texture is in no row, since a retired object leaves it alone.
  it.each<[string, (mesh: ReturnType<typeof box>["mesh"]) => void, string[]]>([
    ["is disposed with the next frame", () => {}, all],
    ["is kept if it is back in the scene", (mesh) => stage.scene.add(mesh), []],
    ["is kept while a meteor uses it", (mesh) => run.obstacles.push({ mesh } as unknown as VirizaRecord), []],
    ["is kept if it is the player's ship", (mesh) => Object.assign(stage, { player: mesh }), []],
    ["keeps a shared geometry", (mesh) => keepAlive(mesh.geometry), ["material"]],
    [
      "keeps the geometry of a pooled node",
      (mesh) => Object.assign(mesh.userData, { __virizaPooledResource: true }),
      ["material"],
    ],
    ["keeps a shared material", (mesh) => keepAlive(mesh.material), ["geometry"]],
    ["keeps everything below a node marked with keepTreeAlive", (mesh) => keepTreeAlive(mesh), []],
  ])("%s", (_, meanwhile, expected) => {
    const { mesh, disposed } = box();
    removeAndRetire({ mesh });
    meanwhile(mesh);
    // Retiring alone frees nothing, so an object can still be put back before the flush.
    expect(disposed).toEqual([]);
    flushRetiredGameObjects();
    expect(disposed).toEqual(expected);
  });

  it("is disposed with its children, even if another object fails; the shared sprite geometry is kept", () => {
    const group = new Group();
    const [first, second] = [box(group), box(group)];
    const sprite = new Sprite(new SpriteMaterial());
    const quad = vi.spyOn(sprite.geometry, "dispose");
    const broken = box();
    // This replaces the method on one geometry only; the other boxes still dispose normally.
    broken.mesh.geometry.dispose = () => {
      throw new Error("lost");
    };
    // `group.add` returns the group, so the second object retired is the group with both boxes and
    // the sprite.
    for (const mesh of [broken.mesh, group.add(sprite)]) removeAndRetire({ mesh });
    flushRetiredGameObjects();
    expect([...first.disposed, ...second.disposed]).toEqual([...all, ...all]);
    // In three.js all sprites share one geometry, so disposing it for one would affect the others.
    expect(quad).not.toHaveBeenCalled();
  });
});

it("an ended effect is disposed at once, including its texture", () => {
  const spark = box();
  releaseParticleItem({ mesh: spark.mesh, life: 0 });
  // There is no flush here, and the order counts too: the texture goes before its material.
  expect(spark.disposed).toEqual(["geometry", "texture", "material"]);
  expect(spark.mesh.parent).toBeNull();
});

it("a list over its cap loses its oldest entries, at most every 300 ms", () => {
  const { maxParticles } = ops.getQualityPreset();
  // Two more than the cap, so exactly boxes 0 and 1 have to go and box 2 becomes the first.
  const boxes = Array.from({ length: maxParticles + 2 }, () => box());
  const list = run.particles;
  list.push(...boxes.map(({ mesh }) => ({ mesh, life: 9 }) as ParticleRecord));

  expect(trimRuntimeCollections(5000)).toBe(true);
  expect(list).toHaveLength(maxParticles);
  expect(list.slice(0, 2).map(({ mesh }) => mesh)).toEqual([boxes[2]?.mesh, boxes[3]?.mesh]);
  expect(boxes[1]?.disposed).toContain("geometry");
  expect(trimRuntimeCollections(5299)).toBe(false);
});
