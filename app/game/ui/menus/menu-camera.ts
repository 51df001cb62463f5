/** Keeps the carrier visible next to the open menu: to its right, or above it on portrait screens. */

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
  if (isShifted && camera.view?.fullWidth === width && camera.view.fullHeight === height) return;
  if (width > height) camera.setViewOffset(width, height, -SHIFT_RIGHT * width, 0, width, height);
  else camera.setViewOffset(width, height, 0, SHIFT_UP * height, width, height);
}
