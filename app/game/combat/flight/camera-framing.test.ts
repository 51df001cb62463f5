import { expect, test } from "vitest";
import { getFullCarrierCameraSettings } from "./camera-framing";

test.each([
  // Desktop windows: normal, exactly at the limit of "wide", beyond it, portrait, and too narrow for the deck.
  { width: 1920, height: 1080, isMobile: false, fov: 66, y: 17.6 },
  { width: 1950, height: 1000, isMobile: false, fov: 66, y: 17.6 },
  { width: 2560, height: 1080, isMobile: false, fov: 63, y: 17 },
  { width: 820, height: 1000, isMobile: false, fov: 66, y: 17.6 },
  { width: 390, height: 844, isMobile: false, fov: 66, y: 17.6 * 1.04 ** 13 },
  // On phones the camera moves back in steps of 4 % until the deck fits.
  { width: 844, height: 390, isMobile: true, fov: 58, y: 11.8 * 1.04 ** 11 },
  { width: 390, height: 844, isMobile: true, fov: 70, y: 15 * 1.04 ** 14 },
  { width: 820, height: 1000, isMobile: true, fov: 58, y: 11.8 * 1.04 ** 13 },
])("$width × $height, phone: $isMobile", ({ width, height, isMobile, fov, y }) => {
  const settings = getFullCarrierCameraSettings(width, height, isMobile);
  expect(settings.fov).toBe(fov);
  expect(settings.y).toBeCloseTo(y);
});
