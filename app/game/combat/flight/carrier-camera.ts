/**
 * The camera. In flight it shows the whole carrier from behind and above, follows the ship a little, and shakes with
 * hits. While the menu is open it orbits the carrier.
 */

import { Fog, type Material, type PointsMaterial } from "three";
import { getViewportSize, runtimeProfile } from "../../core/browser/runtime-profile";
import { exposeToConsole } from "../../core/console-names";
import { emit, on } from "../../core/moments";
import { define } from "../../core/operations";
import { run } from "../../core/state/run";
import { comfort, gameplay } from "../../core/state/settings";
import { stage } from "../../core/state/stage";
import { randomBetween } from "../../core/values/random";
import { CAMERA_FAR, CAMERA_NEAR, getFullCarrierCameraSettings } from "./camera-framing";
import { CAMERA_FOLLOW, CAMERA_SETTINGS, type CameraSettings } from "./camera-settings.data";

/** Below this strength a shake is over. */
const MIN_SHAKE = 0.002;
/** Per step: the factor by which a shake fades, and the angle by which the orbit turns. */
const SHAKE_DECAY = 0.88;
const ORBIT_SPEED = 0.0009;
/** At this angle the planet is behind the carrier. The ending keeps it in view. */
const PLANET_ANGLE = 0.2;

declare module "../../core/operations" {
  interface Operations {
    /** Adjusts camera, fog and sky to the window's size. */
    applyCameraProfile(): void;
  }
}

let settings: CameraSettings = CAMERA_SETTINGS.desktop;
/** Whether the scene was rebuilt, which resets fog and sky. */
let framingDue = true;
let orbitAngle = 0;
const follow = { x: 0, z: 0 };

define("applyCameraProfile", applyFullCarrierView);
for (const rebuilt of ["plainDeckBuilt", "sectorShown"] as const) {
  on(rebuilt, () => {
    framingDue = true;
  });
}

function applyFullCarrierView(): void {
  const { camera, scene } = stage;
  if (!camera) return;
  framingDue = false;
  const { width, height } = getViewportSize();
  settings = getFullCarrierCameraSettings(width, height, runtimeProfile.isMobile);

  camera.aspect = width / height;
  camera.near = CAMERA_NEAR;
  camera.far = CAMERA_FAR;
  camera.fov = settings.fov;
  camera.position.set(0, settings.y, settings.z);
  camera.lookAt(0, settings.lookY, 0);
  camera.updateProjectionMatrix();

  if (scene?.fog instanceof Fog) {
    scene.fog.near = settings.fogNear;
    scene.fog.far = settings.fogFar;
  }
  widenSky();
  emit("cameraFramed");
}

/** The camera is so high that the sky has to be larger than it was built. */
function widenSky(): void {
  const { panoramaSky, starField } = stage;
  if (panoramaSky) {
    panoramaSky.scale.setScalar(1.9);
    panoramaSky.position.set(0, 18, 0);
    disableFog(panoramaSky.material as Material);
  }
  if (starField) {
    starField.scale.set(1.8, 1.35, 1.8);
    const material = starField.material as PointsMaterial;
    material.size = 0.14;
    material.opacity = 0.92;
    disableFog(material);
  }
}

function disableFog(material: Material & { fog?: boolean }): void {
  material.depthWrite = false;
  if (material.fog === false) return;
  material.fog = false;
  material.needsUpdate = true;
}

/** Maximum strength with the "reduced" setting. */
const REDUCED_SHAKE = 0.06;

function applyShakeSettings(frameScale: number): void {
  if (comfort.shake === "off") run.cameraShake = 0;
  else if (comfort.shake === "reduced") run.cameraShake = Math.min(REDUCED_SHAKE, run.cameraShake);
  if (gameplay.screenShake < 1) run.cameraShake *= gameplay.screenShake ** frameScale;
}

/**
 * Moves and shakes the camera. Called in every frame, in runs and menus; `frameScale` is the frame's length in steps.
 */
export function updateCameraEffects(now: number, frameScale: number): void {
  applyShakeSettings(frameScale);
  const { camera } = stage;
  if (!camera) return;
  if (framingDue) applyFullCarrierView();
  // While a newcomer's first run is being prepared, the menu is hidden. The camera already shows what the run will show,
  // so that the graphics driver compiles those shaders before the run.
  const { classList } = document.documentElement;
  if (classList.contains("dv-menu-open") && !classList.contains("dv-quickstart")) {
    const isEnding = classList.contains("dv-ending");
    if (isEnding) orbitAngle = PLANET_ANGLE + 0.04 * Math.sin(0.00015 * now);
    else orbitAngle += ORBIT_SPEED * frameScale;
    const distance = isEnding ? 38 : 30;
    const height = isEnding ? 9 : 11 + 1.5 * Math.sin(0.7 * orbitAngle);
    camera.position.set(distance * Math.sin(orbitAngle), height, distance * Math.cos(orbitAngle));
    camera.lookAt(0, 1.5, 0);
    return;
  }
  followShip(frameScale);
  camera.position.set(follow.x, settings.y, follow.z + settings.z);
  const shake = run.cameraShake;
  if (shake > MIN_SHAKE) {
    camera.position.x += randomBetween(-shake, shake);
    camera.position.y += randomBetween(-shake, shake);
    camera.position.z += randomBetween(-shake, shake);
    run.cameraShake = shake * SHAKE_DECAY ** frameScale;
  }
  camera.lookAt(follow.x, settings.lookY, follow.z);
}

function followShip(frameScale: number): void {
  const ship = run.gameRunning && stage.player ? stage.player.position : null;
  const x = ship ? ship.x * CAMERA_FOLLOW.x : 0;
  const z = ship ? ship.z * (ship.z > 0 ? CAMERA_FOLLOW.zNear : CAMERA_FOLLOW.z) : 0;
  const share = 1 - (1 - CAMERA_FOLLOW.smooth) ** frameScale;
  follow.x += (x - follow.x) * share;
  follow.z += (z - follow.z) * share;
}

exposeToConsole({ updateCameraEffects });
