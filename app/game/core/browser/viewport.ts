/** Adapts the camera, the renderer and the CSS variables when the window is resized. */

import { Vector2 } from "three";
import { exposeToConsole } from "../console-names";
import { emit } from "../moments";
import { ops } from "../operations";
import { stage } from "../state/stage";
import { getViewportSize, updateAppViewportVars } from "./runtime-profile";

export function onWindowResize(): void {
  const { renderer } = stage;
  if (!renderer) return;
  updateAppViewportVars();
  ops.applyCameraProfile();
  requestCanvasResize();
  emit("layoutChanged");
}

let isResizeNeeded = false;

/** Call this when the window's size or the pixel ratio has changed. The next frame resizes the canvas. */
export function requestCanvasResize(): void {
  isResizeNeeded = true;
}

const size = new Vector2();

/**
 * Resizes the canvas if it was requested. Returns true if the size has changed. That clears the canvas, so only the
 * main loop calls this, right before it renders.
 */
export function resizeCanvasIfNeeded(): boolean {
  if (!isResizeNeeded) return false;
  isResizeNeeded = false;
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

/** Handles a resize in the next frame, and once more after the last of several events. */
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

/** Phones report their final size some time after the screen was rotated, so this checks four times. */
export function scheduleOrientationResize(): void {
  for (const delay of [80, 240, 480, 800]) window.setTimeout(() => onWindowResize(), delay);
}

exposeToConsole({ onWindowResize });
