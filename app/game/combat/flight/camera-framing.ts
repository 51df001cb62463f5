/** Chooses the camera's position for a window size, and moves it back if the deck wouldn't fit on the screen. */
import { PerspectiveCamera, Vector3 } from "three";
import { CAMERA_SETTINGS, type CameraSettings } from "./camera-settings.data";

export const CAMERA_NEAR = 0.1;
export const CAMERA_FAR = 1800;

/** The deck's outline as a superellipse: half its width and length, and its exponent. */
const OUTLINE = { x: 11.8, z: 12.4, power: 3.35, points: 48 };
/** The part of the screen that it must fit into, from −1 to 1. The rest is for the HUD and the thumbs. */
const FRAME = { side: 0.94, bottom: -0.7, top: 0.68 };
const FIT_STEP = 1.04;
const MAX_FIT_STEPS = 50;

/** The framing for a window of this size. */
export function getFullCarrierCameraSettings(width: number, height: number, isMobile: boolean): CameraSettings {
  const aspect = width / Math.max(1, height);
  const { desktop, desktopWide, mobileLandscape, mobilePortrait } = CAMERA_SETTINGS;
  if (isMobile) return fitDeck(aspect < 0.82 ? mobilePortrait : mobileLandscape, aspect);
  return fitDeck(aspect > 1.95 ? desktopWide : desktop, aspect);
}

/** Moves the camera back until the whole outline fits. Only phones and narrow windows need it. */
function fitDeck(settings: CameraSettings, aspect: number): CameraSettings {
  const probe = new PerspectiveCamera(settings.fov, aspect, CAMERA_NEAR, CAMERA_FAR);
  const outline = deckOutline();
  let scale = 1;
  for (let step = 0; step < MAX_FIT_STEPS; step++) {
    probe.position.set(0, settings.y * scale, settings.z * scale);
    probe.lookAt(0, settings.lookY, 0);
    probe.updateMatrixWorld();
    if (outline.every((point) => isFramed(point, probe))) break;
    scale *= FIT_STEP;
  }
  return { ...settings, y: settings.y * scale, z: settings.z * scale };
}

function deckOutline(): Vector3[] {
  const bend = (part: number) => Math.sign(part) * Math.abs(part) ** (2 / OUTLINE.power);
  return Array.from({ length: OUTLINE.points }, (_, i) => {
    const angle = (i / OUTLINE.points) * Math.PI * 2;
    return new Vector3(OUTLINE.x * bend(Math.cos(angle)), 0, OUTLINE.z * bend(Math.sin(angle)));
  });
}

const onScreen = new Vector3();

function isFramed(point: Vector3, camera: PerspectiveCamera): boolean {
  const { x, y, z } = onScreen.copy(point).project(camera);
  return Math.abs(x) <= FRAME.side && y >= FRAME.bottom && y <= FRAME.top && z <= 1;
}
