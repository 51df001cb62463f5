/** Paints the sky of a palette: clouds with a bright heart, a far world and stars. */
import { computeDust } from "./dust";
import { css, openCanvas, type Pen, repeatableChance } from "./painting";
import type { SkyPalette } from "./sky-palettes.data";

/** One sky as a picture that wraps round; `fine` skies are twice as large and have more in them. */
export function paintSky(palette: SkyPalette, seed: number, fine: boolean): Pen {
  const [width, height] = fine ? [2048, 1024] : [1024, 512];
  const draw = repeatableChance(seed);
  const pen = openCanvas(width, height);
  paintClouds(pen, lightOfClouds(palette, draw, fine ? 26 : 14), draw);
  paintFarWorld(pen, palette);
  paintStars(pen, palette, draw, fine);
  return pen;
}

/** The light of the clouds changes so slowly that a coarse grid holds it; red, green and blue from 0 to 1. */
const GRID = { width: 256, height: 128 };

function lightOfClouds({ nebulaA, nebulaB, accent }: SkyPalette, draw: () => number, count: number): Float32Array {
  const light = new Float32Array(GRID.width * GRID.height * 3);
  for (let k = 0; k < count; k++) {
    const [x, y] = [draw(), 0.2 + 0.6 * draw()];
    const radius = 0.06 + 0.14 * draw();
    addGlow(light, x, y, radius, k % 2 ? nebulaB : nebulaA, 0.09 + 0.1 * draw());
  }
  addGlow(light, 0.7, 0.38, 0.22, accent, 0.16);
  addGlow(light, 0.7, 0.38, 0.06, accent, 0.18);
  return light;
}

/** A soft round light; place and radius are shares of the sky's width and height. */
function addGlow(light: Float32Array, x: number, y: number, radius: number, color: number, alpha: number): void {
  const reach = radius * GRID.width;
  const [centreX, centreY] = [x * GRID.width, y * GRID.height];
  const channels = [color >> 16, (color >> 8) & 255, color & 255].map((value) => (value / 255) * alpha);
  const bottom = Math.min(GRID.height, Math.ceil(centreY + reach));
  for (let row = Math.max(0, Math.floor(centreY - reach)); row < bottom; row++) {
    for (let column = Math.floor(centreX - reach); column < centreX + reach; column++) {
      const near = 1 - Math.hypot(column - centreX, row - centreY) / reach;
      if (near <= 0) continue;
      const i = (row * GRID.width + ((column + GRID.width) % GRID.width)) * 3;
      const share = near * near * (3 - 2 * near);
      for (let c = 0; c < 3; c++) light[i + c] = (light[i + c] as number) + (channels[c] as number) * share;
    }
  }
}

const DUST = { width: 1024, height: 512 };
let dust: Float32Array | undefined;

/** Lets the light through the dust, over a space that is darkest above and below. */
function paintClouds(pen: Pen, light: Float32Array, draw: () => number): void {
  dust ??= computeDust(DUST.width, DUST.height);
  const { width, height } = pen.canvas;
  const picture = pen.createImageData(width, height);
  const { data } = picture;
  for (let row = 0, i = 0; row < height; row++) {
    const level = 1 - Math.abs((2 * row) / height - 1);
    for (let column = 0; column < width; column++, i += 4) {
      const u = column / width;
      const v = row / height;
      const density = sample(dust, DUST, 1, 0, u, v);
      const passing = 0.16 + 1.5 * density * density + 0.5 * density;
      // A grain of chance hides the steps between two shades.
      const grain = draw() - 0.5;
      data[i] = 255 * (0.008 + 0.012 * level + passing * sample(light, GRID, 3, 0, u, v)) + grain;
      data[i + 1] = 255 * (0.012 + 0.024 * level + passing * sample(light, GRID, 3, 1, u, v)) + grain;
      data[i + 2] = 255 * (0.04 + 0.06 * level + passing * sample(light, GRID, 3, 2, u, v)) + grain;
      data[i + 3] = 255;
    }
  }
  pen.putImageData(picture, 0, 0);
}

/** A value between the points of a grid that wraps round; u and v from 0 to 1. */
function sample(
  grid: Float32Array,
  { width, height }: { width: number; height: number },
  stride: number,
  channel: number,
  u: number,
  v: number,
): number {
  const x = u * width;
  const y = v * height;
  const x0 = Math.floor(x);
  const y0 = Math.floor(y);
  const tx = x - x0;
  const ty = y - y0;
  const x1 = x0 + 1 === width ? 0 : x0 + 1;
  const y1 = y0 + 1 === height ? y0 : y0 + 1;
  const a = grid[(y0 * width + x0) * stride + channel] as number;
  const b = grid[(y0 * width + x1) * stride + channel] as number;
  const c = grid[(y1 * width + x0) * stride + channel] as number;
  const d = grid[(y1 * width + x1) * stride + channel] as number;
  return (a + (b - a) * tx) * (1 - ty) + (c + (d - c) * tx) * ty;
}

function paintFarWorld(pen: Pen, { nebulaA, nebulaB }: SkyPalette): void {
  const { width, height } = pen.canvas;
  const [x, y, radius] = [0.22 * width, 0.36 * height, 0.12 * height];
  const ball = pen.createRadialGradient(x - 0.4 * radius, y - 0.4 * radius, 0.1 * radius, x, y, radius);
  ball.addColorStop(0, css(nebulaB));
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
  light.addColorStop(0, css(color, alpha));
  light.addColorStop(0.25, css(color, 0.4 * alpha));
  light.addColorStop(1, css(color, 0));
  pen.fillStyle = light;
  pen.fillRect(x - radius, y - radius, radius * 2, radius * 2);
}

/** Dim stars only: the sharp ones are points of their own (stars.ts). */
function paintStars(pen: Pen, { starTint }: SkyPalette, draw: () => number, fine: boolean): void {
  const { width, height } = pen.canvas;
  const scatter = (count: number, size: number, sizeSpread: number, alpha: number, alphaSpread: number) => {
    for (let i = 0; i < count; i++) {
      const [x, y] = [draw() * width, draw() * height];
      const side = size + sizeSpread * draw();
      pen.fillStyle = css(starTint, alpha + alphaSpread * draw());
      pen.fillRect(x, y, side, side);
    }
  };
  scatter(fine ? 2400 : 700, 0.6, 0.5, 0.1, 0.4);
  scatter(fine ? 380 : 120, 0.9, 0.5, 0.3, 0.4);
  for (let i = 0; i < (fine ? 40 : 14); i++) {
    paintGlow(pen, draw() * width, draw() * height, 4 + 7 * draw(), starTint, 0.9);
  }
}
