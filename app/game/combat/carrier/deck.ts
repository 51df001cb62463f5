/** The top of the carrier: a smooth round deck and its glowing lines. */
import { type BufferGeometry, Color, Float32BufferAttribute, Mesh, MeshStandardMaterial, RingGeometry } from "three";
import { linearColor } from "../../core/scene/linear-colour";
import { cachedTexture, toTexture } from "../../engine/scene/canvas-textures";
import type { SkyPalette } from "../../engine/scene/sky-palettes.data";
import { buildDeckLights } from "./deck-lights";
import { paintDeck, paintDeckPolish, paintPlateNumbers } from "./deck-painting";
import { type CarrierKit, metal, sectorLight } from "./materials";

const RADIUS = 14;

export interface Deck {
  parts: Mesh[];
  /** Tints the deck in the sky's colours if it has no real reflections (low quality). */
  applySky(palette: SkyPalette): void;
}

export function buildDeck(kit: CarrierKit): Deck {
  const side = kit.low ? 512 : 1024;
  const map = cachedTexture(`__carrierDeck${side}`, () => {
    const pen = paintDeck(side);
    const picture = toTexture(pen, { anisotropy: 4, data: true });
    paintPlateNumbers(pen).then(() => {
      picture.needsUpdate = true;
    });
    return picture;
  });
  const surface = metal(kit, 0x8a96a8, 0.7, 0.8, { map, dithering: true, vertexColors: kit.low });
  if (surface instanceof MeshStandardMaterial) {
    surface.roughnessMap = cachedTexture("__carrierPolish", () => toTexture(paintDeckPolish(512), { data: true }));
  }
  surface.defines = { ...surface.defines, IN_SHADOW: "" };
  const disc = new RingGeometry(0, RADIUS, 96, kit.low ? 6 : 12).rotateX(-Math.PI / 2);
  const deck = new Mesh(disc, surface);
  deck.receiveShadow = true;

  const lights = new Mesh(
    buildDeckLights(RADIUS, kit.segments).translate(0, 0.012, 0),
    sectorLight(kit, { opacity: 0.5, vertexColors: true }),
  );
  return {
    parts: [deck, lights],
    applySky(palette) {
      if (kit.low) tint(disc, palette);
    },
  };
}

/**
 * Tints the far left in the colour of one nebula and the far right in the other's. The near side keeps its own colour.
 */
function tint(disc: BufferGeometry, { nebulaA, nebulaB }: SkyPalette): void {
  const [left, right, color] = [linearColor(nebulaA), linearColor(nebulaB), new Color()];
  const position = disc.getAttribute("position");
  const colors = new Float32BufferAttribute(position.count * 3, 3);
  for (let i = 0; i < position.count; i++) {
    const far = 0.5 - position.getZ(i) / (2 * RADIUS);
    color.copy(left).lerp(right, 0.5 + position.getX(i) / (2 * RADIUS));
    colors.setXYZ(i, 0.75 + 1.6 * far * color.r, 0.75 + 1.6 * far * color.g, 0.75 + 1.6 * far * color.b);
  }
  disc.setAttribute("color", colors);
}
