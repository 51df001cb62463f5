/** The companion drones round the pilot's ship: how they fly, and how they are seen. All of them are one draw. */
import { BoxGeometry, ConeGeometry, Euler, Matrix4, OctahedronGeometry, Quaternion, Vector3 } from "three";
import { on } from "../../core/moments";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { SHIP_SEEN_HEIGHT } from "../../core/tables/constants";
import { BodyBatch } from "../../engine/effects/body-batch";
import { face } from "../../engine/effects/lights";
import { currentFleet, DRONE_COLORS, DRONE_LIGHTS, type DroneType, MOST_DRONES } from "./fleet";
import { assemble, machineMaterial } from "./machine-parts";

/** Small and far out: the pilot's ship is the middle of the picture. */
const SIZE = 0.8;
const ORBIT = 3.3;
/** The share of its way that a drone makes in one step, and how far it spins meanwhile, in radians. */
const HASTE = 0.17;
const SPIN = 0.12;

/** Its nose toward +z. */
const shape = assemble(
  [new OctahedronGeometry(0.2).scale(1.05, 0.72, 1.55), 0.5],
  [new BoxGeometry(0.72, 0.05, 0.13).translate(0, -0.01, -0.03), 0.3],
  [new BoxGeometry(0.1, 0.07, 0.3).translate(0.36, 0, 0), "lamp"],
  [new BoxGeometry(0.1, 0.07, 0.3).translate(-0.36, 0, 0), "lamp"],
  [new ConeGeometry(0.07, 0.22, 6).rotateX(Math.PI / 2).translate(0, 0, 0.33), 0.75],
  [new OctahedronGeometry(0.085).translate(0, 0.15, -0.02), "lamp"],
);
const bodies = new BodyBatch("fleetDrones", shape, machineMaterial(), MOST_DRONES);

interface Drone {
  type: DroneType;
  place: Vector3;
  heading: number;
  tilt: number;
  /** How large its engine's light is. */
  glow: number;
}

let drones: Drone[] = [];
let fleet: readonly DroneType[] = [];

/** Where the first drone of a type is, or the first of all; null without one. */
export function findWarDrone(type?: DroneType): Vector3 | null {
  return drones.find((drone) => !type || drone.type === type)?.place ?? null;
}

export function dronesOf(type: DroneType): Vector3[] {
  return drones.filter((drone) => drone.type === type).map(({ place }) => place);
}

/** Keeps those that stay what they are; new ones start from the ship. */
function muster(): void {
  fleet = currentFleet();
  drones = fleet.map((type, i) => {
    const drone = drones[i];
    if (drone?.type === type) return drone;
    const place = stage.player.position.clone();
    place.y += SHIP_SEEN_HEIGHT;
    return { type, place, heading: 0, tilt: 0, glow: 0 };
  });
}

const goal = new Vector3();

on("runFrame", (now, frameScale) => {
  if (!run.gameRunning || frameScale === 0) return;
  if (fleet !== currentFleet()) muster();
  const share = 1 - (1 - HASTE) ** frameScale;
  for (let i = 0; i < drones.length; i++) {
    const drone = drones[i] as Drone;
    const angle = now * (0.0016 + 0.00004 * i) + (2 * Math.PI * i) / drones.length;
    const radius = ORBIT + 0.4 * (i % 3);
    goal.set(
      radius * Math.cos(angle),
      SHIP_SEEN_HEIGHT + 0.35 + 0.28 * Math.sin(2.2 * angle),
      radius * Math.sin(angle),
    );
    drone.place.lerp(goal.add(stage.player.position), share);
    drone.heading += SPIN * frameScale;
    drone.tilt = 0.25 * Math.sin(0.003 * now + i);
    drone.glow = 0.55 + 0.12 * Math.sin(0.008 * now + i);
  }
});

const body = new Matrix4();
const turn = new Quaternion();
const attitude = new Euler();
const size = new Vector3().setScalar(SIZE);
const engine = new Vector3();

on("draw", () => {
  if (!run.gameRunning) return;
  for (const { type, place, heading, tilt, glow } of drones) {
    turn.setFromEuler(attitude.set(tilt, heading, 0));
    bodies.write(body.compose(place, turn, size), DRONE_LIGHTS[type]);
    engine
      .set(0, 0, -0.3 * SIZE)
      .applyQuaternion(turn)
      .add(place);
    face("glow", engine, 0.65 * glow * SIZE, DRONE_COLORS[type], 0.5);
  }
});

on("fieldCleared", () => {
  drones = [];
  fleet = [];
});
