/**
 * Removes objects from the scene and disposes their GPU resources. Game objects are "retired": they are disposed at the
 * start of the next frame, unless they are in use again by then. Ended effects are disposed at once. Shared resources
 * are never disposed.
 */

import { type BufferGeometry, InstancedMesh, type Material, type Object3D, type Texture } from "three";
import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import type { ParticleRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { hasSharedGeometry, isSharedMaterial, isSharedTexture, materialsOf } from "./shared-resources";

/** Two lists that are swapped every frame, since disposing an object may retire others. */
let retired: Object3D[] = [];
let disposing: Object3D[] = [];

/** Schedules a removed object to be disposed at the start of the next frame. */
export function retireGameObject(object: Object3D | null | undefined): void {
  if (object) retired.push(object);
}

/** Removes a record's mesh from the scene and retires it. */
export function removeAndRetire({ mesh }: { mesh?: Object3D | null }): void {
  if (!mesh) return;
  stage.scene.remove(mesh);
  retireGameObject(mesh);
}

/** Removes an effect's mesh from the scene and disposes it. */
export function releaseParticleItem(item: ParticleRecord): void {
  if (!item.mesh) return;
  stage.scene.remove(item.mesh);
  disposeParticleMesh(item.mesh);
}

/** Disposes the objects retired since the last frame. */
export function flushRetiredGameObjects(): void {
  if (retired.length === 0) return;
  [retired, disposing] = [disposing, retired];
  for (const object of disposing) {
    if (object.parent || isLiveMesh(object)) continue;
    try {
      disposeObject3D(object);
    } catch {
      // An object that can't be disposed must not block the others.
    }
  }
  disposing.length = 0;
}

/**
 * Disposes an object's geometries and materials, except shared ones. Textures are kept, since they come from caches.
 */
export function disposeObject3D(object: Object3D | null | undefined): void {
  if (!object) return;
  emit("objectDisposed", object);
  object.traverse(disposeNode);
}

/** Disposes a removed effect's mesh and its textures. Returns false if a live object uses the mesh. */
function disposeParticleMesh(mesh: Object3D | null | undefined): boolean {
  if (!mesh || isLiveMesh(mesh)) return false;
  return freeTree(mesh);
}

/** Disposes an object's geometries, materials and textures, except shared ones. Returns false if that failed. */
export function freeTree(root: Object3D): boolean {
  try {
    root.traverse(disposeNodeWithTextures);
    return true;
  } catch {
    return false;
  }
}

/** Whether this is the mesh of the ship, the carrier's shield or any object that is still in play. */
function isLiveMesh(mesh: Object3D): boolean {
  if (mesh === stage.player || mesh === stage.playerBody || mesh === stage.carrierShieldMesh) return true;
  const usesMesh = (record: { mesh: Object3D }) => record.mesh === mesh;
  return (
    run.obstacles.some(usesMesh) ||
    run.enemies.some(usesMesh) ||
    run.projectiles.some(usesMesh) ||
    run.enemyProjectiles.some(usesMesh) ||
    run.coins.some(usesMesh) ||
    run.pickups.some(usesMesh) ||
    run.groundHazards.some(usesMesh)
  );
}

function disposeNode(node: Object3D): void {
  disposeGeometry(node);
  for (const material of materialsOf(node)) if (!isSharedMaterial(material)) material.dispose();
}

function disposeNodeWithTextures(node: Object3D): void {
  disposeGeometry(node);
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

function disposeGeometry(node: Object3D & { geometry?: BufferGeometry }): void {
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
