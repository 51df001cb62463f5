/**
 * Keeps the player's ship and the boss visible: effects, smoke and labels fade out where they would cover them. Shaders
 * include `SHIP_FADE`, multiply their opacity by `besideShip()` and use `shipFadeUniforms`.
 * Sprites and unlit meshes pass their material through `fadeOverShip`. Solid things become translucent as a whole, see
 * `opacityInFront`.
 */
import { type MeshBasicMaterial, type SpriteMaterial, Vector3, type WebGLProgramParametersWithUniforms } from "three";
import { visibleShipPosition } from "../../core/scene/space";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { clamp01, smoothstep } from "../../core/values/math";

/** Distance from the ship at which effects are fully opaque again, in radii of its collider. */
const FADE_RADIUS = 3.4;
/** The same for a boss, in units: its collider is much smaller than its hull. */
const BOSS_FADE = 2.8;
/** A position far off the screen, which turns the fade off. */
const OFF_SCREEN = -1e5;

const offScreen = () => ({ value: new Vector3(OFF_SCREEN, OFF_SCREEN, 1) });
/** x and y: a ship's position in framebuffer pixels from the lower left corner. z: 1 / fade radius in pixels. */
const ownShip = offScreen();
const bossShip = offScreen();

/** Distances from the camera, in units. */
let ownDistance = 0;
let bossDistance = 0;

export const shipFadeUniforms = { ownShip, bossShip };
/** For things that must stay visible over both ships, such as shots and coins. */
export const noFadeUniforms = { ownShip: offScreen(), bossShip: offScreen() };

/**
 * The ship's position as a fraction of the window's width and height, from the upper left corner. It isn't updated
 * between runs.
 */
export const shipOnScreen = { x: 0.5, y: 0.5 };

export const SHIP_FADE = /* glsl */ `
  uniform vec3 ownShip;
  uniform vec3 bossShip;

  /** The opacity of effects at this pixel, as a factor. */
  float besideShip() {
    float own = distance(gl_FragCoord.xy, ownShip.xy) * ownShip.z;
    float boss = distance(gl_FragCoord.xy, bossShip.xy) * bossShip.z;
    return mix(0.18, 1.0, smoothstep(0.5, 1.0, min(own, boss)));
  }
`;

function addFade(shader: WebGLProgramParametersWithUniforms): void {
  Object.assign(shader.uniforms, shipFadeUniforms);
  shader.fragmentShader = shader.fragmentShader
    .replace("void main() {", `${SHIP_FADE}\n$&`)
    .replace("#include <opaque_fragment>", "diffuseColor.a *= besideShip();\n$&");
}

export function fadeOverShip<T extends SpriteMaterial | MeshBasicMaterial>(material: T): T {
  material.onBeforeCompile = addFade;
  return material;
}

const position = new Vector3();

/**
 * Writes where a ship is on the screen, and leaves that place in `position`, in clip space. Returns its distance from the
 * camera.
 */
function findOnScreen({ value }: typeof ownShip, at: Vector3, fadeRadius: number): number {
  const { camera, canvas } = stage;
  position.copy(at).applyMatrix4(camera.matrixWorldInverse);
  const pixelsPerUnit = (camera.projectionMatrix.elements[5] as number) * canvas.height * 0.5;
  const shipDistance = Math.max(0.1, -position.z);
  const fadePixels = (fadeRadius * pixelsPerUnit) / shipDistance;
  position.applyMatrix4(camera.projectionMatrix);
  value.set((0.5 + position.x / 2) * canvas.width, (0.5 + position.y / 2) * canvas.height, 1 / fadePixels);
  return shipDistance;
}

const thing = offScreen();

/** The opacity of a solid round thing: low while a ship is behind it, and full again when it comes down to the ship. */
export function opacityInFront(center: Vector3, radius: number): number {
  const distance = findOnScreen(thing, center, radius);
  const cover = Math.max(coverOf(ownShip, ownDistance - distance), coverOf(bossShip, bossDistance - distance));
  return 1 - 0.8 * smoothstep(cover);
}

/** How far the thing covers a ship that is `behind` units further away, from 0 to 1. */
function coverOf({ value: ship }: typeof ownShip, behind: number): number {
  const { x, y, z } = thing.value;
  const gap = (Math.hypot(x - ship.x, y - ship.y) - 1 / z) * ship.z;
  return clamp01(behind / 2) * clamp01((0.8 - gap) / 0.5);
}

/**
 * Finds both ships on the screen for the next frame. Between runs nothing fades: not over the ship's breakup, nor in the
 * hangar.
 */
export function updateShipFade(shipRadius: number): void {
  ownShip.value.set(OFF_SCREEN, OFF_SCREEN, 1);
  bossShip.value.copy(ownShip.value);
  if (!run.gameRunning) return;
  for (const { isBoss, arrivesAt, mesh } of run.enemies) {
    if (isBoss && arrivesAt === 0) bossDistance = findOnScreen(bossShip, mesh.position, BOSS_FADE);
  }
  ownDistance = findOnScreen(ownShip, visibleShipPosition(), FADE_RADIUS * shipRadius);
  shipOnScreen.x = 0.5 + position.x / 2;
  shipOnScreen.y = 0.5 - position.y / 2;
}
