/** Scaled copies of the loaded models, for whoever builds a body from one. */
import type { BufferGeometry } from "three";
import { define } from "../../core/operations";
import { stage } from "../../core/state/stage";

declare module "../../core/operations" {
  interface Operations {
    /** A scaled copy of a loaded model's geometry, for the caller to keep; null while it is not there. */
    getScaledAssetGeometry(modelKey: string, scale: number): BufferGeometry | null;
  }
}

define("getScaledAssetGeometry", (modelKey, scale) => {
  const model = stage.assetModelGeometries[modelKey];
  if (!model) return null;
  const copy = model.clone().scale(scale, scale, scale);
  // The model is marked as shared; a copy belongs to one owner alone.
  copy.userData = {};
  copy.computeBoundingSphere();
  return copy;
});
