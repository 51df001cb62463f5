/** Materials of hulls and turrets, one kind of surface each. */
import { Color, ImageLoader, MeshStandardMaterial, RepeatWrapping, Texture } from "three";
import { ops } from "../../core/operations";
import { lightOf } from "../../core/scene/light-colour";
import { keepAlive } from "../../engine/scene/shared-marks";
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

/** What a surface does with light, besides its tone. */
export interface Finish {
  /** False for lamps, which show their own light alone. */
  isLit: boolean;
  /** Light of its own, as a share of its tone. */
  glow: number;
  rough: number;
  metal: number;
}

export function finishOf(metal: number, rough: number, kind: SurfaceKind): Finish {
  // A brighter lamp would lose its colour to white.
  if (kind === "neon") return { isLit: false, glow: 1.6, rough: 0.4, metal: 0 };
  if (kind === "glass") return { isLit: true, glow: 0.35, rough: 0.08, metal: 0.45 };
  if (kind === "hull") return { isLit: true, glow: 0.04, rough, metal: Math.min(0.6, 0.6 * metal) };
  return { isLit: true, glow: 0, rough, metal: Math.min(0.7, 0.6 * metal) };
}

/** A new material for one surface, so that a ship can be repainted alone; `glow` strengthens neon. */
export function specMaterial(
  color: number,
  metal: number,
  rough: number,
  kind: SurfaceKind,
  glow = 1,
): MeshStandardMaterial {
  const finish = finishOf(metal, rough, kind);
  const material = new MeshStandardMaterial({
    emissiveIntensity: finish.isLit ? finish.glow : finish.glow * glow,
    roughness: finish.rough,
    metalness: finish.metal,
    map: kind === "hull" ? panel() : null,
  });
  material.userData.isLamp = !finish.isLit;
  dye(material, color);
  return material;
}

/** Gives a ship's surface another colour; of a coated shape only its accents. */
export function dye(material: MeshStandardMaterial, color: number): void {
  const tone = paint(color);
  if (material.vertexColors) {
    material.color.copy(tone);
    return;
  }
  material.color.copy(material.userData.isLamp ? BLACK : tone);
  material.emissive.copy(tone);
}

const BLACK = new Color(0);
