/** The top of the carrier: a smooth round deck and its glowing lines. */
import {
  type BufferGeometry,
  Color,
  Float32BufferAttribute,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  RingGeometry,
  type WebGLProgramParametersWithUniforms,
} from "three";
import { usesSoftwareRendering } from "../../core/browser/software-rendering";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { linearColor } from "../../core/scene/linear-colour";
import { cachedTexture, convertPaint, toTexture } from "../../engine/scene/canvas-textures";
import type { SkyPalette } from "../../engine/scene/sky-palettes.data";
import { DeckLight, EvenDeckLight } from "./deck-light";
import { buildDeckLights } from "./deck-lights";
import { paintDeck, paintDeckPolish, paintPlateNumbers } from "./deck-painting";
import { type CarrierKit, metal, sectorLight } from "./materials";

const RADIUS = 14;
/** The average colour of the paint, for which the light is computed. */
const PAINT = linearColor(0x46546a);

export interface Deck {
  parts: Mesh[];
  light: DeckLight | EvenDeckLight;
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
  const bare = metal(kit, 0x8a96a8, 0.7, 0.8);
  const surface = new MeshBasicMaterial({ map, vertexColors: kit.low, dithering: true });
  surface.onBeforeCompile = convertDeckPaint;
  if (bare instanceof MeshStandardMaterial) {
    bare.roughnessMap = cachedTexture("__carrierPolish", () => toTexture(paintDeckPolish(512), { data: true }));
    polish(surface, bare);
  }
  const disc = new RingGeometry(0, RADIUS, kit.segments, kit.low ? 6 : 1).rotateX(-Math.PI / 2);
  const deck = new Mesh(disc, surface);
  deck.renderOrder = DRAW_ORDER.ground;
  const light =
    bare instanceof MeshStandardMaterial ? new DeckLight(deck, bare, RADIUS) : new EvenDeckLight(surface, bare);

  const lights = new Mesh(
    buildDeckLights(RADIUS, kit.segments).translate(0, 0.012, 0),
    sectorLight(kit, { opacity: 0.5, vertexColors: true }),
  );
  return {
    parts: [deck, lights],
    light,
    applySky(palette) {
      if (kit.low) tint(disc, palette);
    },
  };
}

/** Without a graphics card there is no anisotropic filter. Finer mipmaps keep the plates' numbers legible there. */
function convertDeckPaint(shader: WebGLProgramParametersWithUniforms): void {
  convertPaint(shader);
  if (!usesSoftwareRendering()) return;
  shader.fragmentShader = shader.fragmentShader.replace("texture2D(map, vMapUv)", "texture2D(map, vMapUv, -0.7)");
}

/**
 * Polished metal reflects part of the light in the light's own colour, whatever the paint, and more of it at flat
 * angles. The light's texture holds this shine in its alpha channel, so that the deck only has to add it to the paint.
 */
function polish(surface: MeshBasicMaterial, bare: MeshStandardMaterial): void {
  surface.color.copy(bare.color);
  bare.color.multiply(PAINT);
  bare.onBeforeCompile = (shader) => {
    shader.fragmentShader = shader.fragmentShader.replace(
      "#include <dithering_fragment>",
      `float dull = 1.0 - metalnessFactor;
      float shine = (0.04 * dull * material.dfg.x + material.dfg.y) / (metalnessFactor * material.dfg.x + dull);
      gl_FragColor = vec4(gl_FragColor.rgb / (diffuse + shine), shine);`,
    );
  };
  surface.onBeforeCompile = (shader) => {
    convertDeckPaint(shader);
    shader.fragmentShader = shader.fragmentShader.replace(
      "indirectDiffuse *= diffuseColor.rgb",
      "indirectDiffuse *= diffuseColor.rgb + lightMapTexel.a",
    );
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
