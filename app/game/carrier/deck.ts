/** The top of the carrier: one smooth round deck with nothing standing on it, and its luminous lines. */
import { CircleGeometry, Mesh, MeshStandardMaterial } from "three";
import { finishTexture, paintedOnce } from "../scene/painting";
import { shapeDeckLights } from "./deck-lights";
import { numberPlates, paintDeck, paintDeckPolish } from "./deck-painting";
import { type CarrierKit, metal, sectorLight } from "./surfaces";

/**
 * Makes the flight deck from two meshes, a disc that takes shadows and the sector's light lines
 * just above it. Pictures are fetched by key through paintedOnce, and the map's key holds its
 * side, so the sizes stay apart.
 */
const RADIUS = 14;

export function buildDeck(kit: CarrierKit): Mesh[] {
  const side = kit.low ? 512 : 1024;
  const map = paintedOnce(`__carrierDeck${side}`, () => {
    const pen = paintDeck(side);
    const picture = finishTexture(pen, { anisotropy: 4 });
    // The plates are finished only after the picture has been returned. A texture is uploaded
    // again only when marked, so without this they could stay missing from the deck.
    numberPlates(pen).then(() => {
      picture.needsUpdate = true;
    });
    return picture;
  });
  const surface = metal(kit, 0x8a96a8, 0.7, 0.8, { map, dithering: true });
  if (surface instanceof MeshStandardMaterial) {
    surface.roughnessMap = paintedOnce("__carrierPolish", () => finishTexture(paintDeckPolish(512), { data: true }));
  }
  const deck = new Mesh(new CircleGeometry(RADIUS, kit.segments).rotateX(-Math.PI / 2), surface);
  deck.receiveShadow = true;

  const lights = new Mesh(
    shapeDeckLights(RADIUS, kit.segments).translate(0, 0.012, 0),
    sectorLight(kit, { opacity: 0.5, vertexColors: true }),
  );
  return [deck, lights];
}
