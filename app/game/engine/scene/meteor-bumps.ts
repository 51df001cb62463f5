/** The pits and craters that all plain meteors share, painted once as a relief. */
import type { Texture } from "three";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";
import { repeatableChance } from "../../core/values/random";
import { finishTexture, openCanvas, type Pen } from "./painting";

const SIDE = 256;
/** Its own chance: it may be painted in the middle of a run, which goes on as it would have. */
const random = repeatableChance(256);
const randomBetween = (least: number, most: number) => least + (most - least) * random();

/** The bumps of a meteor's surface; null where nothing can be painted. */
export function getVirizaSurfaceBumpTexture(): Texture | null {
  if (stage.virizaSurfaceBumpTexture) return stage.virizaSurfaceBumpTexture;
  let pen: Pen;
  try {
    pen = openCanvas(SIDE, SIDE);
  } catch {
    return null;
  }
  pen.fillStyle = "#777";
  pen.fillRect(0, 0, SIDE, SIDE);
  for (let i = 0; i < 720; i++) {
    const grey = Math.round(randomBetween(78, 190));
    pen.fillStyle = `rgb(${grey} ${grey} ${grey} / ${randomBetween(0.08, 0.4)})`;
    disc(pen, random() * SIDE, random() * SIDE, randomBetween(0.35, 3.15));
  }
  for (let i = 0; i < 22; i++) {
    const [x, y, radius] = [random() * SIDE, random() * SIDE, randomBetween(5, 22)];
    const crater = pen.createRadialGradient(x, y, 0.22 * radius, x, y, radius);
    crater.addColorStop(0, "rgb(38 38 38 / 0.66)");
    crater.addColorStop(0.72, "rgb(95 95 95 / 0.28)");
    crater.addColorStop(1, "rgb(220 220 220 / 0.48)");
    pen.fillStyle = crater;
    disc(pen, x, y, radius);
  }
  const anisotropy = Math.min(4, ops.getQualityPreset().worldAnisotropy);
  stage.virizaSurfaceBumpTexture = finishTexture(pen, { anisotropy, repeat: [1, 1], data: true });
  return stage.virizaSurfaceBumpTexture;
}

function disc(pen: Pen, x: number, y: number, radius: number): void {
  pen.beginPath();
  pen.arc(x, y, radius, 0, Math.PI * 2);
  pen.fill();
}

exposeToConsole({ getVirizaSurfaceBumpTexture });
