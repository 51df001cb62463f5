/**
 * Keeps the carrier visible next to the open menu: to its right, or above it on portrait screens. In the ending it is
 * above the text.
 */

import { getViewportSize } from "../../core/browser/runtime-profile";
import { stage } from "../../core/state/stage";

/** Fractions of the window's width and height. */
const SHIFT_RIGHT = 0.15;
const SHIFT_UP = 0.16;

/** Called every frame. */
export function shiftViewForMenu(): void {
  const { camera } = stage;
  if (!camera) return;
  const { classList } = document.documentElement;
  const isOpen = classList.contains("dv-menu-open") && !classList.contains("dv-quickstart");
  const isShifted = camera.view?.enabled ?? false;
  if (!isOpen) {
    if (isShifted) camera.clearViewOffset();
    return;
  }
  const { width, height } = getViewportSize();
  const isBeside = width > height && !classList.contains("dv-ending");
  const x = isBeside ? -SHIFT_RIGHT * width : 0;
  const y = isBeside ? 0 : SHIFT_UP * height;
  const { view } = camera;
  if (isShifted && view?.fullWidth === width && view.fullHeight === height && view.offsetX === x && view.offsetY === y)
    return;
  camera.setViewOffset(width, height, x, y, width, height);
}
