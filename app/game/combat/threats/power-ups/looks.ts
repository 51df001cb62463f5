/** How capsules and the shield are seen: whatever lies on the deck, its cores are one draw and its rings another. */
import {
  AdditiveBlending,
  BufferAttribute,
  type Color,
  IcosahedronGeometry,
  MeshBasicMaterial,
  Object3D,
  TorusGeometry,
  Vector3,
} from "three";
import { on } from "../../../core/moments";
import { lightOf } from "../../../core/scene/light-colour";
import { shipSeenAt } from "../../../core/scene/space";
import { getHero } from "../../../core/state/lookups";
import { run } from "../../../core/state/run";
import { SHIP_SEEN_HEIGHT } from "../../../core/tables/constants";
import { BodyBatch } from "../../../engine/effects/body-batch";
import { draw, face, lay, shell } from "../../../engine/effects/lights";
import { fightTime, timeLeft } from "./active";
import { CAPSULE_LIFE, type Capsule, capsules } from "./capsules";
import { POWER_UPS, powerUp } from "./power-ups.data";

/** They float as high as the ship is seen: who seems to touch one does. */
const HEIGHT = SHIP_SEEN_HEIGHT;
/** The shield's radius, in those of the hull; its wings reach farther than what can be hit. */
const BUBBLE = 4.16;
/** For its last seconds a capsule blinks, and the shield flickers. */
const LAST_MS = 3000;

/** Its faces differ in brightness, so that its turning shows without any light. */
function facets() {
  const shape = new IcosahedronGeometry(0.4);
  const shades = Float32Array.from({ length: 180 }, (_, i) => 0.55 + (0.45 * ((Math.floor(i / 9) * 7) % 10)) / 9);
  return shape.setAttribute("color", new BufferAttribute(shades, 3));
}

const paint = { toneMapped: false } as const;
const cores = new BodyBatch("powerUpCores", facets(), new MeshBasicMaterial({ ...paint, vertexColors: true }), 3);
const light = { transparent: true, opacity: 0.9, depthWrite: false, blending: AdditiveBlending } as const;
const rings = new BodyBatch(
  "powerUpRings",
  new TorusGeometry(0.66, 0.045, 6, 40),
  new MeshBasicMaterial({ ...paint, ...light }),
  6,
);

const COLORS = new Map<string, Color>(POWER_UPS.map(({ id, color }) => [id, lightOf(color)]));
const body = new Object3D();
const low = new Vector3();
const high = new Vector3();

// Outside the layers that show bodies and lights, inside the one that moves the ship to where it is drawn.
on("draw", () => {
  for (const capsule of capsules) showCapsule(capsule);
  if (run.gameRunning) showShield(timeLeft("shield"));
});

function write(batch: BodyBatch, type: string, x: number, y: number, z: number, size = 1): void {
  body.rotation.set(x, y, z);
  body.scale.setScalar(size);
  body.updateMatrix();
  batch.write(body.matrix, COLORS.get(type));
}

function showCapsule({ type, x, z, born }: Capsule): void {
  const time = fightTime();
  const age = time - born;
  if (age > CAPSULE_LIFE - LAST_MS && Math.floor(age / 150) % 2 === 1) return;
  const t = time / 1000;
  const { color } = powerUp(type);
  body.position.set(x, HEIGHT + 0.1 * Math.sin(3 * t + x), z);
  write(cores, type, 1.3 * t, 2.2 * t, 0);
  write(rings, type, Math.PI / 2, 0, 1.6 * t);
  write(rings, type, 0, -2.4 * t, 0, 0.7);
  face("glow", body.position, 1.1, color, 0.8);
  low.set(x, 0.23, z);
  lay("ring", low, 0.94 * (1 + 0.06 * Math.sin(5 * t)), color, 0.7);
  draw("beam", low, high.set(x, HEIGHT + 3, z), 0.16, color, 0.6, 0);
}

function showShield(left: number): void {
  if (left === 0) return;
  const isFaint = left < LAST_MS && Math.floor(left / 160) % 2 === 1;
  const radius = getHero().radius * BUBBLE * (1 + 0.03 * Math.sin(0.006 * fightTime()));
  shell("wave", shipSeenAt(), radius, powerUp("shield").color, isFaint ? 0.25 : 0.8);
}
