/** Materials of hulls and turrets, one kind of surface each. */
import { type Color, ImageLoader, MeshStandardMaterial, RepeatWrapping, Texture } from "three";
import { lightOf } from "../core/light-colour";
import { ops } from "../core/operations";
import { keepAlive } from "../scene/shared-marks";
import type { SurfaceKind } from "./design";

type Picture = Texture<ImageData | HTMLImageElement>;
let plates: Picture | undefined;

/** The panel lines of all painted plating; plain white until the picture is there, so that no ship is ever black. */
export function panel(): Picture {
  if (!plates) {
    const texture: Picture = new Texture(new ImageData(new Uint8ClampedArray([255, 255, 255, 255]), 1, 1));
    texture.wrapS = texture.wrapT = RepeatWrapping;
    texture.anisotropy = Math.min(4, ops.getQualityPreset().anisotropy || 1);
    texture.needsUpdate = true;
    new ImageLoader().load("assets/ships-hd/panel.jpg", (picture) => {
      // A picture of another size needs room of its own on the graphics card.
      texture.dispose();
      texture.image = picture;
      texture.needsUpdate = true;
    });
    plates = keepAlive(texture);
  }
  return plates;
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
