/** The top of the carrier: one smooth round deck with nothing standing on it, and its luminous lines. */
import { type BufferGeometry, Color, Float32BufferAttribute, Mesh, MeshStandardMaterial, RingGeometry } from "three";
import { lightOf } from "../../core/scene/light-colour";
import { finishTexture, paintedOnce } from "../../engine/scene/painting";
import type { SkyPalette } from "../../engine/scene/sky-palettes.data";
import { shapeDeckLights } from "./deck-lights";
import { numberPlates, paintDeck, paintDeckPolish } from "./deck-painting";
import { type CarrierKit, metal, sectorLight } from "./surfaces";

const RADIUS = 14;

export interface Deck {
  parts: Mesh[];
  /** Gives a deck without reflections the colours that it would reflect. */
  wear(palette: SkyPalette): void;
}

export function buildDeck(kit: CarrierKit): Deck {
  const side = kit.low ? 512 : 1024;
  const map = paintedOnce(`__carrierDeck${side}`, () => {
    const pen = paintDeck(side);
    const picture = finishTexture(pen, { anisotropy: 4, data: true });
    numberPlates(pen).then(() => {
      picture.needsUpdate = true;
    });
    return picture;
  });
  const surface = metal(kit, 0x8a96a8, 0.7, 0.8, { map, dithering: true, vertexColors: kit.low });
  if (surface instanceof MeshStandardMaterial) {
    surface.roughnessMap = paintedOnce("__carrierPolish", () => finishTexture(paintDeckPolish(512), { data: true }));
  }
  surface.defines = { ...surface.defines, IN_SHADOW: "" };
  const disc = new RingGeometry(0, RADIUS, 96, kit.low ? 6 : 12).rotateX(-Math.PI / 2);
  const deck = new Mesh(disc, surface);
  deck.receiveShadow = true;

  const lights = new Mesh(
    shapeDeckLights(RADIUS, kit.segments).translate(0, 0.012, 0),
    sectorLight(kit, { opacity: 0.5, vertexColors: true }),
  );
  return {
    parts: [deck, lights],
    wear(palette) {
      if (kit.low) tint(disc, palette);
    },
  };
}

/** One cloud shows on the far left and the other on the far right; towards the camera the deck keeps its own colour. */
function tint(disc: BufferGeometry, { nebulaA, nebulaB }: SkyPalette): void {
  const [left, right, color] = [lightOf(nebulaA), lightOf(nebulaB), new Color()];
  const position = disc.getAttribute("position");
  const colors = new Float32BufferAttribute(position.count * 3, 3);
  for (let i = 0; i < position.count; i++) {
    const far = 0.5 - position.getZ(i) / (2 * RADIUS);
    color.copy(left).lerp(right, 0.5 + position.getX(i) / (2 * RADIUS));
    colors.setXYZ(i, 0.75 + 1.6 * far * color.r, 0.75 + 1.6 * far * color.g, 0.75 + 1.6 * far * color.b);
  }
  disc.setAttribute("color", colors);
}
