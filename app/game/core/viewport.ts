/** Keeps camera, renderer and style sheets in step with the window. */
import { define, ops } from "./operations";
import { getViewportSize, runtimeProfile, updateAppViewportVars } from "./runtime-profile";
import { stage } from "./stage";

declare module "./operations" {
  interface Operations {
    /** Sets the camera's shape and framing for the present window. */
    applyCameraProfile(): void;
    /** Brings page, camera and renderer to the window's size. */
    onWindowResize(): void;
  }
}

define("applyCameraProfile", () => {
  const { camera } = stage;
  if (!camera) return;
  const { width, height } = getViewportSize();
  camera.aspect = width / height;
  const framing = !runtimeProfile.isMobile
    ? { fov: 70, height: 6.5, distance: 9 }
    : camera.aspect < 0.82
      ? { fov: 80, height: 9.4, distance: 14.2 }
      : { fov: 74, height: 7.5, distance: 11.2 };
  camera.fov = framing.fov;
  camera.position.set(0, framing.height, framing.distance);
  camera.updateProjectionMatrix();
  camera.lookAt(0, 0, 0);
});

define("onWindowResize", () => {
  const { renderer } = stage;
  if (!renderer) return;
  updateAppViewportVars();
  ops.applyCameraProfile();
  renderer.setPixelRatio(ops.getRenderPixelRatio());
  const { width, height } = getViewportSize();
  renderer.setSize(width, height);
});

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
