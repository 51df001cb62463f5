/**
 * What metal shows: a small picture of the surroundings in the sector's
 * colours, with one bright light above. Without it polished parts would be black.
 */
import {
  Color,
  DataTexture,
  EquirectangularReflectionMapping,
  FloatType,
  PMREMGenerator,
  RGBAFormat,
  Vector3,
  type WebGLRenderTarget,
} from "three";
import { after, ops } from "../core/operations";
import { run } from "../core/run";
import { stage } from "../core/stage";
import { type SkyPalette, skyNumber, skyPalette } from "./sky-palettes.data";

const WIDTH = 128;
const HEIGHT = 64;

/**
 * Number of the sky last painted; a sector with the same number keeps its picture.
 */
let shown = -1;
let surroundings: WebGLRenderTarget | undefined;

after("addWorld", "deep-space-stars", reflectSector);
after("applyLevel", "deep-space-stars", reflectSector);

function reflectSector(): void {
  const number = skyNumber(run.levelIndex);
  // Low quality leaves before `shown` is set, so a later call at a higher quality still paints
  // this sky.
  if (number === shown || ops.getGraphicsQuality() === "low") return;
  shown = number;
  const generator = new PMREMGenerator(stage.renderer);
  const picture = paintSurroundings(skyPalette(number));
  const fresh = generator.fromEquirectangular(picture);
  stage.scene.environment = fresh.texture;
  // The old target owns the texture the scene used until now, so it is freed only after the new
  // one is in place.
  surroundings?.dispose();
  surroundings = fresh;
  picture.dispose();
  generator.dispose();
}

/** Radiance by direction: dark space, two clouds, a pale horizon and the key light as a wide soft lamp. */
function paintSurroundings({ nebulaA, nebulaB }: SkyPalette): DataTexture {
  // `spread` is an exponent: the higher it is, the narrower the lamp. Ten degrees off its centre,
  // a spread of 40 leaves about 54% of the strength, a spread of 2 about 97%.
  const lamps = [
    { to: new Vector3(8, 12, 6), color: new Color(0xfff0dc), strength: 2.5, spread: 40 },
    { to: new Vector3(-10, 5, -12), color: new Color(nebulaA), strength: 1.5, spread: 9 },
    { to: new Vector3(12, 3, -10), color: new Color(nebulaB), strength: 1.3, spread: 10 },
    { to: new Vector3(0, 10, -6), color: new Color(0xaecbff), strength: 0.1, spread: 2 },
  ].map((lamp) => ({ ...lamp, to: lamp.to.normalize() }));

  // Floats, because the key light's strength of 2.5 goes beyond the 1 at which bytes would end.
  const data = new Float32Array(WIDTH * HEIGHT * 4);
  const direction = new Vector3();
  const light = new Color();
  for (let row = 0; row < HEIGHT; row++) {
    for (let column = 0; column < WIDTH; column++) {
      // Row 0 is the bottom of the picture: its angle is almost pi, which points straight down.
      // The added halves take the middle of each pixel.
      const polar = (1 - (row + 0.5) / HEIGHT) * Math.PI;
      const around = ((column + 0.5) / WIDTH - 0.5) * Math.PI * 2;
      direction.set(Math.sin(polar) * Math.cos(around), Math.cos(polar), Math.sin(polar) * Math.sin(around));
      light.setRGB(0.012, 0.018, 0.035);
      for (const { to, color, strength, spread } of lamps) {
        // Both directions have length 1, so the dot product is the cosine between them. Without
        // the clamp, an even exponent would light the side facing away as well.
        const share = strength * Math.max(0, direction.dot(to)) ** spread;
        light.r += color.r * share;
        light.g += color.g * share;
        light.b += color.b * share;
      }
      data.set([light.r, light.g, light.b, 1], (row * WIDTH + column) * 4);
    }
  }
  const picture = new DataTexture(data, WIDTH, HEIGHT, RGBAFormat, FloatType);
  picture.mapping = EquirectangularReflectionMapping;
  // Without this three.js would not upload the pixels.
  picture.needsUpdate = true;
  return picture;
}
