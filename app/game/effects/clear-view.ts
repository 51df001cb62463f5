/**
 * The pilot never loses the own ship: decoration that would lie over its hull thins out there, whoever made it. Shaders
 * that draw such light or smoke multiply what they show by `besideShip()` and take the uniform from `clearView`.
 */
import { Vector3 } from "three";
import { run } from "../core/run";
import { shipSeenAt } from "../core/space";
import { stage } from "../core/stage";

/** Distance from the ship's middle at which all is drawn in full, in radii of its hull as it is counted. */
const REACH = 3.4;
/** Far outside of the picture. */
const NOWHERE = -1e5;

/** Where the ship is seen, in the picture's pixels from its lower left corner, and one by the reach in pixels. */
const ownShip = { value: new Vector3(NOWHERE, NOWHERE, 1) };

export const clearView = { ownShip };

export const CLEAR_VIEW = /* glsl */ `
  uniform vec3 ownShip;

  /** The share that is left of decoration here. */
  float besideShip() {
    return mix(0.25, 1.0, smoothstep(0.45, 1.0, distance(gl_FragCoord.xy, ownShip.xy) * ownShip.z));
  }
`;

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
  ownShip.value.set((place.x * 0.5 + 0.5) * canvas.width, (place.y * 0.5 + 0.5) * canvas.height, 1 / reach);
}
