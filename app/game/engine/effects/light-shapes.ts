/**
 * Glowing shapes for abilities and carrier systems, in immediate mode: a `draw…` call shows a shape for one frame, so
 * call it again in every frame. Everything is two draw calls, no matter how many shapes there are.
 */
import { Color, DoubleSide, PlaneGeometry, ShaderMaterial, SphereGeometry, type Vector3Like } from "three";
import { on } from "../../core/moments";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { stage } from "../../core/state/stage";
import { cloudUniforms } from "./cloud-noise";
import { InstanceBatch } from "./instance-batch";
import { FLAT_FRAGMENT, FLAT_VERTEX, SHELL_FRAGMENT, SHELL_VERTEX } from "./light-shaders";
import { meshBatches } from "./mesh-batch";
import { shipFadeUniforms } from "./ship-fade";

/** The shaders' numbers for the shapes. */
export const KINDS = {
  /** Billboards: a soft glow, a glow with rays, a target marker, a black hole. */
  glow: 0,
  flare: 1,
  lock: 2,
  hole: 3,
  /** Horizontal discs: a ring and a spiral. */
  ring: 4,
  swirl: 5,
  /** Stretched between two points. */
  beam: 6,
  streak: 7,
  /** Spheres: a shockwave, and a dome of hexagons. */
  wave: 8,
  dome: 9,
} as const;

const uniforms = { time: { value: 0 }, ...cloudUniforms, ...shipFadeUniforms };

/** The shaders' instance attributes with their sizes. */
const LAYOUT = { spot: 4, aim: 4, tint: 4, kind: 1 };

function createBatch(
  name: string,
  shape: PlaneGeometry | SphereGeometry,
  vertexShader: string,
  fragmentShader: string,
  capacity: number,
): InstanceBatch {
  const material = new ShaderMaterial({
    uniforms,
    vertexShader,
    fragmentShader,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    premultipliedAlpha: true,
  });
  const batch = new InstanceBatch(name, LAYOUT, material, capacity, shape);
  batch.mesh.renderOrder = DRAW_ORDER.light;
  return batch;
}

const flat = createBatch("lights", new PlaneGeometry(2, 2), FLAT_VERTEX, FLAT_FRAGMENT, 1200);
const spheres = createBatch("lightShells", new SphereGeometry(1, 64, 40), SHELL_VERTEX, SHELL_FRAGMENT, 24);

const ORIGIN: Vector3Like = { x: 0, y: 0, z: 0 };
const tint = new Color();

/** Adds a shape to the next frame. The meaning of `aim` and `turn` depends on the kind. */
function write(
  batch: InstanceBatch,
  kind: keyof typeof KINDS,
  { x, y, z }: Vector3Like,
  size: number,
  color: number,
  opacity: number,
  turn: number,
  aim = ORIGIN,
): void {
  if (opacity <= 0 || size <= 0) return;
  const at = batch.next();
  const { numbers } = batch;
  numbers[at] = x;
  numbers[at + 1] = y;
  numbers[at + 2] = z;
  numbers[at + 3] = size;
  numbers[at + 4] = aim.x;
  numbers[at + 5] = aim.y;
  numbers[at + 6] = aim.z;
  numbers[at + 7] = turn;
  // Colour management is off, so convert by hand.
  tint
    .set(color)
    .convertSRGBToLinear()
    .toArray(numbers, at + 8);
  numbers[at + 11] = opacity;
  numbers[at + 12] = KINDS[kind];
}

on("ready", () => {
  stage.scene.add(...[...meshBatches, spheres, flat].map(({ mesh }) => mesh));
});

type Billboard = "glow" | "flare" | "lock" | "hole";

/** Draws a shape that faces the camera; `size` is its radius, `turn` is in radians. */
export function drawBillboard(
  kind: Billboard,
  at: Vector3Like,
  size: number,
  color: number,
  opacity = 1,
  turn = 0,
): void {
  write(flat, kind, at, size, color, opacity, turn);
}

/** Draws a horizontal disc, in the air or on the deck. */
export function drawDisc(
  kind: "ring" | "swirl",
  at: Vector3Like,
  radius: number,
  color: number,
  opacity = 1,
  turn = 0,
) {
  write(flat, kind, at, radius, color, opacity, turn);
}

/** Draws a beam between two points; `width` is half its thickness, `endOpacity` the relative opacity at the far end. */
export function drawBeam(
  kind: "beam" | "streak",
  from: Vector3Like,
  to: Vector3Like,
  width: number,
  color: number,
  opacity = 1,
  endOpacity = 1,
): void {
  write(flat, kind, from, width, color, opacity, endOpacity, to);
}

/** Draws a sphere or dome; a `height` below 1 flattens it. */
export function drawSphere(
  kind: "wave" | "dome",
  at: Vector3Like,
  radius: number,
  color: number,
  opacity = 1,
  height = 1,
): void {
  write(spheres, kind, at, radius, color, opacity, 1 - height);
}

/** Sends this frame's shapes to the GPU; `time` in ms drives the shader animations. */
export function uploadLights(time: number): void {
  uniforms.time.value = time / 1000;
  for (const batch of meshBatches) batch.upload();
  spheres.upload();
  flat.upload();
}
