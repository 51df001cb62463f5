/** What is seen of a Cargo Escort: the drone with its lights, its way over the deck, and where a strike would hurt it. */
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
import { BodyBatch } from "../../engine/effects/body-batch";
import { draw, face, lay } from "../../engine/effects/lights";
import { paintedShape } from "../../engine/effects/painted-shape";

const HULL = 0xd9dee8;
const AMBER = 0xffb02e;
const YELLOW = 0xffd166;
const RED = 0xff4040;
const GREEN = 0x7dff9a;
const CYAN = 0x49f5ff;
const SIZE = new Vector3(1.15, 1.15, 1.15);
/** Heights over the deck of what is marked on it. */
const MARK = 0.24;
const DASH = 0.5;
const GAP = 0.35;
/** A drawn ring's line lies this share of its size from its middle. */
const RING_LINE = 0.9;

/** Its nose points along z. */
const end = (z: number) => new SphereGeometry(0.42, 20, 12).scale(1, 1, 0.55).translate(0, 0, z);
const shape = paintedShape(
  [new CylinderGeometry(0.42, 0.42, 1.5, 20).rotateX(Math.PI / 2), HULL],
  [end(-0.75), HULL],
  [end(0.75), HULL],
  [new CylinderGeometry(0.44, 0.44, 0.3, 20).rotateX(Math.PI / 2), AMBER],
  [new BoxGeometry(0.6, 0.35, 0.9).translate(0, 0.45, 0), AMBER],
);
const metal = new MeshStandardMaterial({ vertexColors: true, metalness: 0.45, roughness: 0.4, emissive: 0x0c0c10 });
const bodies = new BodyBatch("missionCargo", shape, metal, 1);

const UP = new Vector3(0, 1, 0);
const place = new Matrix4();
const part = new Vector3();
const goal = new Vector3();
const tint = new Color();

const partAt = (x: number, y: number, z: number) => part.set(x, y, z).applyMatrix4(place);

/** `hurt` goes from 1 at a hit to 0. */
export function drawCargo(at: Vector3, to: Vector3, hurt: number, time: number): void {
  goal.copy(to).setY(at.y);
  place.lookAt(goal, at, UP).scale(SIZE).setPosition(at);
  bodies.write(place, tint.setRGB(1 + 2 * hurt, 1 - 0.7 * hurt, 1 - 0.7 * hurt));
  for (const x of [-0.35, 0.35]) face("glow", partAt(x, 0, -1.05), 0.5 + 0.15 * Math.random(), CYAN, 0.9);
  face("glow", partAt(0, 0.75, 0), 0.5, YELLOW, Math.sin(0.012 * time) > 0 ? 1 : 0.25);
}

const spot = (height: number, { x, z }: Vector3Like) => part.set(x, height, z);

export function drawWay(from: Vector3, to: Vector3, at: Vector3, danger: number, hurt: number, time: number): void {
  const length = from.distanceTo(to);
  for (let way = 0; way + DASH < length; way += DASH + GAP) {
    part.lerpVectors(from, to, way / length).setY(MARK);
    goal.lerpVectors(from, to, (way + DASH) / length).setY(MARK);
    draw("beam", part, goal, 0.06, YELLOW, 0.7, 0.7);
  }
  lay("ring", spot(MARK, to), 1.1 / RING_LINE, GREEN, 0.45 + 0.3 * Math.sin(0.008 * time));
  const opacity = 0.4 + 0.25 * Math.sin(0.006 * time) + 0.4 * hurt;
  lay("ring", spot(MARK, at), danger / RING_LINE, hurt > 0 ? RED : YELLOW, opacity);
}
