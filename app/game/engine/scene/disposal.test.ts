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
import { keepAlive, keepTreeAlive } from "./shared-marks";

/** A box of its own in the scene, with what has been freed of it. */
function box(parent: Object3D = stage.scene) {
  const material = new MeshBasicMaterial({ map: new Texture() });
  const mesh = new Mesh(new BoxGeometry(), material);
  parent.add(mesh);
  const freed: string[] = [];
  mesh.geometry.addEventListener("dispose", () => freed.push("geometry"));
  material.addEventListener("dispose", () => freed.push("material"));
  material.map?.addEventListener("dispose", () => freed.push("texture"));
  return { mesh, freed };
}

beforeEach(() => {
  stage.scene = new Scene();
  stage.player = new Group();
  run.obstacles.length = run.particles.length = run.coins.length = 0;
  flushRetiredGameObjects();
});

describe("what is retired", () => {
  const all = ["geometry", "material"];
  it.each<[string, (mesh: ReturnType<typeof box>["mesh"]) => void, string[]]>([
    ["goes with the next frame", () => {}, all],
    ["lives on when it is back in the scene", (mesh) => stage.scene.add(mesh), []],
    ["lives on while a meteor wears it", (mesh) => run.obstacles.push({ mesh } as unknown as VirizaRecord), []],
    ["lives on as the pilot's ship", (mesh) => Object.assign(stage, { player: mesh }), []],
    ["leaves a shared geometry", (mesh) => keepAlive(mesh.geometry), ["material"]],
    [
      "leaves a geometry whose node is pooled",
      (mesh) => Object.assign(mesh.userData, { __virizaPooledResource: true }),
      ["material"],
    ],
    ["leaves a shared material", (mesh) => keepAlive(mesh.material), ["geometry"]],
    ["leaves a tree that is kept whole", (mesh) => keepTreeAlive(mesh), []],
  ])("%s", (_, meanwhile, expected) => {
    const { mesh, freed } = box();
    removeAndRetire({ mesh });
    meanwhile(mesh);
    expect(freed).toEqual([]);
    flushRetiredGameObjects();
    expect(freed).toEqual(expected);
  });

  it("is freed below its root too, even when one part fails; the sprites' common quad stays", () => {
    const group = new Group();
    const [first, second] = [box(group), box(group)];
    const sprite = new Sprite(new SpriteMaterial());
    const quad = vi.spyOn(sprite.geometry, "dispose");
    const broken = box();
    broken.mesh.geometry.dispose = () => {
      throw new Error("lost");
    };
    for (const mesh of [broken.mesh, group.add(sprite)]) removeAndRetire({ mesh });
    flushRetiredGameObjects();
    expect([...first.freed, ...second.freed]).toEqual([...all, ...all]);
    expect(quad).not.toHaveBeenCalled();
  });
});

it("an ended effect is freed at once with its texture", () => {
  const spark = box();
  releaseParticleItem({ mesh: spark.mesh, life: 0 });
  expect(spark.freed).toEqual(["geometry", "texture", "material"]);
  expect(spark.mesh.parent).toBeNull();
});

it("a list over its cap loses its oldest effects, at most every 300 ms", () => {
  const { maxParticles } = ops.getQualityPreset();
  const made = Array.from({ length: maxParticles + 2 }, () => box());
  const list = run.particles;
  list.push(...made.map(({ mesh }) => ({ mesh, life: 9 }) as ParticleRecord));

  expect(trimRuntimeCollections(5000)).toBe(true);
  expect(list).toHaveLength(maxParticles);
  expect(list.slice(0, 2).map(({ mesh }) => mesh)).toEqual([made[2]?.mesh, made[3]?.mesh]);
  expect(made[1]?.freed).toContain("geometry");
  expect(trimRuntimeCollections(5299)).toBe(false);
});
