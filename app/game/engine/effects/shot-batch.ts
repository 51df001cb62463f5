/**
 * Shots, missiles and coins are groups of small parts. The groups stay as they
 * are, but the camera does not see their plain parts: right before each picture
 * these are copied into one batch per kind of part, and all halos into another,
 * so that drawing costs the same however many fly.
 */
import { type Mesh, Object3D, PlaneGeometry, type Sprite, Vector3 } from "three";
import { on } from "../../core/moments";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { fullView } from "./clear-view";
import { partKey } from "./part-key";
import { type Part, PartPool } from "./part-pool";
import { ParticlePool, type PuffRequest } from "./particle-pool";
import { particleView, roundMaterial } from "./particle-shader";
import { getGlowTexture } from "./shared-looks";

/** The camera draws layer 0 alone. */
const HIDDEN_LAYER = 31;
const MAX_HALOS = 512;

const pools = new Map<string, PartPool>();
const halos = new ParticlePool(
  "halo",
  new PlaneGeometry(2, 2),
  roundMaterial({ ...particleView, ...fullView }),
  MAX_HALOS,
);

/** Who draws each node; the renderer draws those without an entry of their own. */
const drawnBy = new WeakMap<Object3D, PartPool | "halos" | "renderer">();
/** The groups whose parts may be hidden, until they leave the scene. */
const groups = new Set<Object3D>();
const shown = { parts: 0, drawCalls: 0 };

/** Draws the plain parts of a group together with equal ones, until it leaves the scene. */
export function drawInBatch(group: Object3D): void {
  if (group instanceof Object3D) groups.add(group);
}

/** Finds out once who draws a part. */
function assign(node: Object3D): PartPool | "halos" | "renderer" {
  // A part that was just hit has the look of that moment: its own one decides.
  if ((node as Part).material?.userData?.pooled) return "renderer";
  let drawer: PartPool | "halos" | "renderer" = "renderer";
  if ((node as Sprite).isSprite && (node as Sprite).material.map === getGlowTexture()) drawer = "halos";
  const key = (node as Mesh).isMesh ? partKey(node as Mesh) : "";
  if (key) {
    let pool = pools.get(key);
    if (!pool) {
      pool = new PartPool(node as Part);
      pools.set(key, pool);
      stage.scene.add(pool.mesh);
    }
    drawer = pool;
  }
  if (drawer !== "renderer") node.layers.set(HIDDEN_LAYER);
  drawnBy.set(node, drawer);
  return drawer;
}

/** Copies the visible parts below a node. */
function copyParts(parent: Object3D): void {
  if (!parent.visible) return;
  const { children } = parent;
  for (let i = 0; i < children.length; i++) {
    const node = children[i] as Part;
    const drawer = drawnBy.get(node) ?? assign(node);
    if (drawer !== "renderer" && node.visible && node.material?.visible) {
      const opacity = node.material.transparent ? node.material.opacity : 1;
      if (opacity > 0) {
        if (drawer === "halos") copyHalo(node as unknown as Sprite, opacity);
        else drawer.write(node, opacity);
      }
    }
    copyParts(node);
  }
}

const halo: PuffRequest = { x: 0, y: 0, z: 0, shape: "glow", life: 1e9 };
const place = new Vector3();

function copyHalo({ matrixWorld, material }: Sprite, opacity: number): void {
  halo.size = place.setFromMatrixColumn(matrixWorld, 0).length() / 2;
  place.setFromMatrixPosition(matrixWorld);
  halo.x = place.x;
  halo.y = place.y;
  halo.z = place.z;
  halo.opacity = opacity;
  halo.color = material.color;
  halos.write(halo, particleView.time.value);
}

/** Has the shaders made that a look's first picture needs, without waiting for them. */
export function readyShaders(look: Object3D): void {
  const { renderer, camera, scene } = stage;
  look.traverse((node) => {
    const drawer = assign(node);
    if (drawer === "renderer") renderer.compile(node, camera, scene);
    else if (drawer !== "halos") renderer.compile(drawer.mesh, camera, scene);
  });
}

/** Whatever wears a group may take it out of the scene, or is itself such a group and drawn with all it wears. */
function whereIs(group: Object3D): "in the scene" | "on another" | "gone" {
  let node = group.parent;
  while (node && node !== stage.scene) {
    if (groups.has(node)) return "on another";
    node = node.parent;
  }
  return node ? "in the scene" : "gone";
}

/** Fills the batches for the picture that is about to be drawn. */
function fillBatches(): void {
  for (const { mesh } of run.projectiles) drawInBatch(mesh);
  for (const { mesh } of run.enemyProjectiles) drawInBatch(mesh);
  for (const { mesh } of run.coins) drawInBatch(mesh);
  halos.clear();
  for (const group of groups) {
    const where = whereIs(group);
    if (where === "in the scene") copyParts(group);
    else if (where === "gone") groups.delete(group);
  }
  halos.show();
  shown.parts = halos.count;
  shown.drawCalls = Math.sign(halos.count);
  for (const pool of pools.values()) {
    const parts = pool.show();
    shown.parts += parts;
    shown.drawCalls += Math.sign(parts);
  }
}

on("ready", () => {
  stage.scene.add(halos.mesh);
  // The renderer calls this once all places in the world are known and before it looks for what to draw.
  stage.scene.onBeforeRender = fillBatches;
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
  stats: () => ({ pools: pools.size, projectiles: groups.size, ...shown }),
  adopt: drawInBatch,
});
