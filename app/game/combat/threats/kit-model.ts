/** A loaded kit model as a mesh, or nothing while it is not there: then the caller builds a shape of its own. */
import { type BufferGeometry, Material, Mesh, MeshStandardMaterial, type MeshStandardMaterialParameters } from "three";
import { define, ops } from "../../core/operations";
import { stage } from "../../core/state/stage";

declare module "../../core/operations" {
  interface Operations {
    /** A new mesh of a loaded kit model, whose shape all of its size share; null while it is not there. */
    createSpaceKitModelMesh(
      assetKey: string,
      material: Material | MeshStandardMaterialParameters,
      scale?: number,
    ): Mesh | null;
  }
}

define("createSpaceKitModelMesh", (assetKey, material, scale = 1) => {
  if (!stage.assetModelGeometries[assetKey]) return null;
  const copy = () => ops.getScaledAssetGeometry(assetKey, scale) as BufferGeometry;
  const geometry = ops.getProjectileFxGeometry(`${assetKey}:${scale}`, copy);
  const mesh = new Mesh(geometry, material instanceof Material ? material.clone() : new MeshStandardMaterial(material));
  mesh.castShadow = true;
  return mesh;
});
