/** Materials of hulls and turrets, one kind of surface each. */
import { MeshStandardMaterial, type Texture } from "three";
import { ops } from "../core/operations";
import type { SurfaceKind } from "./design";

/** The panel lines of all painted plating. */
export function panel(): Texture {
  return ops.getCachedTexture("assets/ships-hd/panel.jpg", 1, 1);
}

/** A new material for one surface, so that a ship can be repainted alone; `glow` strengthens neon. */
export function specMaterial(
  color: number,
  metal: number,
  rough: number,
  kind: SurfaceKind,
  glow = 1,
): MeshStandardMaterial {
  if (kind === "neon") {
    return new MeshStandardMaterial({ color: 0, emissive: color, emissiveIntensity: 1.6 * glow, roughness: 0.4 });
  }
  if (kind === "glass") {
    return new MeshStandardMaterial({
      color,
      emissive: color,
      emissiveIntensity: 0.35,
      roughness: 0.08,
      metalness: 0.45,
    });
  }
  if (kind === "hull") {
    return new MeshStandardMaterial({
      color,
      emissive: color,
      emissiveIntensity: 0.04,
      roughness: rough,
      metalness: Math.min(0.6, 0.6 * metal),
      map: panel(),
    });
  }
  return new MeshStandardMaterial({ color, roughness: rough, metalness: Math.min(0.7, 0.6 * metal) });
}
