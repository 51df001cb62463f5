/**
 * Keeps the player's ship visible: effects, smoke and labels fade out where they would cover it. Shaders include
 * `SHIP_FADE`, multiply their opacity by `besideShip()` and use `shipFadeUniforms`. Sprites pass their material through
 * `fadeOverShip`.
 */
import { type SpriteMaterial, Vector3, type WebGLProgramParametersWithUniforms } from "three";
import { visibleShipPosition } from "../../core/scene/space";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

/** Distance from the ship at which effects are fully opaque again, in radii of its collider. */
const FADE_RADIUS = 3.4;
/** A position far off the screen, which turns the fade off. */
const OFF_SCREEN = -1e5;

/** x and y: the ship's position in framebuffer pixels from the lower left corner. z: 1 / fade radius in pixels. */
const ownShip = { value: new Vector3(OFF_SCREEN, OFF_SCREEN, 1) };

export const shipFadeUniforms = { ownShip };
/** For things that must stay visible over the ship: shots and coins. */
export const noFadeUniforms = { ownShip: { value: new Vector3(OFF_SCREEN, OFF_SCREEN, 1) } };

/**
 * The ship's position as a fraction of the window's width and height, from the upper left corner. Not updated between
 * runs.
 */
export const shipOnScreen = { x: 0.5, y: 0.5 };

export const SHIP_FADE = /* glsl */ `
  uniform vec3 ownShip;

  /** The share that is left of decoration here. */
  float besideShip() {
    return mix(0.18, 1.0, smoothstep(0.5, 1.0, distance(gl_FragCoord.xy, ownShip.xy) * ownShip.z));
  }
`;

function addFade(shader: WebGLProgramParametersWithUniforms): void {
  shader.uniforms.ownShip = ownShip;
  shader.fragmentShader = shader.fragmentShader
    .replace("void main() {", `${SHIP_FADE}\n$&`)
    .replace("#include <opaque_fragment>", "diffuseColor.a *= besideShip();\n$&");
}

export function fadeOverShip(material: SpriteMaterial): SpriteMaterial {
  material.onBeforeCompile = addFade;
  return material;
}

const position = new Vector3();

/**
 * Finds the ship on the screen for the next frame. Between runs nothing fades: not over its breakup, nor in the hangar.
 */
export function updateShipFade(shipRadius: number): void {
  const { camera, canvas } = stage;
  if (!run.gameRunning) {
    ownShip.value.set(OFF_SCREEN, OFF_SCREEN, 1);
    return;
  }
  position.copy(visibleShipPosition()).applyMatrix4(camera.matrixWorldInverse);
  const pixelsPerUnit = (camera.projectionMatrix.elements[5] as number) * canvas.height * 0.5;
  const fadePixels = (FADE_RADIUS * shipRadius * pixelsPerUnit) / Math.max(0.1, -position.z);
  position.applyMatrix4(camera.projectionMatrix);
  shipOnScreen.x = 0.5 + position.x / 2;
  shipOnScreen.y = 0.5 - position.y / 2;
  ownShip.value.set(shipOnScreen.x * canvas.width, (1 - shipOnScreen.y) * canvas.height, 1 / fadePixels);
}
