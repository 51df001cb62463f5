/** Draws the Cargo Escort: the drone, its route across the deck, and the circle in which meteors damage it. */
import {
  BoxGeometry,
  Color,
  CylinderGeometry,
  Matrix4,
  MeshStandardMaterial,
  SphereGeometry,
  Vector3,
  type Vector3Like,
} from "three";
import { drawBeam, drawBillboard, drawDisc } from "../../engine/effects/light-shapes";
import { MeshBatch } from "../../engine/effects/mesh-batch";
import { mergeWithVertexColors } from "../../engine/effects/vertex-colors";

const HULL = 0xd9dee8;
const AMBER = 0xffb02e;
const YELLOW = 0xffd166;
const RED = 0xff4040;
const GREEN = 0x7dff9a;
const CYAN = 0x49f5ff;
const SCALE = new Vector3(1.15, 1.15, 1.15);
/** Height of the markings over the deck. */
const MARKING_HEIGHT = 0.24;
/** Length of the dashes of the route, and of the gaps between them. */
const DASH = 0.5;
const GAP = 0.35;
/** The ring texture's line is at this fraction of its radius. */
const RING_LINE = 0.9;

// The drone's nose points along z.
const endCap = (z: number) => new SphereGeometry(0.42, 20, 12).scale(1, 1, 0.55).translate(0, 0, z);
const shape = mergeWithVertexColors(
  [new CylinderGeometry(0.42, 0.42, 1.5, 20).rotateX(Math.PI / 2), HULL],
  [endCap(-0.75), HULL],
  [endCap(0.75), HULL],
  [new CylinderGeometry(0.44, 0.44, 0.3, 20).rotateX(Math.PI / 2), AMBER],
  [new BoxGeometry(0.6, 0.35, 0.9).translate(0, 0.45, 0), AMBER],
);
const metal = new MeshStandardMaterial({ vertexColors: true, metalness: 0.45, roughness: 0.4, emissive: 0x0c0c10 });
const bodies = new MeshBatch("missionCargo", shape, metal, 1);

const UP = new Vector3(0, 1, 0);
// Reused in every frame.
const matrix = new Matrix4();
const point = new Vector3();
const endPoint = new Vector3();
const tint = new Color();

/** A point on the drone, in world coordinates. */
const onDrone = (x: number, y: number, z: number) => point.set(x, y, z).applyMatrix4(matrix);

/** `hitFlash` fades from 1 to 0 after a hit. */
export function drawCargo(position: Vector3, to: Vector3, hitFlash: number, time: number): void {
  endPoint.copy(to).setY(position.y);
  matrix.lookAt(endPoint, position, UP).scale(SCALE).setPosition(position);
  bodies.write(matrix, tint.setRGB(1 + 2 * hitFlash, 1 - 0.7 * hitFlash, 1 - 0.7 * hitFlash));
  for (const x of [-0.35, 0.35]) drawBillboard("glow", onDrone(x, 0, -1.05), 0.5 + 0.15 * Math.random(), CYAN, 0.9);
  drawBillboard("glow", onDrone(0, 0.75, 0), 0.5, YELLOW, Math.sin(0.012 * time) > 0 ? 1 : 0.25);
}

const onDeck = ({ x, z }: Vector3Like) => point.set(x, MARKING_HEIGHT, z);

export function drawRoute(
  from: Vector3,
  to: Vector3,
  position: Vector3,
  dangerRadius: number,
  hitFlash: number,
  time: number,
): void {
  const length = from.distanceTo(to);
  for (let start = 0; start + DASH < length; start += DASH + GAP) {
    point.lerpVectors(from, to, start / length).setY(MARKING_HEIGHT);
    endPoint.lerpVectors(from, to, (start + DASH) / length).setY(MARKING_HEIGHT);
    drawBeam("beam", point, endPoint, 0.06, YELLOW, 0.7, 0.7);
  }
  drawDisc("ring", onDeck(to), 1.1 / RING_LINE, GREEN, 0.45 + 0.3 * Math.sin(0.008 * time));
  const opacity = 0.4 + 0.25 * Math.sin(0.006 * time) + 0.4 * hitFlash;
  drawDisc("ring", onDeck(position), dangerRadius / RING_LINE, hitFlash > 0 ? RED : YELLOW, opacity);
}
