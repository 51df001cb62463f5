/** A loaded kit model as a mesh, or nothing while it is not there: then the caller builds a shape of its own. */
import { Material, Mesh, MeshStandardMaterial, type MeshStandardMaterialParameters } from "three";
import { define, ops } from "../core/operations";

declare module "../core/operations" {
  interface Operations {
    /** A loaded kit model as a new mesh; null while it is not there. */
    createSpaceKitModelMesh(
      assetKey: string,
      material: Material | MeshStandardMaterialParameters,
      scale?: number,
    ): Mesh | null;
  }
}

define("createSpaceKitModelMesh", (assetKey, material, scale = 1) => {
  const geometry = ops.getScaledAssetGeometry(assetKey, scale);
  if (!geometry) return null;
  const mesh = new Mesh(geometry, material instanceof Material ? material.clone() : new MeshStandardMaterial(material));
  mesh.castShadow = true;
  return mesh;
});
