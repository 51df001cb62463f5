/** Paints the panorama texture of a sky: nebula clouds with a bright centre, and a distant planet. */
import { cssColour } from "../../core/browser/css-colour";
import { smoothstep } from "../../core/values/math";
import { paintingRandom } from "../../core/values/random";
import { blendHexColors, createCanvas, type Pen } from "./canvas-textures";
import { skyDust } from "./sky-dust";
import type { SkyPalette } from "./sky-palettes.data";
import { createSphereGrid, type SphereGrid, sampleRow } from "./sphere-grid";

/** A painting in progress. It yields after each small piece of work and returns the finished canvas. */
export type Painting = Generator<typeof NEXT_FRAME | undefined, Pen>;

/**
 * Yielded after a slow canvas operation. The browser executes it after the script, so painting must wait for the next
 * frame.
 */
export const NEXT_FRAME = "next frame";

/** Paints an equirectangular sky; `fine` doubles its resolution. */
export function* paintSky(palette: SkyPalette, seed: number, fine: boolean): Painting {
  const rng = paintingRandom(seed);
  const dust = skyDust(fine);
  // Clouds are soft, so they are painted at the dust's resolution and scaled up. The planet needs the full resolution.
  const clouds = createCanvas(dust.width, dust.height);
  const light = yield* cloudLight(palette, rng);
  yield* paintClouds(clouds, light, dust, rng);
  yield NEXT_FRAME;
  const pen = fine ? createCanvas(2048, 1024) : createCanvas(1024, 512);
  pen.drawImage(clouds.canvas, 0, 0, pen.canvas.width, pen.canvas.height);
  yield NEXT_FRAME;
  paintPlanet(pen, palette);
  yield NEXT_FRAME;
  return pen;
}

const CLOUDS = 26;

/** The colour of the clouds in all directions, RGB from 0 to 1. It changes slowly, so a coarse grid is enough. */
function* cloudLight({ nebulaA, nebulaB, accent }: SkyPalette, rng: () => number): Generator<undefined, SphereGrid> {
  const light = createSphereGrid(256, 128, 3);
  for (let k = 0; k < CLOUDS; k++) {
    // Spread all around, so that no side is empty, and mostly below the deck, where the camera looks.
    const x = (((7 * k) % CLOUDS) + rng()) / CLOUDS;
    const y = 0.3 + 0.55 * rng();
    const radius = 0.06 + 0.14 * rng();
    addGlow(light, x, y, radius, k % 2 ? nebulaB : nebulaA, 0.09 + 0.1 * rng());
    yield;
  }
  addGlow(light, 0.7, 0.38, 0.22, accent, 0.16);
  yield;
  addGlow(light, 0.7, 0.38, 0.06, accent, 0.18);
  return light;
}

/** Adds a soft round glow; position and radius are fractions of the grid's width and height. */
function addGlow(
  { width, height, values }: SphereGrid,
  x: number,
  y: number,
  radius: number,
  color: number,
  alpha: number,
) {
  const gridRadius = radius * width;
  const [centreX, centreY] = [x * width, y * height];
  const channels = [color >> 16, (color >> 8) & 255, color & 255].map((value) => (value / 255) * alpha);
  const bottom = Math.min(height, Math.ceil(centreY + gridRadius));
  for (let row = Math.max(0, Math.floor(centreY - gridRadius)); row < bottom; row++) {
    for (let column = Math.floor(centreX - gridRadius); column < centreX + gridRadius; column++) {
      const closeness = 1 - Math.hypot(column - centreX, row - centreY) / gridRadius;
      if (closeness <= 0) continue;
      const i = (row * width + ((column + width) % width)) * 3;
      const strength = smoothstep(closeness);
      for (let c = 0; c < 3; c++) values[i + c] = (values[i + c] as number) + (channels[c] as number) * strength;
    }
  }
}

/** Interpolates one colour channel between a point of an RGB row and the next point. */
const interpolate = (row: Float32Array, i: number, fraction: number) =>
  (row[i] as number) + ((row[i + 3] as number) - (row[i] as number)) * fraction;

