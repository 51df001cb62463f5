/** The areas of texts and ships on the screen, so that no text covers another text, the player's ship or a boss. */
import { Vector3, type Vector3Like } from "three";
import { on } from "../../core/moments";
import { visibleShipPosition } from "../../core/scene/space";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

/** In clip space (-1 to 1). Width and height are half sizes. An area that isn't on the screen has an infinite `x`. */
export interface LabelArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

export const createArea = (): LabelArea => ({ x: Number.POSITIVE_INFINITY, y: 0, width: 0, height: 0 });

export const overlap = (a: LabelArea, b: LabelArea) =>
  Math.abs(a.x - b.x) < a.width + b.width && Math.abs(a.y - b.y) < a.height + b.height;

/** Half the sizes of the hulls, in units. */
const SHIP = { width: 1.7, height: 0.9 };
const BOSS = { width: 1.7, height: 1.1 };

/**
 * The height of the pointer above the player's ship in a boss fight, per unit of distance from the camera. The pointer
 * therefore always has the same size on the screen.
 */
export const POINTER_TOP = 0.073;

/** The player's ship with the pointer above it. */
export const ownShip = createArea();
const boss = createArea();
/** The raider names that are visible in this frame. */
export const openNames: LabelArea[] = [];
/** The texts next to the player's ship. */
export const popArea = createArea();

/** Whether a text there would cover the player's ship or a boss. */
export const coversShip = (area: LabelArea) => overlap(area, ownShip) || overlap(area, boss);

export function coversName(area: LabelArea): boolean {
  for (const name of openNames) if (overlap(area, name)) return true;
  return false;
}

const projected = new Vector3();

/** Writes where something is on the screen. `width` and `height` are half its size, in units. */
export function placeArea(area: LabelArea, { x, y, z }: Vector3Like, width: number, height: number): void {
  const { matrixWorldInverse, projectionMatrix } = stage.camera;
  projected.set(x, y, z).applyMatrix4(matrixWorldInverse);
  const distance = Math.max(0.1, -projected.z);
  projected.applyMatrix4(projectionMatrix);
  area.x = projected.x;
  area.y = projected.y;
  area.width = (width * (projectionMatrix.elements[0] as number)) / distance;
  area.height = (height * (projectionMatrix.elements[5] as number)) / distance;
}

on("frame", () => {
  ownShip.x = boss.x = Number.POSITIVE_INFINITY;
  if (!run.gameRunning) return;
  placeArea(ownShip, visibleShipPosition(), SHIP.width, SHIP.height);
  for (const { isBoss, arrivesAt, mesh } of run.enemies) {
    if (!isBoss || arrivesAt !== 0) continue;
    placeArea(boss, mesh.position, BOSS.width, BOSS.height);
    addPointer();
  }
});

function addPointer(): void {
  const top = POINTER_TOP * (stage.camera.projectionMatrix.elements[5] as number);
  const more = Math.max(0, top - ownShip.height) / 2;
  ownShip.y += more;
  ownShip.height += more;
}
