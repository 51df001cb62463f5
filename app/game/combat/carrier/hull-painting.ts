/** Paints what covers the carrier's sides: armour plates, lit windows and the running lights of the rim. */
import { random, randomBetween } from "../../core/values/random";
import { openCanvas, type Pen } from "../../engine/scene/painting";

/** Armour in four rows of panels, each of its own length and shade, and a row of dark slots. */
export function paintHullPlates(): Pen {
  const pen = openCanvas(1024, 256);
  pen.fillStyle = "#6b778a";
  pen.fillRect(0, 0, 1024, 256);
  for (let row = 0; row < 4; row++) {
    for (let x = 0; x < 1024; ) {
      const long = Math.min(1024 - x, 32 * Math.ceil(randomBetween(0.5, 5)));
      const tone = random();
      pen.fillStyle =
        tone < 0.5 ? `rgb(10 16 26 / ${0.7 * (0.5 - tone)})` : `rgb(220 235 255 / ${0.24 * (tone - 0.5)})`;
      pen.fillRect(x, row * 64, long, 64);
      pen.fillStyle = "rgb(8 12 20 / 0.55)";
      pen.fillRect(x, row * 64, 1.5, 64);
      x += long;
    }
    pen.fillRect(0, row * 64, 1024, 2);
  }
  for (let i = 0; i < 64; i++) pen.fillRect(i * 16 + 5, 0.62 * 256, 6, 3);
  return pen;
}

/** Windows of the decks below: most lit pale blue, some warm, some dark. */
export function paintWindows(): Pen {
  const pen = openCanvas(1024, 256);
  pen.fillRect(0, 0, 1024, 256);
  for (const height of [0.12, 0.37, 0.62, 0.87]) {
    for (let i = 0; i < 64; i++) {
      if (random() < 0.35) continue;
      pen.fillStyle = random() < 0.15 ? "#ffc46b" : "#bfe4ff";
      pen.fillRect(i * 16 + 5, height * 256, 5, 3);
    }
  }
  return pen;
}

/** Dashes that fade towards both edges of the band. */
export function paintRunningLights(): Pen {
  const pen = openCanvas(512, 32);
  pen.fillRect(0, 0, 512, 32);
  const fade = pen.createLinearGradient(0, 0, 0, 32);
  fade.addColorStop(0, "rgb(255 255 255 / 0)");
  fade.addColorStop(0.5, "#fff");
  fade.addColorStop(1, "rgb(255 255 255 / 0)");
  pen.fillStyle = fade;
  for (let i = 0; i < 16; i++) pen.fillRect(i * 32 + 5, 0, 22, 32);
  return pen;
}