/** Multiplies the clouds' colour with the dust's density. The background is darkest at the top and bottom. */
function* paintClouds(pen: Pen, light: SphereGrid, dust: SphereGrid, rng: () => number): Generator<undefined> {
  const { width, height } = pen.canvas;
  const image = pen.createImageData(width, height);
  const { data } = image;
  const dustRow = new Float32Array(dust.width + 1);
  const lightRow = new Float32Array((light.width + 1) * 3);
  for (let row = 0, i = 0; row < height; row++) {
    const level = 1 - Math.abs((2 * row) / height - 1);
    sampleRow(dust, row / height, dustRow);
    sampleRow(light, row / height, lightRow);
    for (let column = 0; column < width; column++, i += 4) {
      const density = dustRow[column] as number;
      const transmission = 0.16 + 0.5 * density + 1.5 * density * density;
      // A little noise hides the banding.
      const grain = rng() - 0.5;
      const lightX = (column / width) * light.width;
      const lightLeft = Math.floor(lightX);
      const red = interpolate(lightRow, lightLeft * 3, lightX - lightLeft);
      const green = interpolate(lightRow, lightLeft * 3 + 1, lightX - lightLeft);
      const blue = interpolate(lightRow, lightLeft * 3 + 2, lightX - lightLeft);
      // Compress highlights, so that the brightest clouds keep their colour.
      const glow = (255 * transmission) / (1 + 0.7 * transmission * Math.max(red, green, blue));
      data[i] = 2 + 3 * level + glow * red + grain;
      data[i + 1] = 3 + 6 * level + glow * green + grain;
      data[i + 2] = 10 + 15 * level + glow * blue + grain;
      data[i + 3] = 255;
    }
    yield;
  }
  pen.putImageData(image, 0, 0);
}

/**
 * A planet that is lit from the left. Its night side has a little of the clouds' colour and a thin edge of atmosphere, or
 * it would look like a black ball in front of them.
 */
function paintPlanet(pen: Pen, { nebulaA, nebulaB, atmosphere }: SkyPalette): void {
  const { width, height } = pen.canvas;
  const [x, y, radius] = [0.22 * width, 0.36 * height, 0.12 * height];
  const night = cssColour(blendHexColors(nebulaA, 0x03050f, 0.88));
  const day = pen.createRadialGradient(
    x - 0.68 * radius,
    y - 0.6 * radius,
    0,
    x - 0.3 * radius,
    y - 0.26 * radius,
    1.42 * radius,
  );
  day.addColorStop(0, cssColour(blendHexColors(nebulaB, 0x8fa3c4, 0.45)));
  day.addColorStop(0.38, cssColour(blendHexColors(nebulaB, 0x1a2a4c, 0.6)));
  day.addColorStop(0.68, night);
  pen.fillStyle = day;
  pen.beginPath();
  pen.arc(x, y, radius, 0, Math.PI * 2);
  pen.fill();
  pen.globalCompositeOperation = "lighter";
  // Off the centre, so that the edge is brighter on the day side.
  const [edgeX, edgeY] = [x + 0.05 * radius, y + 0.05 * radius];
  const edge = pen.createRadialGradient(edgeX, edgeY, 0.84 * radius, edgeX, edgeY, 1.07 * radius);
  edge.addColorStop(0, cssColour(atmosphere, 0));
  edge.addColorStop(0.5, cssColour(atmosphere, 0.13));
  edge.addColorStop(1, cssColour(atmosphere, 0.65));
  pen.fillStyle = edge;
  pen.fill();
  paintGlow(pen, x, y, 1.8 * radius, nebulaA, 0.12);
}

function paintGlow(pen: Pen, x: number, y: number, radius: number, color: number, alpha: number): void {
  const light = pen.createRadialGradient(x, y, 0, x, y, radius);
  light.addColorStop(0, cssColour(color, alpha));
  light.addColorStop(0.25, cssColour(color, 0.4 * alpha));
  light.addColorStop(1, cssColour(color, 0));
  pen.fillStyle = light;
  pen.fillRect(x - radius, y - radius, radius * 2, radius * 2);
}
