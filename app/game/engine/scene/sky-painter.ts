/** Paints the sky of a palette: clouds with a bright heart, and a far world. */
import { cssColour } from "../../core/browser/css-colour";
import { repeatableChance } from "../../core/values/random";
import { ease } from "../../core/values/rounding";
import { skyDust } from "./dust";
import { blendHexColors, openCanvas, type Pen } from "./painting";
import { lineAt, type RoundGrid, roundGrid } from "./round-grid";
import type { SkyPalette } from "./sky-palettes.data";

/** A painting that stops for breath after each small piece of work, and ends with what was painted on. */
export type Painting = Generator<typeof LARGE | undefined, Pen>;

/** What was just done on a canvas is drawn behind the script, and takes a frame for itself. */
export const LARGE = "large";

/** One sky as a picture that wraps round; `fine` skies are twice as large. */
export function* paintSky(palette: SkyPalette, seed: number, fine: boolean): Painting {
  const draw = repeatableChance(seed);
  const dust = skyDust(fine);
  // Clouds are soft: they are painted as fine as their dust and drawn as large as the far world needs.
  const clouds = openCanvas(dust.width, dust.height);
  const light = yield* lightOfClouds(palette, draw);
  yield* paintClouds(clouds, light, dust, draw);
  yield LARGE;
  const pen = fine ? openCanvas(2048, 1024) : openCanvas(1024, 512);
  pen.drawImage(clouds.canvas, 0, 0, pen.canvas.width, pen.canvas.height);
  yield LARGE;
  paintFarWorld(pen, palette);
  yield LARGE;
  return pen;
}

const CLOUDS = 26;

/** The light of the clouds changes so slowly that a coarse grid holds it: red, green and blue from 0 to 1. */
function* lightOfClouds({ nebulaA, nebulaB, accent }: SkyPalette, draw: () => number): Generator<undefined, RoundGrid> {
  const light = roundGrid(256, 128, 3);
  for (let k = 0; k < CLOUDS; k++) {
    // All round the sky, so that no side is empty, and more below the deck's level, where the camera looks.
    const x = (((7 * k) % CLOUDS) + draw()) / CLOUDS;
    const y = 0.3 + 0.55 * draw();
    const radius = 0.06 + 0.14 * draw();
    addGlow(light, x, y, radius, k % 2 ? nebulaB : nebulaA, 0.09 + 0.1 * draw());
    yield;
  }
  addGlow(light, 0.7, 0.38, 0.22, accent, 0.16);
  yield;
  addGlow(light, 0.7, 0.38, 0.06, accent, 0.18);
  return light;
}

/** A soft round light; place and radius are shares of the sky's width and height. */
function addGlow(
  { width, height, values }: RoundGrid,
  x: number,
  y: number,
  radius: number,
  color: number,
  alpha: number,
) {
  const reach = radius * width;
  const [centreX, centreY] = [x * width, y * height];
  const channels = [color >> 16, (color >> 8) & 255, color & 255].map((value) => (value / 255) * alpha);
  const bottom = Math.min(height, Math.ceil(centreY + reach));
  for (let row = Math.max(0, Math.floor(centreY - reach)); row < bottom; row++) {
    for (let column = Math.floor(centreX - reach); column < centreX + reach; column++) {
      const near = 1 - Math.hypot(column - centreX, row - centreY) / reach;
      if (near <= 0) continue;
      const i = (row * width + ((column + width) % width)) * 3;
      const share = ease(near);
      for (let c = 0; c < 3; c++) values[i + c] = (values[i + c] as number) + (channels[c] as number) * share;
    }
  }
}

/** A colour's share between a point of a line and the next. */
const between = (line: Float32Array, i: number, share: number) =>
  (line[i] as number) + ((line[i + 3] as number) - (line[i] as number)) * share;

/** Lets the light through the dust, in a space that is darkest above and below. */
function* paintClouds(pen: Pen, light: RoundGrid, dust: RoundGrid, draw: () => number): Generator<undefined> {
  const { width, height } = pen.canvas;
  const picture = pen.createImageData(width, height);
  const { data } = picture;
  const dustLine = new Float32Array(dust.width + 1);
  const lightLine = new Float32Array((light.width + 1) * 3);
  for (let row = 0, i = 0; row < height; row++) {
    const level = 1 - Math.abs((2 * row) / height - 1);
    lineAt(dust, row / height, dustLine);
    lineAt(light, row / height, lightLine);
    for (let column = 0; column < width; column++, i += 4) {
      const density = dustLine[column] as number;
      const passing = 0.16 + 0.5 * density + 1.5 * density * density;
      // A grain of chance hides the steps between two shades.
      const grain = draw() - 0.5;
      const lightX = (column / width) * light.width;
      const lightLeft = Math.floor(lightX);
      const red = between(lightLine, lightLeft * 3, lightX - lightLeft);
      const green = between(lightLine, lightLeft * 3 + 1, lightX - lightLeft);
      const blue = between(lightLine, lightLeft * 3 + 2, lightX - lightLeft);
      // The brightest clouds stop short of white and keep their colour.
      const glow = (255 * passing) / (1 + 0.7 * passing * Math.max(red, green, blue));
      data[i] = 2 + 3 * level + glow * red + grain;
      data[i + 1] = 3 + 6 * level + glow * green + grain;
      data[i + 2] = 10 + 15 * level + glow * blue + grain;
      data[i + 3] = 255;
    }
    yield;
  }
  pen.putImageData(picture, 0, 0);
}

function paintFarWorld(pen: Pen, { nebulaA, nebulaB }: SkyPalette): void {
  const { width, height } = pen.canvas;
  const [x, y, radius] = [0.22 * width, 0.36 * height, 0.12 * height];
  const ball = pen.createRadialGradient(x - 0.68 * radius, y - 0.6 * radius, 0, x, y, 1.05 * radius);
  ball.addColorStop(0, cssColour(blendHexColors(nebulaB, 0x8fa3c4, 0.45)));
  ball.addColorStop(0.28, cssColour(blendHexColors(nebulaB, 0x1a2a4c, 0.6)));
  ball.addColorStop(0.55, "#0a1230");
  ball.addColorStop(1, "#02030a");
  pen.fillStyle = ball;
  pen.beginPath();
  pen.arc(x, y, radius, 0, Math.PI * 2);
  pen.fill();
  pen.globalCompositeOperation = "lighter";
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
