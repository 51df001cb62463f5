/**
 * The pilot never loses the own ship: decoration that would lie over its hull thins out there, whoever made it. Shaders
 * that draw such light or smoke multiply what they show by `besideShip()` and take the uniform from `clearView`; names
 * and numbers in the scene pass their material through `givingWay`.
 */
import { type SpriteMaterial, Vector3, type WebGLProgramParametersWithUniforms } from "three";
import { shipSeenAt } from "../../core/scene/space";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

/** Distance from the ship's middle at which all is drawn in full, in radii of its hull as it is counted. */
const REACH = 3.4;
/** Far outside of the picture. */
const NOWHERE = -1e5;

/** Where the ship is seen, in the picture's pixels from its lower left corner, and one by the reach in pixels. */
const ownShip = { value: new Vector3(NOWHERE, NOWHERE, 1) };

export const clearView = { ownShip };
/** For what must be seen right beside the ship, too: shots and coins. */
export const fullView = { ownShip: { value: new Vector3(NOWHERE, NOWHERE, 1) } };

/** The same as shares of the window's width and height, from its upper left corner. Outside of runs it stays where it was. */
export const shipInWindow = { x: 0.5, y: 0.5 };

export const CLEAR_VIEW = /* glsl */ `
  uniform vec3 ownShip;

  /** The share that is left of decoration here. */
  float besideShip() {
    return mix(0.18, 1.0, smoothstep(0.5, 1.0, distance(gl_FragCoord.xy, ownShip.xy) * ownShip.z));
  }
`;

function thinOut(shader: WebGLProgramParametersWithUniforms): void {
  shader.uniforms.ownShip = ownShip;
  shader.fragmentShader = shader.fragmentShader
    .replace("void main() {", `${CLEAR_VIEW}\n$&`)
    .replace("#include <opaque_fragment>", "diffuseColor.a *= besideShip();\n$&");
}

export function givingWay(material: SpriteMaterial): SpriteMaterial {
  material.onBeforeCompile = thinOut;
  return material;
}

const place = new Vector3();

/** Finds the ship in the next picture. Its breakup is seen in full, and so are ships in the hangar. */
export function keepShipInView(hullRadius: number): void {
  const { camera, canvas } = stage;
  if (!run.gameRunning) {
    ownShip.value.set(NOWHERE, NOWHERE, 1);
    return;
  }
  place.copy(shipSeenAt()).applyMatrix4(camera.matrixWorldInverse);
  const pixelsPerUnit = (camera.projectionMatrix.elements[5] as number) * canvas.height * 0.5;
  const reach = (REACH * hullRadius * pixelsPerUnit) / Math.max(0.1, -place.z);
  place.applyMatrix4(camera.projectionMatrix);
  shipInWindow.x = 0.5 + place.x / 2;
  shipInWindow.y = 0.5 - place.y / 2;
  ownShip.value.set(shipInWindow.x * canvas.width, (1 - shipInWindow.y) * canvas.height, 1 / reach);
}
