/**
 * Canvas textures for the plain deck: sixteen plates with seams, rivets, scuffs and hazard marks, and the seams' glow.
 */
import { cssColour } from "../../core/browser/css-colour";
import { paintingRandom } from "../../core/values/random";
import { createCanvas, type Pen, toTexture } from "./canvas-textures";

/**
 * Everything is painted on a grid of four by four cells, in layers: plates with rivets, seams,
 * scuffs, hazard marks. Shades, scuffs and marks take their numbers from one `rng` in turn, so one
 * more call early on changes everything after it.
 */
export function paintPlating(side: number, repeat: number, anisotropy: number) {
  const pen = createCanvas(side, side);
  const rng = paintingRandom(90211);
  const cell = side / 4;
  pen.fillStyle = "#c9d2dc";
  pen.fillRect(0, 0, side, side);
  for (let i = 0; i < 16; i++) {
    // Plate 6 is in column 2 and row 1; with a side of 256 its cell starts at (128, 64).
    const [x, y] = [(i % 4) * cell, Math.floor(i / 4) * cell];
    const shade = 190 + Math.floor(46 * rng());
    pen.fillStyle = `rgb(${shade - 8} ${shade} ${shade + 6})`;
    pen.fillRect(x + 2, y + 2, cell - 4, cell - 4);
    pen.strokeStyle = cssColour(0xffffff, 0.35);
    pen.strokeRect(x + 5, y + 5, cell - 10, cell - 10);
    pen.fillStyle = cssColour(0x283442, 0.7);
    for (const [rivetX, rivetY] of [
      [9, 9],
      [cell - 9, 9],
      [9, cell - 9],
      [cell - 9, cell - 9],
    ] as const) {
      pen.beginPath();
      pen.arc(x + rivetX, y + rivetY, 1.6, 0, Math.PI * 2);
      pen.fill();
    }
  }
  // Neighbouring plates leave a gap of 4 pixels, and the seam of 3 fits inside it.
  paintSeams(pen, 3, cssColour(0x080e16, 0.85));
  for (let i = 0; i < (side === 256 ? 110 : 260); i++) {
    pen.fillStyle = cssColour(0x1e2834, 0.05 + 0.12 * rng());
    pen.fillRect(rng() * side, rng() * side, 2 + 26 * rng(), 1 + 2 * rng());
  }
  pen.fillStyle = cssColour(0xffbe28, 0.55);
  for (let i = 0; i < 3; i++) {
    const [x, y] = [Math.floor(4 * rng()) * cell + 12, Math.floor(4 * rng()) * cell + 12];
    for (let dash = 0; dash < 4; dash++) pen.fillRect(x + 8 * dash, y, 4, 3);
  }
  return toTexture(pen, { anisotropy, repeat: [repeat, repeat] });
}

export function paintSeamGlow(side: number, repeat: number) {
  const pen = createCanvas(side, side);
  // A new canvas fills with black, so only the seams stand out.
  pen.fillRect(0, 0, side, side);
  paintSeams(pen, 2, cssColour(0xffffff, 0.32));
  return toTexture(pen, { repeat: [repeat, repeat] });
}

function paintSeams(pen: Pen, width: number, color: string): void {
  const side = pen.canvas.width;
  pen.fillStyle = color;
  // Five lines bound four cells. The first and last lie half outside the canvas, and their visible
  // halves join when the texture repeats.
  for (let i = 0; i <= 4; i++) {
    pen.fillRect((i * side) / 4 - width / 2, 0, width, side);
    pen.fillRect(0, (i * side) / 4 - width / 2, side, width);
  }
}
