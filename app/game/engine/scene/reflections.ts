/**
 * The light of the sky: what metal shows, and how bright and in which colour
 * surfaces are on the side away from the lamps. Polished parts would be black
 * without it. Low quality has no reflections; there an even light in the same
 * colours does all of it.
 */
import {
  Color,
  DataTexture,
  EquirectangularReflectionMapping,
  FloatType,
  type HemisphereLight,
  PMREMGenerator,
  RGBAFormat,
  Vector3,
  type WebGLRenderTarget,
} from "three";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { lightOf } from "../../core/scene/light-colour";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { LIGHT_UNIT } from "./lights";
import { type SkyPalette, skyNumber, skyPalette } from "./sky-palettes.data";

const WIDTH = 128;
const HEIGHT = 64;

let shown = -1;
/** Kept, since its shaders take longer to build than a picture. */
let generator: PMREMGenerator | undefined;
let surroundings: WebGLRenderTarget | undefined;

on("sectorShown", lightBySky);
on("qualityChanged", lightBySky);

export function lightBySky(): void {
  const { scene } = stage;
  const skyFill = scene.userData.sectorSkyFill as HemisphereLight | undefined;
  if (!skyFill) return;
  const palette = skyPalette(run.levelIndex);
  const reflects = ops.getGraphicsQuality() !== "low";
  skyFill.intensity = (reflects ? 0.12 : 0.42) * LIGHT_UNIT;
  skyFill.color.setHex(reflects ? 0x8fb8ff : 0xa8b8d0).lerp(lightOf(palette.nebulaA), reflects ? 0 : 0.12);
  scene.environment = reflects ? reflectionsOf(palette) : null;
  scene.environmentIntensity = 1.3;
}

/** What the graphics card has painted is gone with its picture. */
export function lightAfresh(): void {
  shown = -1;
  lightBySky();
}

/** The surroundings as polished and as matt surfaces show them; made anew when the sky changes. */
function reflectionsOf(palette: SkyPalette) {
  const number = skyNumber(run.levelIndex);
  if (surroundings && number === shown) return surroundings.texture;
  shown = number;
  generator ??= new PMREMGenerator(stage.renderer);
  const picture = paintSurroundings(palette);
  surroundings?.dispose();
  surroundings = generator.fromEquirectangular(picture);
  picture.dispose();
  return surroundings.texture;
}

/** Radiance by direction: dark space, the key light as a soft lamp, and clouds behind the carrier. */
function paintSurroundings({ nebulaA, nebulaB }: SkyPalette): DataTexture {
  const lamps = [
    { to: new Vector3(8, 12, 6), color: new Color(0xfff0dc), strength: 1.6, spread: 40 },
    // The deck shows these to a camera before it.
    { to: new Vector3(-6, 7, -10), color: lightOf(nebulaA), strength: 1.9, spread: 10 },
    { to: new Vector3(9, 7, -9), color: lightOf(nebulaB), strength: 1.5, spread: 10 },
    { to: new Vector3(0, 8, -10), color: new Color(0xdcecff), strength: 0.7, spread: 30 },
  ].map((lamp) => ({ ...lamp, to: lamp.to.normalize() }));

  const data = new Float32Array(WIDTH * HEIGHT * 4);
  const direction = new Vector3();
  const light = new Color();
  for (let row = 0; row < HEIGHT; row++) {
    for (let column = 0; column < WIDTH; column++) {
      const polar = (1 - (row + 0.5) / HEIGHT) * Math.PI;
      const around = ((column + 0.5) / WIDTH - 0.5) * Math.PI * 2;
      direction.set(Math.sin(polar) * Math.cos(around), Math.cos(polar), Math.sin(polar) * Math.sin(around));
      light.setRGB(0.012, 0.018, 0.035);
      for (const { to, color, strength, spread } of lamps) {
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
  picture.needsUpdate = true;
  return picture;
}
