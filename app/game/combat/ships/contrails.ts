/** White trails from both wingtips while the player's ship dashes, or banks hard at speed. */
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  Color,
  DynamicDrawUsage,
  type Group,
  Mesh,
  MeshBasicMaterial,
  Vector3,
} from "three";
import { clock } from "../../core/loop/clock";
import { isPlaying, runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { effectsLevel } from "../../engine/effects/effects-level";
import type { FlightState } from "../threats/flight-attitude";
import { playerHull } from "./player-ship";
import type { ShipTemplate } from "./ship-template";

/** How long each point of a trail is visible. */
const LIFE_MS = 420;
const MAX_POINTS = 30;
const DASH_MS = 300;
/** In radians. */
const MIN_BANK = 0.22;
/** In units per step. */
const MIN_SPEED = 0.06;
const COLOR = new Color(0xdff6ff);

/** A ring buffer of the wingtips' positions, with their times on the run's clock. */
const history = Array.from({ length: MAX_POINTS }, () => ({ tips: [new Vector3(), new Vector3()] as const, at: 0 }));
let newest = 0;
let count = 0;
let time = 0;
const lastPosition = new Vector3();
const position = new Vector3();

/** The entry recorded `age` entries before the newest. */
const pointAt = (age: number) => history[(newest - age + MAX_POINTS) % MAX_POINTS] as (typeof history)[number];

// This runs on "frame", so that trails also fade during countdowns.
on("frame", (__, frameScale) => {
  time = runNow();
  if (!run.gameRunning) count = 0;
  while (count > 0 && time - pointAt(count - 1).at > LIFE_MS) count--;
  if (!playerHull || !isPlaying()) return;
  playerHull.updateWorldMatrix(true, false);
  const speed = position.setFromMatrixPosition(playerHull.matrixWorld).distanceTo(lastPosition) / frameScale;
  lastPosition.copy(position);
  if (isTrailing(playerHull, speed)) recordPoint(playerHull, time);
});

/** The number of points in each trail. */
export const countContrailPoints = (): number => count;

function isTrailing(hull: Group, speed: number): boolean {
  if (effectsLevel() === 0 || ops.getGraphicsQuality() === "low") return false;
  if (clock.now() - run.lastDashTime < DASH_MS) return true;
  const flight = stage.player.userData.flight as FlightState | undefined;
  return Math.abs(flight?.roll || hull.rotation.z) > MIN_BANK && speed > MIN_SPEED;
}

function recordPoint(hull: Group, now: number): void {
  newest = (newest + 1) % MAX_POINTS;
  count = Math.min(MAX_POINTS, count + 1);
  const point = pointAt(0);
  point.at = now;
  const [width, , length] = (hull.userData.hdTemplate as ShipTemplate).size;
  for (const [side, tip] of point.tips.entries()) {
    hull.localToWorld(tip.set((side ? 0.48 : -0.48) * width, 0, -0.1 * length));
  }
}

/** Both trails are flat strips in one geometry, with two vertices per point. They are only seen from above. */
const vertices = { position: attribute(), color: attribute() };
const trails = new Mesh(
  strips(),
  new MeshBasicMaterial({
    vertexColors: true,
    transparent: true,
    depthWrite: false,
    blending: AdditiveBlending,
  }),
);
trails.name = "dvContrail";
trails.frustumCulled = false;
trails.renderOrder = DRAW_ORDER.fire;
/** The trails are drawn once while still empty, so that their shader is compiled before the first dash. */
let isCompiled = false;
trails.onAfterRender = () => {
  isCompiled = true;
};

function attribute(): BufferAttribute {
  return new BufferAttribute(new Float32Array(2 * MAX_POINTS * 2 * 3), 3).setUsage(DynamicDrawUsage);
}

function strips(): BufferGeometry {
  const index: number[] = [];
  for (const first of [0, 2 * MAX_POINTS]) {
    for (let at = first; at < first + 2 * (MAX_POINTS - 1); at += 2)
      index.push(at, at + 1, at + 2, at + 1, at + 3, at + 2);
  }
  const shape = new BufferGeometry().setIndex(index);
  return shape.setAttribute("position", vertices.position).setAttribute("color", vertices.color);
}

on("ready", () => {
  stage.scene.add(trails);
});

on("draw", () => {
  const hasTrail = count > 1 && playerHull !== null;
  trails.visible = hasTrail || !isCompiled;
  if (!hasTrail || !playerHull) return;
  const [width] = (playerHull.userData.hdTemplate as ShipTemplate).size;
  const breadth = Math.max(0.012, width * playerHull.matrixWorld.getMaxScaleOnAxis() * 0.018);
  for (let i = 0; i < MAX_POINTS; i++) {
    // Unused vertices sit at the oldest point and are black, which is invisible with additive blending.
    const { tips, at } = pointAt(Math.min(i, count - 1));
    const ahead = pointAt(Math.min(i, count - 2)).tips;
    const behind = pointAt(Math.min(i, count - 2) + 1).tips;
    const age = i < count ? Math.min(1, (time - at) / LIFE_MS) : 1;
    const half = breadth * (1 - 0.7 * age);
    const brightness = (1 - age) ** 2 * (i === 0 ? 0.3 : 1);
    for (const side of [0, 1] as const) {
      const dx = ahead[side].x - behind[side].x;
      const dz = ahead[side].z - behind[side].z;
      const reach = half / (Math.hypot(dx, dz) || 1);
      const { x, y, z } = tips[side];
      const corner = 2 * (side * MAX_POINTS + i);
      vertices.position.setXYZ(corner, x - dz * reach, y, z + dx * reach);
      vertices.position.setXYZ(corner + 1, x + dz * reach, y, z - dx * reach);
      for (const end of [corner, corner + 1]) {
        vertices.color.setXYZ(end, COLOR.r * brightness, COLOR.g * brightness, COLOR.b * brightness);
      }
    }
  }
  vertices.position.needsUpdate = vertices.color.needsUpdate = true;
});
