/** Paints the textures of the carrier's sides: armour plates, lit windows and running lights. */
import { linearColor } from "../../core/scene/linear-colour";
import { random, randomBetween } from "../../core/values/random";
import { createCanvas, type Pen } from "../../engine/scene/canvas-textures";

/** Four rows of armour panels with random lengths and shades, and a row of dark slots. */
export function paintHullPlates(): Pen {
  const pen = createCanvas(1024, 256);
  pen.fillStyle = "#6b778a";
  pen.fillRect(0, 0, 1024, 256);
  for (let row = 0; row < 4; row++) {
    for (let x = 0; x < 1024; ) {
      const length = Math.min(1024 - x, 32 * Math.ceil(randomBetween(0.5, 5)));
      const tone = random();
      pen.fillStyle =
        tone < 0.5 ? `rgb(10 16 26 / ${0.7 * (0.5 - tone)})` : `rgb(220 235 255 / ${0.24 * (tone - 0.5)})`;
      pen.fillRect(x, row * 64, length, 64);
      pen.fillStyle = "rgb(8 12 20 / 0.55)";
      pen.fillRect(x, row * 64, 1.5, 64);
      x += length;
    }
    pen.fillRect(0, row * 64, 1024, 2);
  }
  for (let i = 0; i < 64; i++) pen.fillRect(i * 16 + 5, 0.62 * 256, 6, 3);
  return pen;
}

const WINDOW = linearColor(0xbfe4ff).getStyle();
const WARM_WINDOW = linearColor(0xffc46b).getStyle();

/** Windows: most are pale blue, some are warm, and a third are dark. The texture holds linear colours. */
export function paintWindows(): Pen {
  const pen = createCanvas(1024, 256);
  pen.fillRect(0, 0, 1024, 256);
  for (const height of [0.12, 0.37, 0.62, 0.87]) {
    for (let i = 0; i < 64; i++) {
      if (random() < 0.35) continue;
      pen.fillStyle = random() < 0.15 ? WARM_WINDOW : WINDOW;
      pen.fillRect(i * 16 + 5, height * 256, 5, 3);
    }
  }
  return pen;
}

/** Dashes that fade out towards the upper and lower edge. */
export function paintRunningLights(): Pen {
  const pen = createCanvas(512, 32);
  pen.fillRect(0, 0, 512, 32);
  const fade = pen.createLinearGradient(0, 0, 0, 32);
  fade.addColorStop(0, "rgb(255 255 255 / 0)");
  fade.addColorStop(0.5, "#fff");
  fade.addColorStop(1, "rgb(255 255 255 / 0)");
  pen.fillStyle = fade;
  for (let i = 0; i < 16; i++) pen.fillRect(i * 32 + 5, 0, 22, 32);
  return pen;
}
