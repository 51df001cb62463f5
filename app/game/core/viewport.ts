/** Keeps camera, renderer and style sheets in step with the window. */
import { Vector2 } from "three";
import { define, ops } from "./operations";
import { getViewportSize, updateAppViewportVars } from "./runtime-profile";
import { stage } from "./stage";

declare module "./operations" {
  interface Operations {
    /** Brings page, camera and renderer to the window's size. */
    onWindowResize(): void;
  }
}

define("onWindowResize", () => {
  const { renderer } = stage;
  if (!renderer) return;
  updateAppViewportVars();
  ops.applyCameraProfile();
  fitCanvas();
});

const size = new Vector2();

/** Gives the canvas the window's size in the present sharpness. Each change empties it until the next frame. */
export function fitCanvas(): void {
  const { renderer } = stage;
  const { width, height } = getViewportSize();
  const ratio = ops.getRenderPixelRatio();
  if (renderer.getPixelRatio() !== ratio) renderer.setPixelRatio(ratio);
  renderer.getSize(size);
  if (size.x !== width || size.y !== height) renderer.setSize(width, height);
}

let resizeFrame = 0;
let resizeTimer = 0;

/** One refresh on the next frame and one after the last event of a burst. */
export function scheduleViewportResize(): void {
  cancelAnimationFrame(resizeFrame);
  resizeFrame = requestAnimationFrame(() => {
    resizeFrame = 0;
    ops.onWindowResize();
  });
  window.clearTimeout(resizeTimer);
  resizeTimer = window.setTimeout(() => {
    resizeTimer = 0;
    ops.onWindowResize();
  }, 240);
}

/** Phones report their final size late, so a turned screen is refreshed four times. */
export function scheduleOrientationResize(): void {
  for (const delay of [80, 240, 480, 800]) window.setTimeout(() => ops.onWindowResize(), delay);
}
