/**
 * Draws shots, missiles and coins with a constant number of draw calls. They are groups of small parts. Simple parts
 * are hidden from the camera and copied into one instanced batch per kind of part right before each render, and all
 * halos into another. Everything else in a group is rendered normally.
 */
import { type Color, type Group, Matrix4, type Mesh, Object3D, PlaneGeometry, type Sprite, Vector3 } from "three";
import { on } from "../../core/moments";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { type Part, PartBatch, type PartMaterial } from "./part-batch";
import { partKey } from "./part-key";
import { ParticlePool, type PuffRequest } from "./particle-pool";
import { particleView, roundMaterial } from "./particle-shader";
import { sharedLookOf } from "./shared-look";
import { getGlowTexture } from "./shared-materials";
import { noFadeUniforms } from "./ship-fade";

/** The camera renders only layer 0. */
const HIDDEN_LAYER = 31;
const MAX_HALOS = 512;

const batches = new Map<string, PartBatch>();
const halos = new ParticlePool(
  "halo",
  new PlaneGeometry(2, 2),
  roundMaterial({ ...particleView, ...noFadeUniforms }),
  MAX_HALOS,
);

type Drawer = PartBatch | "halos" | "renderer";

/** What draws each node, decided when it is first seen. */
const drawnBy = new WeakMap<Object3D, Drawer>();
/** The groups with batched parts, until they leave the scene. */
const groups = new Set<Object3D>();
/** Statistics of the last frame. */
const frameStats = { parts: 0, drawCalls: 0 };

/** Batches the simple parts of a group until it leaves the scene. */
export function drawInBatch(group: Object3D): void {
  if (group instanceof Object3D) groups.add(group);
}

/** Decides what draws a part. */
function assign(node: Object3D): Drawer {
  // During a hit flash the part has a temporary material. Decide later, by its own material.
  if ((node as Part).material?.userData?.pooled) return "renderer";
  let drawer: Drawer = "renderer";
  if ((node as Sprite).isSprite && (node as Sprite).material.map === getGlowTexture()) drawer = "halos";
  const key = (node as Mesh).isMesh ? partKey(node as Mesh) : "";
  if (key) {
    let batch = batches.get(key);
    if (!batch) {
      batch = new PartBatch(node as Part);
      batches.set(key, batch);
      stage.scene.add(batch.mesh);
    }
    drawer = batch;
  }
  if (drawer !== "renderer") node.layers.set(HIDDEN_LAYER);
  drawnBy.set(node, drawer);
  return drawer;
}

const place = new Matrix4();

/** Copies the visible parts below a node into their batches. Returns whether some are left for the renderer. */
function copyParts(parent: Object3D): boolean {
  if (!parent.visible) return false;
  for (const part of sharedLookOf(parent) ?? []) {
    const drawer = drawnBy.get(part) ?? assign(part);
    copyPart(drawer, place.multiplyMatrices(parent.matrixWorld, part.matrixWorld), part.material);
  }
  const { children } = parent;
  let isLeft = false;
  for (let i = 0; i < children.length; i++) {
    const node = children[i] as Part;
    const drawer = drawnBy.get(node) ?? assign(node);
    if (drawer === "renderer") isLeft ||= !(node as unknown as Group).isGroup;
    else if (node.visible && node.material?.visible) copyPart(drawer, node.matrixWorld, node.material);
    if (copyParts(node)) isLeft = true;
  }
  return isLeft;
}

function copyPart(drawer: Drawer, place: Matrix4, material: PartMaterial): void {
  const opacity = material.transparent ? material.opacity : 1;
  if (opacity <= 0 || drawer === "renderer") return;
  if (drawer === "halos") copyHalo(place, material.color, opacity);
  else drawer.write(place, material, opacity);
}

const halo: PuffRequest = { x: 0, y: 0, z: 0, shape: "glow", life: 1e9 };
const vector = new Vector3();

function copyHalo(place: Matrix4, color: Color, opacity: number): void {
  halo.size = vector.setFromMatrixColumn(place, 0).length() / 2;
  vector.setFromMatrixPosition(place);
  halo.x = vector.x;
  halo.y = vector.y;
  halo.z = vector.z;
  halo.opacity = opacity;
  halo.color = color;
  halos.write(halo, particleView.time.value);
}

/** Starts compiling the shaders that a model needs, without waiting for them. */
export function precompileShaders(model: Object3D): void {
  const { renderer, camera, scene } = stage;
  const compile = (node: Object3D) => {
    const drawer = assign(node);
    if (drawer === "renderer") renderer.compile(node, camera, scene);
    else if (drawer !== "halos") renderer.compile(drawer.mesh, camera, scene);
    sharedLookOf(node)?.forEach(compile);
  };
  model.traverse(compile);
}

/** A group inside another batched group is copied together with that one. */
function whereIs(group: Object3D): "in the scene" | "in another group" | "hidden" | "removed" {
  let isVisible = group.visible;
  let node = group.parent;
  while (node && node !== stage.scene) {
    if (groups.has(node)) return "in another group";
    isVisible &&= node.visible;
    node = node.parent;
  }
  if (!node) return "removed";
  return isVisible ? "in the scene" : "hidden";
}

/** Hidden while the scene is rendered, so that the renderer needn't go through hundreds of parts that it doesn't draw. */
const copied: Object3D[] = [];

function showCopied(): void {
  for (const group of copied) group.visible = true;
  copied.length = 0;
}

/** Fills the batches for the frame that is about to be rendered. */
function fillBatches(): void {
  showCopied(); // in case the last frame failed
  for (const { mesh } of run.projectiles) drawInBatch(mesh);
  for (const { mesh } of run.enemyProjectiles) drawInBatch(mesh);
  for (const { mesh } of run.coins) drawInBatch(mesh);
  halos.clear();
  for (const group of groups) {
    const where = whereIs(group);
    if (where === "removed") groups.delete(group);
    if (where !== "in the scene") continue;
    const isLeft = copyParts(group) || !(group as Group).isGroup;
    if (!isLeft) {
      copied.push(group);
      group.visible = false;
    }
  }
  halos.upload();
  frameStats.parts = halos.count;
  frameStats.drawCalls = Math.sign(halos.count);
  for (const batch of batches.values()) {
    const parts = batch.upload();
    frameStats.parts += parts;
    frameStats.drawCalls += Math.sign(parts);
  }
}

on("ready", () => {
  stage.scene.add(halos.mesh);
  // At this point the renderer has updated all world matrices but not yet collected the objects to draw.
  stage.scene.onBeforeRender = fillBatches;
  stage.scene.onAfterRender = showCopied;
});

declare module "../../core/services" {
  interface Services {
    VirizaProjectileBatch: {
      stats(): { pools: number; drawCalls: number; parts: number; projectiles: number };
      adopt(group: Object3D): void;
    };
  }
}

publish("VirizaProjectileBatch", {
  stats: () => ({ pools: batches.size, projectiles: groups.size, ...frameStats }),
  adopt: drawInBatch,
});
