/**
 * The way out of the scene. What a rule takes away is retired at once and freed
 * at the start of the next frame, unless it is back in use by then; an effect
 * that ends is freed on the spot. Shared things are never freed.
 */

import { type BufferGeometry, InstancedMesh, type Material, type Object3D, type Texture } from "three";
import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import type { ParticleRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { hasSharedGeometry, isSharedMaterial, isSharedTexture, materialsOf } from "./shared-marks";

/** Two lists that take turns: what is retired while one is freed waits in the other for the next frame. */
let retired: Object3D[] = [];
let freeing: Object3D[] = [];

/** Frees an object that left the scene, at the start of the next frame. */
export function retireGameObject(object: Object3D | null | undefined): void {
  if (object) retired.push(object);
}

/** Takes a record's mesh out of the scene and retires it. */
export function removeAndRetire({ mesh }: { mesh?: Object3D | null }): void {
  if (!mesh) return;
  stage.scene.remove(mesh);
  retireGameObject(mesh);
}

/** Ends one effect that has a mesh of its own. */
export function releaseParticleItem(item: ParticleRecord): void {
  if (!item.mesh) return;
  stage.scene.remove(item.mesh);
  disposeParticleMesh(item.mesh);
}

/** Frees what was retired since the last frame. */
export function flushRetiredGameObjects(): void {
  if (retired.length === 0) return;
  [retired, freeing] = [freeing, retired];
  for (const object of freeing) {
    if (object.parent || isLiveMesh(object)) continue;
    try {
      disposeObject3D(object);
    } catch {
      // One object that can't be freed must not keep the others.
    }
  }
  freeing.length = 0;
}

/** Frees an object's geometries and materials, shared ones excepted. Textures stay: they come from caches. */
export function disposeObject3D(object: Object3D | null | undefined): void {
  if (!object) return;
  emit("objectDisposed", object);
  object.traverse(freeNode);
}

/** Frees a removed effect's mesh with its own textures; false when it belongs to something alive. */
export function disposeParticleMesh(mesh: Object3D | null | undefined): boolean {
  if (!mesh || isLiveMesh(mesh)) return false;
  return freeTree(mesh);
}

/** Frees an object's geometries, materials and textures, shared ones excepted; false when that failed. */
export function freeTree(root: Object3D): boolean {
  try {
    root.traverse(freeNodeWithTextures);
    return true;
  } catch {
    return false;
  }
}

/** Whether this is the look of the ship, the shield or anything that still takes part in the run. */
function isLiveMesh(mesh: Object3D): boolean {
  if (mesh === stage.player || mesh === stage.playerBody || mesh === stage.carrierShieldMesh) return true;
  const shows = (record: { mesh: Object3D }) => record.mesh === mesh;
  return (
    run.obstacles.some(shows) ||
    run.enemies.some(shows) ||
    run.projectiles.some(shows) ||
    run.enemyProjectiles.some(shows) ||
    run.coins.some(shows) ||
    run.pickups.some(shows) ||
    run.groundHazards.some(shows)
  );
}

function freeNode(node: Object3D): void {
  freeGeometry(node);
  for (const material of materialsOf(node)) if (!isSharedMaterial(material)) material.dispose();
}

function freeNodeWithTextures(node: Object3D): void {
  freeGeometry(node);
  for (const material of materialsOf(node)) {
    if (isSharedMaterial(material)) continue;
    for (const slot of TEXTURE_SLOTS) {
      const texture = (material as Material & Record<string, unknown>)[slot] as Texture | null | undefined;
      if (texture && !isSharedTexture(texture)) texture.dispose();
    }
    material.dispose();
  }
}

const TEXTURE_SLOTS = [
  "map",
  "alphaMap",
  "emissiveMap",
  "normalMap",
  "roughnessMap",
  "metalnessMap",
  "aoMap",
  "bumpMap",
];

function freeGeometry(node: Object3D & { geometry?: BufferGeometry }): void {
  if (!node.geometry || hasSharedGeometry(node)) return;
  node.geometry.dispose();
  if (node instanceof InstancedMesh) node.dispose();
}

exposeToConsole({
  retireGameObject,
  removeAndRetire,
  releaseParticleItem,
  flushRetiredGameObjects,
  disposeParticleMesh,
  disposeObject3D,
});
