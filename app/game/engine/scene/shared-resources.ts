/**
 * Marks for shared geometries, materials and textures, which must never be disposed with a single object. New code uses
 * `keepAlive`; the other marks come from models and effect pools.
 */
import type { BufferGeometry, Material, Object3D, Texture } from "three";

type Marked = { userData: Record<string, unknown> };

export function isSharedMaterial(material: Material): boolean {
  const { keepAlive, pooled, __virizaShared } = material.userData;
  return Boolean(keepAlive || pooled || __virizaShared);
}

export function isSharedTexture(texture: Texture): boolean {
  return texture.userData.keepAlive === true || texture.userData.__virizaShared === true;
}

/** Whether a node's geometry is shared. three.js uses a single geometry for all sprites. */
export function hasSharedGeometry(node: Object3D & { geometry?: BufferGeometry }): boolean {
  if ("isSprite" in node) return true;
  const own = node.userData;
  const geometry = node.geometry?.userData ?? {};
  return Boolean(
    own.disposeGeometry === false ||
      own.__virizaPooledResource ||
      own.__virizaShared ||
      geometry.keepAlive ||
      geometry.__virizaShared ||
      geometry.__virizaPooledResource,
  );
}

/** Marks a geometry, material or texture as shared, so that it is never disposed with an object. */
export function keepAlive<T extends Marked>(resource: T): T {
  resource.userData.keepAlive = true;
  return resource;
}

/** Marks all geometries and materials of an object and its children as shared. */
export function keepTreeAlive<T extends Object3D>(root: T): T {
  root.traverse((node) => {
    node.userData.disposeGeometry = false;
    node.userData.__virizaShared = true;
    for (const material of materialsOf(node)) keepAlive(material);
  });
  return root;
}

/** A node's materials as a list; empty for a node without any. */
export function materialsOf(node: Object3D): readonly Material[] {
  const { material } = node as { material?: Material | Material[] };
  if (!material) return NONE;
  return Array.isArray(material) ? material : [material];
}

const NONE: readonly Material[] = [];
