import { type BufferGeometry, Material, Mesh, MeshStandardMaterial, type MeshStandardMaterialParameters } from "three";
import { exposeToConsole } from "../../core/console-names";
import { stage } from "../../core/state/stage";
import { getProjectileFxGeometry } from "../../engine/effects/shared-materials";

/** Returns a scaled copy of a loaded model's geometry, which the caller owns; null if the model isn't loaded. */
function getScaledAssetGeometry(modelKey: string, scale: number): BufferGeometry | null {
  const model = stage.assetModelGeometries[modelKey];
  if (!model) return null;
  const copy = model.clone().scale(scale, scale, scale);
  copy.userData = {}; // the original is marked as shared
  copy.computeBoundingSphere();
  return copy;
}

/**
 * Creates a mesh from a model of the loaded space kit. Meshes of the same scale share their geometry. Returns null if
 * the model isn't loaded; the caller then builds a simple shape instead.
 */
export function createSpaceKitModelMesh(
  assetKey: string,
  material: Material | MeshStandardMaterialParameters,
  scale = 1,
): Mesh | null {
  if (!stage.assetModelGeometries[assetKey]) return null;
  const copy = () => getScaledAssetGeometry(assetKey, scale) as BufferGeometry;
  const geometry = getProjectileFxGeometry(`${assetKey}:${scale}`, copy);
  const mesh = new Mesh(geometry, material instanceof Material ? material.clone() : new MeshStandardMaterial(material));
  mesh.castShadow = true;
  return mesh;
}

exposeToConsole({ createSpaceKitModelMesh, getScaledAssetGeometry });
