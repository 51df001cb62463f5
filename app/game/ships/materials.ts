/** Materials of hulls and turrets, one kind of surface each. */
import { Color, MeshStandardMaterial, type Texture } from "three";
import { ops } from "../core/operations";
import type { SurfaceKind } from "./design";

/** The panel lines of all painted plating. */
export function panel(): Texture {
  return ops.getCachedTexture("assets/ships-hd/panel.jpg", 1, 1);
}

/** The light that a lamp or flame of this colour gives off. */
export function lightOf(color: number): Color {
  return new Color(color).convertSRGBToLinear();
}

/** All lights of the deck together are this much brighter than white. */
const DECK_LIGHT = 2;

/** A paint's number is the colour that the eye should see under the lights of the deck. */
export function paint(color: number): Color {
  return lightOf(color).multiplyScalar(1 / DECK_LIGHT);
}

/** A new material for one surface, so that a ship can be repainted alone; `glow` strengthens neon. */
export function specMaterial(
  color: number,
  metal: number,
  rough: number,
  kind: SurfaceKind,
  glow = 1,
): MeshStandardMaterial {
  const tone = paint(color);
  if (kind === "neon") {
    // A brighter lamp would lose its colour to white.
    return new MeshStandardMaterial({
      color: 0,
      emissive: lightOf(color).multiplyScalar(0.5),
      emissiveIntensity: 1.6 * glow,
      roughness: 0.4,
    });
  }
  if (kind === "glass") {
    return new MeshStandardMaterial({
      color: tone,
      emissive: tone,
      emissiveIntensity: 0.35,
      roughness: 0.08,
      metalness: 0.45,
    });
  }
  if (kind === "hull") {
    return new MeshStandardMaterial({
      color: tone,
      emissive: tone,
      emissiveIntensity: 0.04,
      roughness: rough,
      metalness: Math.min(0.6, 0.6 * metal),
      map: panel(),
    });
  }
  return new MeshStandardMaterial({ color: tone, roughness: rough, metalness: Math.min(0.7, 0.6 * metal) });
}
