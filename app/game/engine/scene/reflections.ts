/**
 * Light from the sky: an environment map for reflections and a hemisphere light for surfaces that face away from the
 * lights. Without it, polished metal would be black. Low quality has no reflections and uses a stronger hemisphere
 * light instead.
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
import { linearColor } from "../../core/scene/linear-colour";
import { run } from "../../core/state/run";
import { isContextLost, stage } from "../../core/state/stage";
import { LIGHT_UNIT } from "./lights";
import { hasSimpleShaders } from "./quality";
import { type SkyPalette, skyNumber, skyPalette } from "./sky-palettes.data";

const WIDTH = 128;
const HEIGHT = 64;

/** The sky whose environment map is loaded; -1 for none. */
let currentSky = -1;
/** Kept, since compiling its shaders takes longer than generating a map. */
let generator: PMREMGenerator | undefined;
let environment: WebGLRenderTarget | undefined;

on("sectorShown", updateSkyLight);
on("qualityChanged", updateSkyLight);

export function updateSkyLight(): void {
  const { scene } = stage;
  const skyFill = scene.userData.sectorSkyFill as HemisphereLight | undefined;
  if (!skyFill || isContextLost()) return;
  const palette = skyPalette(run.levelIndex);
  const reflects = !hasSimpleShaders();
  skyFill.intensity = (reflects ? 0.12 : 0.42) * LIGHT_UNIT;
  skyFill.color.setHex(reflects ? 0x8fb8ff : 0xa8b8d0).lerp(linearColor(palette.nebulaA), reflects ? 0 : 0.12);
  scene.environment = reflects ? environmentMap(palette) : null;
  scene.environmentIntensity = 1.3;
}

/** Generates the environment map again after the WebGL context was lost. */
export function rebuildSkyLight(): void {
  currentSky = -1;
  updateSkyLight();
}

/** The environment map for polished and rough surfaces, generated when the sky changes. */
function environmentMap(palette: SkyPalette) {
  const number = skyNumber(run.levelIndex);
  if (environment && number === currentSky) return environment.texture;
  currentSky = number;
  generator ??= new PMREMGenerator(stage.renderer);
  const panorama = paintEnvironment(palette);
  environment?.dispose();
  environment = generator.fromEquirectangular(panorama);
  panorama.dispose();
  return environment.texture;
}

/**
 * An HDR panorama: dark space, the key light as a soft spot, and clouds behind the carrier. Each light source is given
 * by its direction and an exponent: the larger `sharpness`, the smaller the spot.
 */
function paintEnvironment({ nebulaA, nebulaB }: SkyPalette): DataTexture {
  const sources = [
    { to: new Vector3(8, 12, 6), color: new Color(0xfff0dc), strength: 1.6, sharpness: 40 },
    // These are visible as reflections on the deck.
    { to: new Vector3(-6, 7, -10), color: linearColor(nebulaA), strength: 1.9, sharpness: 10 },
    { to: new Vector3(9, 7, -9), color: linearColor(nebulaB), strength: 1.5, sharpness: 10 },
    { to: new Vector3(0, 8, -10), color: new Color(0xdcecff), strength: 0.7, sharpness: 30 },
  ].map((source) => ({ ...source, to: source.to.normalize() }));

  const data = new Float32Array(WIDTH * HEIGHT * 4);
  const direction = new Vector3();
  const light = new Color();
  for (let row = 0; row < HEIGHT; row++) {
    for (let column = 0; column < WIDTH; column++) {
      const polar = (1 - (row + 0.5) / HEIGHT) * Math.PI;
      const around = ((column + 0.5) / WIDTH - 0.5) * Math.PI * 2;
      direction.set(Math.sin(polar) * Math.cos(around), Math.cos(polar), Math.sin(polar) * Math.sin(around));
      light.setRGB(0.012, 0.018, 0.035);
      for (const { to, color, strength, sharpness } of sources) {
        const amount = strength * Math.max(0, direction.dot(to)) ** sharpness;
        light.r += color.r * amount;
        light.g += color.g * amount;
        light.b += color.b * amount;
      }
      data.set([light.r, light.g, light.b, 1], (row * WIDTH + column) * 4);
    }
  }
  const panorama = new DataTexture(data, WIDTH, HEIGHT, RGBAFormat, FloatType);
  panorama.mapping = EquirectangularReflectionMapping;
  panorama.needsUpdate = true;
  return panorama;
}
