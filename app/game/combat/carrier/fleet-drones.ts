/** Moves and draws the companion drones that circle the player's ship. All of them are one draw call. */
import { BoxGeometry, ConeGeometry, Euler, Matrix4, OctahedronGeometry, Quaternion, Vector3 } from "three";
import { on } from "../../core/moments";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { SHIP_SEEN_HEIGHT } from "../../core/tables/constants";
import { drawBillboard } from "../../engine/effects/light-shapes";
import { MeshBatch } from "../../engine/effects/mesh-batch";
import { currentFleet, DRONE_COLORS, DRONE_LIGHTS, type DroneType, MAX_DRONES } from "./fleet";
import { assemble, machineMaterial } from "./machine-parts";

/** Small and at some distance, so that they don't distract from the player's ship. */
const SIZE = 0.8;
const ORBIT_RADIUS = 3.3;
/** Share of the distance to its target position that a drone covers per step. */
const FOLLOW_RATE = 0.17;
/** Radians per step. */
const SPIN = 0.12;

/** The nose points towards +z. */
const shape = assemble(
  [new OctahedronGeometry(0.2).scale(1.05, 0.72, 1.55), 0.5],
  [new BoxGeometry(0.72, 0.05, 0.13).translate(0, -0.01, -0.03), 0.3],
  [new BoxGeometry(0.1, 0.07, 0.3).translate(0.36, 0, 0), "lamp"],
  [new BoxGeometry(0.1, 0.07, 0.3).translate(-0.36, 0, 0), "lamp"],
  [new ConeGeometry(0.07, 0.22, 6).rotateX(Math.PI / 2).translate(0, 0, 0.33), 0.75],
  [new OctahedronGeometry(0.085).translate(0, 0.15, -0.02), "lamp"],
);
const bodies = new MeshBatch("fleetDrones", shape, machineMaterial(), MAX_DRONES);

interface Drone {
  type: DroneType;
  position: Vector3;
  heading: number;
  tilt: number;
  /** Size of the engine's glow. */
  glow: number;
}

let drones: Drone[] = [];
let fleet: readonly DroneType[] = [];

/** The position of the first drone, or of the first one of a type; null if there is none. */
export function findWarDrone(type?: DroneType): Vector3 | null {
  return drones.find((drone) => !type || drone.type === type)?.position ?? null;
}

export function dronePositions(type: DroneType): Vector3[] {
  return drones.filter((drone) => drone.type === type).map(({ position }) => position);
}

/** Matches the drones to the current fleet. Existing drones of the right type stay, new ones start at the ship. */
function syncDrones(): void {
  fleet = currentFleet();
  drones = fleet.map((type, i) => {
    const drone = drones[i];
    if (drone?.type === type) return drone;
    const position = stage.player.position.clone();
    position.y += SHIP_SEEN_HEIGHT;
    return { type, position, heading: 0, tilt: 0, glow: 0 };
  });
}

const target = new Vector3();

on("runFrame", (now, frameScale) => {
  if (!run.gameRunning || frameScale === 0) return;
  if (fleet !== currentFleet()) syncDrones();
  const share = 1 - (1 - FOLLOW_RATE) ** frameScale;
  for (let i = 0; i < drones.length; i++) {
    const drone = drones[i] as Drone;
    const angle = now * (0.0016 + 0.00004 * i) + (2 * Math.PI * i) / drones.length;
    const radius = ORBIT_RADIUS + 0.4 * (i % 3);
    target.set(
      radius * Math.cos(angle),
      SHIP_SEEN_HEIGHT + 0.35 + 0.28 * Math.sin(2.2 * angle),
      radius * Math.sin(angle),
    );
    drone.position.lerp(target.add(stage.player.position), share);
    drone.heading += SPIN * frameScale;
    drone.tilt = 0.25 * Math.sin(0.003 * now + i);
    drone.glow = 0.55 + 0.12 * Math.sin(0.008 * now + i);
  }
});

const matrix = new Matrix4();
const rotation = new Quaternion();
const angles = new Euler();
const size = new Vector3().setScalar(SIZE);
const engine = new Vector3();

on("draw", () => {
  if (!run.gameRunning) return;
  for (const { type, position, heading, tilt, glow } of drones) {
    rotation.setFromEuler(angles.set(tilt, heading, 0));
    bodies.write(matrix.compose(position, rotation, size), DRONE_LIGHTS[type]);
    engine
      .set(0, 0, -0.3 * SIZE)
      .applyQuaternion(rotation)
      .add(position);
    drawBillboard("glow", engine, 0.65 * glow * SIZE, DRONE_COLORS[type], 0.5);
  }
});

on("fieldCleared", () => {
  drones = [];
  fleet = [];
});
