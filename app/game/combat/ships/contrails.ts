/** White trails from both wingtips, while the ship dashes or banks hard at speed. */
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
import type { FlightState } from "./flight-attitude";
import { playerHull } from "./player-ship";
import type { ShipTemplate } from "./ship-template";

/** Each place of a trail is seen this long, in ms. */
const LIFE_MS = 420;
const PLACES = 30;
const DASH_MS = 300;
/** Radians, and units per step. */
const LEAST_BANK = 0.22;
const LEAST_SPEED = 0.06;
const COLOR = new Color(0xdff6ff);

/** The places of both wingtips in a ring, and when the ship was there on the run's clock. */
const history = Array.from({ length: PLACES }, () => ({ tips: [new Vector3(), new Vector3()] as const, at: 0 }));
let newest = 0;
let count = 0;
let time = 0;
const last = new Vector3();
const place = new Vector3();

const placeBefore = (age: number) => history[(newest - age + PLACES) % PLACES] as (typeof history)[number];

// In a countdown, too, they fade behind the ship.
on("frame", (__, frameScale) => {
  time = runNow();
  if (!run.gameRunning) count = 0;
  while (count > 0 && time - placeBefore(count - 1).at > LIFE_MS) count--;
  if (!playerHull || !isPlaying()) return;
  playerHull.updateWorldMatrix(true, false);
  const speed = place.setFromMatrixPosition(playerHull.matrixWorld).distanceTo(last) / frameScale;
  last.copy(place);
  if (isTrailing(playerHull, speed)) notePlaces(playerHull, time);
});

/** How many places each trail runs through. */
export const contrailPlaces = (): number => count;

function isTrailing(hull: Group, speed: number): boolean {
  if (effectsLevel() === 0 || ops.getGraphicsQuality() === "low") return false;
  if (clock.now() - run.lastDashTime < DASH_MS) return true;
  const flight = stage.player.userData.flight as FlightState | undefined;
  return Math.abs(flight?.roll || hull.rotation.z) > LEAST_BANK && speed > LEAST_SPEED;
}

function notePlaces(hull: Group, now: number): void {
  newest = (newest + 1) % PLACES;
  count = Math.min(PLACES, count + 1);
  const noted = placeBefore(0);
  noted.at = now;
  const [width, , length] = (hull.userData.hdTemplate as ShipTemplate).size;
  for (const [side, tip] of noted.tips.entries()) {
    hull.localToWorld(tip.set((side ? 0.48 : -0.48) * width, 0, -0.1 * length));
  }
}

/** Both trails are flat strips in one shape, with two corners at each place. They are seen from above alone. */
const corners = { position: attribute(), color: attribute() };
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
/** Drawn once while still empty, they have their shader ready before the first dash. */
let isWarm = false;
trails.onAfterRender = () => {
  isWarm = true;
};

function attribute(): BufferAttribute {
  return new BufferAttribute(new Float32Array(2 * PLACES * 2 * 3), 3).setUsage(DynamicDrawUsage);
}

function strips(): BufferGeometry {
  const index: number[] = [];
  for (const first of [0, 2 * PLACES]) {
    for (let at = first; at < first + 2 * (PLACES - 1); at += 2) index.push(at, at + 1, at + 2, at + 1, at + 3, at + 2);
  }
  const shape = new BufferGeometry().setIndex(index);
  return shape.setAttribute("position", corners.position).setAttribute("color", corners.color);
}

on("ready", () => {
  stage.scene.add(trails);
});

on("draw", () => {
  const isSeen = count > 1 && playerHull !== null;
  trails.visible = isSeen || !isWarm;
  if (!isSeen || !playerHull) return;
  const [width] = (playerHull.userData.hdTemplate as ShipTemplate).size;
  const breadth = Math.max(0.012, width * playerHull.matrixWorld.getMaxScaleOnAxis() * 0.018);
  for (let i = 0; i < PLACES; i++) {
    // What is not used yet lies dark on the oldest place.
    const { tips, at } = placeBefore(Math.min(i, count - 1));
    const ahead = placeBefore(Math.min(i, count - 2)).tips;
    const behind = placeBefore(Math.min(i, count - 2) + 1).tips;
    const age = i < count ? Math.min(1, (time - at) / LIFE_MS) : 1;
    const half = breadth * (1 - 0.7 * age);
    const shine = (1 - age) ** 2 * (i === 0 ? 0.3 : 1);
    for (const side of [0, 1] as const) {
      const dx = ahead[side].x - behind[side].x;
      const dz = ahead[side].z - behind[side].z;
      const reach = half / (Math.hypot(dx, dz) || 1);
      const { x, y, z } = tips[side];
      const corner = 2 * (side * PLACES + i);
      corners.position.setXYZ(corner, x - dz * reach, y, z + dx * reach);
      corners.position.setXYZ(corner + 1, x + dz * reach, y, z - dx * reach);
      for (const end of [corner, corner + 1]) {
        corners.color.setXYZ(end, COLOR.r * shine, COLOR.g * shine, COLOR.b * shine);
      }
    }
  }
  corners.position.needsUpdate = corners.color.needsUpdate = true;
});
