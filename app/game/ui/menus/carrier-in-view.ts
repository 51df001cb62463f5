/** While a menu is open the carrier stands beside the words: to the right of them, or above them on an upright screen. */

import { getViewportSize } from "../../core/browser/runtime-profile";
import { stage } from "../../core/state/stage";

/** How far the picture moves, as a share of its width or height. */
const RIGHT = 0.15;
const UP = 0.16;

export function keepCarrierInView(): void {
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
  if (width > height) camera.setViewOffset(width, height, -RIGHT * width, 0, width, height);
  else camera.setViewOffset(width, height, 0, UP * height, width, height);
}
