/** The bump map with pits and craters that all plain meteors share. */
import type { Texture } from "three";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";
import { paintingRandom } from "../../core/values/random";
import { createCanvas, type Pen, toTexture } from "./canvas-textures";

const SIZE = 256;
/** Not the game's `random()`: the texture may be painted during a run, which must not change how the run plays out. */
const random = paintingRandom(256);
const randomBetween = (min: number, max: number) => min + (max - min) * random();

/** The bump map; null if the browser can't create a canvas. */
export function getVirizaSurfaceBumpTexture(): Texture | null {
  if (stage.virizaSurfaceBumpTexture) return stage.virizaSurfaceBumpTexture;
  let pen: Pen;
  try {
    pen = createCanvas(SIZE, SIZE);
  } catch {
    return null;
  }
  pen.fillStyle = "#777";
  pen.fillRect(0, 0, SIZE, SIZE);
  for (let i = 0; i < 720; i++) {
    const grey = Math.round(randomBetween(78, 190));
    pen.fillStyle = `rgb(${grey} ${grey} ${grey} / ${randomBetween(0.08, 0.4)})`;
    disc(pen, random() * SIZE, random() * SIZE, randomBetween(0.35, 3.15));
  }
  for (let i = 0; i < 22; i++) {
    const [x, y, radius] = [random() * SIZE, random() * SIZE, randomBetween(5, 22)];
    const crater = pen.createRadialGradient(x, y, 0.22 * radius, x, y, radius);
    crater.addColorStop(0, "rgb(38 38 38 / 0.66)");
    crater.addColorStop(0.72, "rgb(95 95 95 / 0.28)");
    crater.addColorStop(1, "rgb(220 220 220 / 0.48)");
    pen.fillStyle = crater;
    disc(pen, x, y, radius);
  }
  const anisotropy = Math.min(4, ops.getQualityPreset().worldAnisotropy);
  stage.virizaSurfaceBumpTexture = toTexture(pen, { anisotropy, repeat: [1, 1], data: true });
  return stage.virizaSurfaceBumpTexture;
}

function disc(pen: Pen, x: number, y: number, radius: number): void {
  pen.beginPath();
  pen.arc(x, y, radius, 0, Math.PI * 2);
  pen.fill();
}

exposeToConsole({ getVirizaSurfaceBumpTexture });
