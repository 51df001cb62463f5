/** The materials of hulls and turrets. */
import { Color, ImageLoader, MeshStandardMaterial, RepeatWrapping, Texture } from "three";
import { ops } from "../../core/operations";
import { linearColor } from "../../core/scene/linear-colour";
import { limitSamples } from "../../engine/scene/canvas-textures";
import { keepAlive } from "../../engine/scene/shared-resources";
import type { SurfaceKind } from "./design";

type Picture = Texture<ImageData | HTMLImageElement>;
let plates: Picture | undefined;

/** The panel texture of all painted plating. Plain white until the image has loaded, so that ships are never black. */
export function panel(): Picture {
  if (!plates) {
    const texture: Picture = new Texture(new ImageData(new Uint8ClampedArray([255, 255, 255, 255]), 1, 1));
    texture.wrapS = texture.wrapT = RepeatWrapping;
    limitSamples(texture, Math.min(4, ops.getQualityPreset().anisotropy || 1));
    texture.needsUpdate = true;
    new ImageLoader().load("assets/ships-hd/panel.jpg", (picture) => {
      // The image has a different size, so the texture must be allocated again.
      texture.dispose();
      texture.image = picture;
      texture.needsUpdate = true;
    });
    plates = keepAlive(texture);
  }
  return plates;
}

/** The total brightness of the lights over the deck, relative to white light. */
const DECK_LIGHT = 2;

/** Converts a colour as it should look under the deck's lights into a material's colour. */
export function paint(color: number): Color {
  return linearColor(color).multiplyScalar(1 / DECK_LIGHT);
}

/** How a surface reacts to light, apart from its colour. */
export interface Finish {
  /** False for lamps: the scene's lights don't affect them. */
  isLit: boolean;
  /** Emissive strength, as a share of the surface's colour. */
  glow: number;
  rough: number;
  metal: number;
}

export function finishOf(metal: number, rough: number, kind: SurfaceKind): Finish {
  // Brighter lamps would wash out to white.
  if (kind === "neon") return { isLit: false, glow: 1.6, rough: 0.4, metal: 0 };
  if (kind === "glass") return { isLit: true, glow: 0.35, rough: 0.08, metal: 0.45 };
  if (kind === "hull") return { isLit: true, glow: 0.04, rough, metal: Math.min(0.6, 0.6 * metal) };
  return { isLit: true, glow: 0, rough, metal: Math.min(0.7, 0.6 * metal) };
}

/** Creates a material that belongs to one ship, so that it can be repainted. `glow` scales the light of neon. */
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
  recolor(material, color);
  return material;
}

/** Changes a surface's colour. For merged parts (merged-parts.ts) this only affects the accents. */
export function recolor(material: MeshStandardMaterial, color: number): void {
  const tone = paint(color);
  if (material.vertexColors) {
    material.color.copy(tone);
    return;
  }
  material.color.copy(material.userData.isLamp ? BLACK : tone);
  material.emissive.copy(tone);
}

const BLACK = new Color(0);
