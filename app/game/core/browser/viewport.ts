/** Keeps camera, renderer and style sheets in step with the window. */

import { Vector2 } from "three";
import { exposeToConsole } from "../console-names";
import { emit } from "../moments";
import { ops } from "../operations";
import { stage } from "../state/stage";
import { getViewportSize, updateAppViewportVars } from "./runtime-profile";

/** Brings page, camera and renderer to the window's size. */
export function onWindowResize(): void {
  const { renderer } = stage;
  if (!renderer) return;
  updateAppViewportVars();
  ops.applyCameraProfile();
  refitCanvas();
  emit("layoutChanged");
}

let isFitDue = false;

/** Whoever changes the window's size or the picture's sharpness says so here; the next frame acts on it. */
export function refitCanvas(): void {
  isFitDue = true;
}

const size = new Vector2();

/**
 * Gives the canvas the window's size in the present sharpness, if that may have changed. A change empties the canvas:
 * only the frame loop calls this, right before it draws. True when there is a picture to draw anew.
 */
export function fitCanvas(): boolean {
  if (!isFitDue) return false;
  isFitDue = false;
  const { renderer } = stage;
  const { width, height } = getViewportSize();
  const ratio = ops.getRenderPixelRatio();
  renderer.getSize(size);
  if (renderer.getPixelRatio() === ratio && size.x === width && size.y === height) return false;
  renderer.setPixelRatio(ratio);
  renderer.setSize(width, height);
  return true;
}

let resizeFrame = 0;
let resizeTimer = 0;

/** One refresh on the next frame and one after the last event of a burst. */
export function scheduleViewportResize(): void {
  cancelAnimationFrame(resizeFrame);
  resizeFrame = requestAnimationFrame(() => {
    resizeFrame = 0;
    onWindowResize();
  });
  window.clearTimeout(resizeTimer);
  resizeTimer = window.setTimeout(() => {
    resizeTimer = 0;
    onWindowResize();
  }, 240);
}

/** Phones report their final size late, so a turned screen is refreshed four times. */
export function scheduleOrientationResize(): void {
  for (const delay of [80, 240, 480, 800]) window.setTimeout(() => onWindowResize(), delay);
}

exposeToConsole({ onWindowResize });
