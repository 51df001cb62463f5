/**
 * Which geometries, materials and textures are shared by many users and so
 * never freed. Whoever makes something to share marks it once with `keepAlive`;
 * the other marks are those that models and effect pools bring along.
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

/** Whether a node's geometry belongs to others too. All sprites draw one quad of the renderer. */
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

/** Marks a geometry, material or texture as shared: nothing that leaves the scene takes it along. */
export function keepAlive<T extends Marked>(resource: T): T {
  resource.userData.keepAlive = true;
  return resource;
}

/** Marks an object, all below it and all that they draw with. */
export function keepTreeAlive<T extends Object3D>(root: T): T {
  root.traverse((node) => {
    node.userData.disposeGeometry = false;
    node.userData.__virizaShared = true;
    for (const material of materialsOf(node)) keepAlive(material);
  });
  return root;
}

/** What a node is drawn with; a plain node has nothing. */
export function materialsOf(node: Object3D): readonly Material[] {
  const { material } = node as { material?: Material | Material[] };
  if (!material) return NONE;
  return Array.isArray(material) ? material : [material];
}

const NONE: readonly Material[] = [];
