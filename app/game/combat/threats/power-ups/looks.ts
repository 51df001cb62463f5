/**
 * Draws the capsules and the shield. All capsules together take two draw calls, one for the cores and one for the
 * rings.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  IcosahedronGeometry,
  MeshBasicMaterial,
  Object3D,
  TorusGeometry,
  Vector3,
} from "three";
import { on } from "../../../core/moments";
import { linearColor } from "../../../core/scene/linear-colour";
import { visibleShipPosition } from "../../../core/scene/space";
import { getHero } from "../../../core/state/lookups";
import { run } from "../../../core/state/run";
import { SHIP_SEEN_HEIGHT } from "../../../core/tables/constants";
import { drawBeam, drawBillboard, drawDisc, drawSphere } from "../../../engine/effects/light-shapes";
import { MeshBatch } from "../../../engine/effects/mesh-batch";
import { fightTime, timeLeft } from "./active";
import { CAPSULE_LIFE_MS, type Capsule, capsules } from "./capsules";
import { POWER_UPS, powerUp, powerUpColor } from "./power-ups.data";

/** Capsules float at the height at which the ship is drawn, so that touching one on the screen collects it. */
const HEIGHT = SHIP_SEEN_HEIGHT;
/** The shield's radius relative to the hull's hit radius. The wings extend far beyond that. */
const SHIELD_SCALE = 4.16;
/** A capsule blinks and the shield flickers for this long before they end. */
const BLINK_MS = 3000;

/** Each face has its own brightness, so that the rotation is visible without any lighting. */
function coreGeometry() {
  const shape = new IcosahedronGeometry(0.4);
  const shades = Float32Array.from({ length: 180 }, (_, i) => 0.55 + (0.45 * ((Math.floor(i / 9) * 7) % 10)) / 9);
  return shape.setAttribute("color", new BufferAttribute(shades, 3));
}

const paint = { toneMapped: false } as const;
const cores = new MeshBatch("powerUpCores", coreGeometry(), new MeshBasicMaterial({ ...paint, vertexColors: true }), 3);
const light = { transparent: true, opacity: 0.9, depthWrite: false, blending: AdditiveBlending } as const;
const rings = new MeshBatch(
  "powerUpRings",
  new TorusGeometry(0.66, 0.045, 4, 36),
  new MeshBasicMaterial({ ...paint, ...light }),
  6,
);

const COLORS = new Map(
  POWER_UPS.flatMap(({ color, colorblind }) => [color, colorblind].map((c) => [c, linearColor(c)])),
);
const body = new Object3D();
const low = new Vector3();
const high = new Vector3();

on("draw", () => {
  for (const capsule of capsules) showCapsule(capsule);
  if (run.gameRunning) showShield(timeLeft("shield"));
});

function write(batch: MeshBatch, color: number, x: number, y: number, z: number, size = 1): void {
  body.rotation.set(x, y, z);
  body.scale.setScalar(size);
  body.updateMatrix();
  batch.write(body.matrix, COLORS.get(color));
}

function showCapsule({ type, x, z, bornAt }: Capsule): void {
  const time = fightTime();
  const age = time - bornAt;
  if (age > CAPSULE_LIFE_MS - BLINK_MS && Math.floor(age / 150) % 2 === 1) return;
  const t = time / 1000;
  const color = powerUpColor(powerUp(type));
  body.position.set(x, HEIGHT + 0.1 * Math.sin(3 * t + x), z);
  write(cores, color, 1.3 * t, 2.2 * t, 0);
  write(rings, color, Math.PI / 2, 0, 1.6 * t);
  write(rings, color, 0, -2.4 * t, 0, 0.7);
  drawBillboard("glow", body.position, 1.1, color, 0.8);
  low.set(x, 0.23, z);
  drawDisc("ring", low, 0.94 * (1 + 0.06 * Math.sin(5 * t)), color, 0.7);
  drawBeam("beam", low, high.set(x, HEIGHT + 3, z), 0.16, color, 0.6, 0);
}

function showShield(left: number): void {
  if (left === 0) return;
  const isFaint = left < BLINK_MS && Math.floor(left / 160) % 2 === 1;
  const radius = getHero().radius * SHIELD_SCALE * (1 + 0.03 * Math.sin(0.006 * fightTime()));
  drawSphere("wave", visibleShipPosition(), radius, powerUpColor(powerUp("shield")), isFaint ? 0.25 : 0.8);
}
