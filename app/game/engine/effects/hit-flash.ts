/**
 * The orange flash of a target that was hit. For its duration the target's meshes get clones of their materials, so
 * that other objects with the same materials don't flash too; the clones are reused. Only opaque meshes flash: halos
 * and health bars would turn into orange blobs.
 */

import type { Color, Material, Mesh, Object3D } from "three";
import { exposeToConsole } from "../../core/console-names";
import { on } from "../../core/moments";
import { linearColor } from "../../core/scene/linear-colour";
import { prefersReducedMotion } from "./burst-scale";
import { spawnPolishImpactBurst } from "./shards";

const HIT_FEEDBACK_ORANGE = 0xff7a1a;
/** Emissive intensity at the moment of the hit. */
const GLOW = 1.2;
/** Duration in steps, normally and with reduced motion. */
const LIFE = { full: 9, reduced: 6 };

type MeshMaterial = Material | Material[];
type ColoredMaterial = Material & { color?: Color; emissive?: Color; emissiveIntensity?: number };

/** One target's flash. `meshes`, `originals` and `clones` are parallel lists. */
interface Flash {
  target: Object3D | null;
  life: number;
  initialLife: number;
  meshes: Mesh[];
  originals: MeshMaterial[];
  clones: MeshMaterial[];
}

const orange = linearColor(HIT_FEEDBACK_ORANGE);
/**
 * The base colour of lit materials while they flash. It is darker, since their emissive colour already glows orange.
 */
const darkOrange = linearColor(HIT_FEEDBACK_ORANGE).multiplyScalar(0.25);
/** Unused clones by original material. */
const spareClones = new WeakMap<MeshMaterial, MeshMaterial[]>();
/** The first `liveCount` flashes are running; the rest are kept for reuse. */
const flashes: Flash[] = [];
let liveCount = 0;

function cloneMaterial(original: Material): Material {
  const clone = original.clone();
  clone.onBeforeCompile = original.onBeforeCompile;
  clone.customProgramCacheKey = original.customProgramCacheKey;
  clone.userData = { pooled: true };
  original.addEventListener("dispose", () => clone.dispose());
  return clone;
}

function acquireClone(original: MeshMaterial): MeshMaterial {
  const spare = spareClones.get(original)?.pop();
  return spare ?? (Array.isArray(original) ? original.map(cloneMaterial) : cloneMaterial(original));
}

function releaseClone(original: MeshMaterial, clone: MeshMaterial): void {
  const spares = spareClones.get(original);
  if (spares) spares.push(clone);
  else spareClones.set(original, [clone]);
}

function findFlash(target: Object3D): Flash | undefined {
  for (let i = 0; i < liveCount; i++) if (flashes[i]?.target === target) return flashes[i];
}

/** Flashes a target that was hit. Another hit restarts its flash. */
export function flashCombatTarget(mesh: Object3D): void {
  if (!mesh) return;
  const flash = findFlash(mesh) ?? startFlash(mesh);
  if (!flash) return;
  flash.life = flash.initialLife;
  updateMaterials(flash);
  spawnPolishImpactBurst(mesh.position, HIT_FEEDBACK_ORANGE);
}

/** The flash that `swapMaterial` fills. A module variable saves a closure per hit. */
let newFlash: Flash;

/** Swaps the target's materials for clones. Returns undefined if it has no opaque mesh. */
function startFlash(target: Object3D): Flash | undefined {
  newFlash = flashes[liveCount] ?? { target: null, life: 0, initialLife: 0, meshes: [], originals: [], clones: [] };
  flashes[liveCount] = newFlash;
  target.traverse(swapMaterial);
  if (newFlash.meshes.length === 0) return undefined;
  liveCount += 1;
  newFlash.target = target;
  newFlash.initialLife = prefersReducedMotion() ? LIFE.reduced : LIFE.full;
  return newFlash;
}

function swapMaterial(node: Object3D): void {
  const mesh = node as Mesh;
  if (!mesh.isMesh || !mesh.material) return;
  const first = Array.isArray(mesh.material) ? mesh.material[0] : mesh.material;
  if (!first || first.transparent) return;
  const clone = acquireClone(mesh.material);
  newFlash.meshes.push(mesh);
  newFlash.originals.push(mesh.material);
  newFlash.clones.push(clone);
  mesh.material = clone;
}

/** Fades the clones from full orange back to the originals' colours. Large targets reduce the strength by `hitGlow`. */
function updateMaterials({ target, life, initialLife, originals, clones }: Flash): void {
  const strength = (life / initialLife) ** 2 * (target?.userData.hitGlow ?? 1);
  for (let i = 0; i < originals.length; i++) {
    const [original, clone] = [originals[i] as MeshMaterial, clones[i] as MeshMaterial];
    if (!Array.isArray(original)) tint(original, clone as Material, strength);
    else
      for (let j = 0; j < original.length; j++)
        tint(original[j] as Material, (clone as Material[])[j] as Material, strength);
  }
}

function tint(original: ColoredMaterial, clone: ColoredMaterial, strength: number): void {
  if (original.color) clone.color?.lerpColors(original.color, original.emissive ? darkOrange : orange, strength);
  if (!original.emissive) return;
  clone.emissive?.lerpColors(original.emissive, orange, Math.min(1, 2 * strength));
  clone.emissiveIntensity = (original.emissiveIntensity ?? 1) * (1 - strength) + GLOW * strength;
}

/** Updates all flashes by one simulation step. */
export function stepHitFlashes(): void {
  for (let i = liveCount - 1; i >= 0; i--) {
    const flash = flashes[i] as Flash;
    flash.life -= 1;
    if (flash.life > 0) updateMaterials(flash);
    else endFlash(i);
  }
}

function endFlash(index: number): void {
  const flash = flashes[index] as Flash;
  for (let i = 0; i < flash.meshes.length; i++) {
    const mesh = flash.meshes[i] as Mesh;
    const [original, clone] = [flash.originals[i] as MeshMaterial, flash.clones[i] as MeshMaterial];
    // Keep the new material if the mesh got another one in the meantime.
    if (mesh.material === clone) mesh.material = original;
    releaseClone(original, clone);
  }
  flash.target = null;
  flash.meshes.length = flash.originals.length = flash.clones.length = 0;
  liveCount -= 1;
  flashes[index] = flashes[liveCount] as Flash;
  flashes[liveCount] = flash;
}

/** A target that is disposed while it flashes needs its own materials back, or they would leak. */
on("objectDisposed", (target) => {
  for (let i = 0; i < liveCount; i++) if (flashes[i]?.target === target) return endFlash(i);
});

export function clearHitFlashes(): void {
  while (liveCount > 0) endFlash(liveCount - 1);
}

exposeToConsole({ flashCombatTarget });
