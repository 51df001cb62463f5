/** The shapes that abilities and the carrier's systems are drawn with: flat ones that face the camera or lie in space, and shells with a depth. */
import { DoubleSide, PlaneGeometry, ShaderMaterial, SphereGeometry, type Vector3Like } from "three";
import { on } from "../../core/moments";
import { stage } from "../../core/state/stage";
import { bodyBatches } from "./body-batch";
import { clearView } from "./clear-view";
import { LightBatch } from "./light-batch";
import { FLAT_FRAGMENT, FLAT_VERTEX, SHELL_FRAGMENT, SHELL_VERTEX } from "./light-shaders";

/** Numbers by which the shaders know the shapes. */
export const KINDS = {
  /** Facing the camera: a soft glow; one with rays; a marker round a target; the hole in the sky. */
  glow: 0,
  flare: 1,
  lock: 2,
  hole: 3,
  /** Lying flat: a ring, and arms that wind inwards. */
  ring: 4,
  swirl: 5,
  /** From one place to another. */
  beam: 6,
  streak: 7,
  /** Shells: a wave of force, and a dome of hexagons. */
  wave: 8,
  dome: 9,
} as const;

const uniforms = { time: { value: 0 }, ...clearView };

function material(vertexShader: string, fragmentShader: string): ShaderMaterial {
  const made = new ShaderMaterial({
    uniforms,
    vertexShader,
    fragmentShader,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    premultipliedAlpha: true,
  });
  made.userData.keepAlive = true;
  return made;
}

const flat = new LightBatch("lights", new PlaneGeometry(2, 2), material(FLAT_VERTEX, FLAT_FRAGMENT), 1200);
const shells = new LightBatch("lightShells", new SphereGeometry(1, 64, 40), material(SHELL_VERTEX, SHELL_FRAGMENT), 24);

on("ready", () => {
  stage.scene.add(...[...bodyBatches, shells, flat].map(({ mesh }) => mesh));
});

type Facing = "glow" | "flare" | "lock" | "hole";

/** A shape that faces the camera; `size` reaches from its middle to its edge, `turn` is in radians. */
export function face(kind: Facing, at: Vector3Like, size: number, color: number, opacity = 1, turn = 0): void {
  flat.write(KINDS[kind], at, size, color, opacity, turn);
}

/** A shape that lies flat in the air or on the deck. */
export function lay(kind: "ring" | "swirl", at: Vector3Like, radius: number, color: number, opacity = 1, turn = 0) {
  flat.write(KINDS[kind], at, radius, color, opacity, turn);
}

/** Light from one place to another, `width` being half its breadth; it may fade towards the far end. */
export function draw(
  kind: "beam" | "streak",
  from: Vector3Like,
  to: Vector3Like,
  width: number,
  color: number,
  opacity = 1,
  opacityThere = 1,
): void {
  flat.write(KINDS[kind], from, width, color, opacity, opacityThere, to);
}

/** A shell round a place; one of less than full height is pressed flat. */
export function shell(
  kind: "wave" | "dome",
  at: Vector3Like,
  radius: number,
  color: number,
  opacity = 1,
  height = 1,
): void {
  shells.write(KINDS[kind], at, radius, color, opacity, 1 - height);
}

/** Ends the writing for this picture; `time` in ms moves whatever flows and turns. */
export function showLights(time: number): void {
  uniforms.time.value = time / 1000;
  for (const batch of bodyBatches) batch.show();
  shells.show();
  flat.show();
}
