import { CanvasTexture } from "three";
import { cssColour } from "../../../core/browser/css-colour";
import { keepAlive } from "../../../engine/scene/shared-resources";

/**
 * Draws a raider's name in capitals, with a dark outline so that it is readable against any background. `weight` and
 * `size` are those of the font, the size in pixels.
 */
export function createNameTexture(
  text: string,
  color: number,
  [width, height]: readonly [number, number],
  [weight, size]: readonly [number, number],
): CanvasTexture {
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const pen = canvas.getContext("2d") as CanvasRenderingContext2D;
  pen.font = `${weight} ${size}px Tektur, system-ui, sans-serif`;
  pen.textAlign = "center";
  pen.textBaseline = "middle";
  pen.lineJoin = "round";
  pen.lineWidth = 8;
  pen.strokeStyle = "rgb(0 0 0 / 0.85)";
  pen.fillStyle = cssColour(color);
  // Capitals sit slightly above the middle of the line.
  const position = [width / 2, height / 2 + 2, width - 12] as const;
  pen.strokeText(text.toUpperCase(), ...position);
  pen.fillText(text.toUpperCase(), ...position);
  return keepAlive(new CanvasTexture(canvas));
}
