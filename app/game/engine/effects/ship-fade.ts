/**
 * Keeps the player's ship and the boss visible: effects, smoke and labels fade out where they would cover them. Shaders
 * include `SHIP_FADE`, multiply their opacity by `besideShip()` and use `shipFadeUniforms`.
 * Sprites and unlit meshes pass their material through `fadeOverShip`. Solid things use `SHIP_WINDOW`.
 */
import {
  type MeshBasicMaterial,
  type SpriteMaterial,
  Vector2,
  Vector3,
  type WebGLProgramParametersWithUniforms,
} from "three";
import { visibleShipPosition } from "../../core/scene/space";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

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

/** Distances of both ships from the camera. */
const shipDistances = { value: new Vector2() };

export const shipFadeUniforms = { ownShip, bossShip };
export const shipWindowUniforms = { ownShip, bossShip, shipDistances };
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

/** For shaders of solid things: discard the pixel if `hidesShip(normal, viewPosition)`. */
export const SHIP_WINDOW = /* glsl */ `
  uniform vec3 ownShip;
  uniform vec3 bossShip;
  uniform vec2 shipDistances;

  float window(vec3 ship, float shipDistance) {
    float isInFront = step(1.0 / gl_FragCoord.w, shipDistance);
    return isInFront * (1.0 - smoothstep(0.7, 1.0, distance(gl_FragCoord.xy, ship.xy) * ship.z));
  }

  /** In front of a ship only its outline stays, so that both are visible. */
  bool hidesShip(vec3 normal, vec3 viewPosition) {
    float grain = fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584))));
    float inside = smoothstep(0.1, 0.35, abs(dot(normalize(normal), normalize(viewPosition))));
    return inside * max(window(ownShip, shipDistances.x), window(bossShip, shipDistances.y)) > grain;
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

/**
 * Finds both ships on the screen for the next frame. Between runs nothing fades: not over the ship's breakup, nor in the
 * hangar.
 */
export function updateShipFade(shipRadius: number): void {
  ownShip.value.set(OFF_SCREEN, OFF_SCREEN, 1);
  bossShip.value.copy(ownShip.value);
  if (!run.gameRunning) return;
  for (const { isBoss, arrivesAt, mesh } of run.enemies) {
    if (isBoss && arrivesAt === 0) shipDistances.value.y = findOnScreen(bossShip, mesh.position, BOSS_FADE);
  }
  shipDistances.value.x = findOnScreen(ownShip, visibleShipPosition(), FADE_RADIUS * shipRadius);
  shipOnScreen.x = 0.5 + position.x / 2;
  shipOnScreen.y = 0.5 - position.y / 2;
}
