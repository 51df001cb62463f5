/** Paints a raider's names: letters with a dark rim, to be read before any sky. */
import { CanvasTexture } from "three";
import { cssColour } from "../../../core/browser/css-colour";
import { keepAlive } from "../../../engine/scene/shared-marks";

/** A text in capitals; `weight` and `size` are those of the letters, in the picture's pixels. */
export function nameSign(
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
  // Capitals stand a little above their line's middle.
  const place = [width / 2, height / 2 + 2, width - 12] as const;
  pen.strokeText(text.toUpperCase(), ...place);
  pen.fillText(text.toUpperCase(), ...place);
  return keepAlive(new CanvasTexture(canvas));
}
