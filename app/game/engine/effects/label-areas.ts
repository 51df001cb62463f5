/** The areas of texts on the screen, so that no text covers another. */
import { Vector3 } from "three";
import { stage } from "../../core/state/stage";

/** In clip space (-1 to 1). Width and height are half sizes. */
export interface LabelArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

export const overlap = (a: LabelArea, b: LabelArea) =>
  Math.abs(a.x - b.x) < a.width + b.width && Math.abs(a.y - b.y) < a.height + b.height;

/** The raider names that are visible in this frame. Damage numbers avoid them. */
export const openNames: LabelArea[] = [];

const projected = new Vector3();

/** Writes the position of a point in the scene, and returns its distance from the camera. */
export function placeLabel(area: LabelArea, x: number, y: number, z: number): number {
  projected.set(x, y, z).applyMatrix4(stage.camera.matrixWorldInverse);
  const distance = Math.max(0.1, -projected.z);
  projected.applyMatrix4(stage.camera.projectionMatrix);
  area.x = projected.x;
  area.y = projected.y;
  return distance;
}
