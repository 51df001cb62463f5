/** A loaded kit model as a mesh, or nothing while it is not there: then the caller builds a shape of its own. */
import { type BufferGeometry, Material, Mesh, MeshStandardMaterial, type MeshStandardMaterialParameters } from "three";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";
import { getProjectileFxGeometry } from "../../engine/effects/shared-looks";

/** A new mesh of a loaded kit model, whose shape all of its size share; null while it is not there. */
export function createSpaceKitModelMesh(
  assetKey: string,
  material: Material | MeshStandardMaterialParameters,
  scale = 1,
): Mesh | null {
  if (!stage.assetModelGeometries[assetKey]) return null;
  const copy = () => ops.getScaledAssetGeometry(assetKey, scale) as BufferGeometry;
  const geometry = getProjectileFxGeometry(`${assetKey}:${scale}`, copy);
  const mesh = new Mesh(geometry, material instanceof Material ? material.clone() : new MeshStandardMaterial(material));
  mesh.castShadow = true;
  return mesh;
}

exposeToConsole({ createSpaceKitModelMesh });
