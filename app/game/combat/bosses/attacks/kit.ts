/**
 * The toolkit for boss attacks: a clock, shared geometries and materials, markings on the deck, explosions and damage.
 * Everything that an attack shows belongs in `group`.
 */
import {
  AdditiveBlending,
  type Blending,
  BoxGeometry,
  type BufferGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  IcosahedronGeometry,
  Mesh,
  MeshBasicMaterial,
  NormalBlending,
  type Object3D,
  type Vector3Like,
} from "three";
import { ops } from "../../../core/operations";
import { DRAW_ORDER } from "../../../core/scene/draw-order";
import { linearColor } from "../../../core/scene/linear-colour";
import type { DamageSource } from "../../../core/state/records";
import { isColorblind } from "../../../core/state/settings";
import { SHIP_SEEN_HEIGHT } from "../../../core/tables/constants";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../../engine/effects/emitters";
import { getProjectileFxGeometry } from "../../../engine/effects/shared-materials";
import { disposeObject3D } from "../../../engine/scene/disposal";
import { warmUp } from "../../threats/shader-warm-up";
import type { BossAttack } from "./registry";
import { crossBarShape, discShape, outlineShape } from "./shapes";

/**
 * The clock of all attacks, in ms. It only runs with the simulation, so it stops in pauses, countdowns and hit-stops.
 */
export const attackClock = { now: 0 };

/** How long an attack has been running, in ms. */
export const ageOf = ({ t0 }: BossAttack) => attackClock.now - t0;

export const group = new Group();
group.name = "virizaBossV2Fx";

/**
 * The height of markings on the deck. Ships are drawn high above their real position, so markings lie just below the
 * hulls: a ship that appears to be inside a circle really is.
 */
export const DECK_Y = SHIP_SEEN_HEIGHT - 0.1;

/** Every mesh of an attack has its own material, so that it can fade by itself. */
export type EffectMesh = Mesh<BufferGeometry, MeshBasicMaterial>;

const shape = (name: string, build: () => BufferGeometry) => () =>
  getProjectileFxGeometry(`boss attack ${name}`, build);

/** Shared geometries with a radius or length of 1. Beams start at the origin and point along +x. */
export const G = {
  ring: shape("ring", outlineShape),
  disc: shape("disc", discShape),
  beam: shape("beam", () => new BoxGeometry(1, 0.14, 0.14).translate(0.5, 0, 0)),
  beamCore: shape("beam core", () => new BoxGeometry(1, 0.05, 0.05).translate(0.5, 0, 0)),
  bolt: shape("bolt", () => new CylinderGeometry(0.12, 0.3, 1, 10, 1, true).translate(0, 0.5, 0)),
  shell: shape("shell", () => new IcosahedronGeometry(1, 2)),
};
const crossBar = shape("cross bar", crossBarShape);

function material(color: number, opacity: number, blending: Blending): MeshBasicMaterial {
  const look = {
    transparent: true,
    opacity,
    blending,
    depthWrite: false,
    side: DoubleSide,
    toneMapped: false,
    // These materials look the same in a single pass, which halves the draw calls.
    forceSinglePass: true,
  };
  return new MeshBasicMaterial({ color: linearColor(color), ...look });
}

/** An additive material, for glowing effects. */
export const addMat = (color: number, opacity: number) => material(color, opacity, AdditiveBlending);
/** A material with normal blending, for markings on the deck. */
export const normMat = (color: number, opacity: number) => material(color, opacity, NormalBlending);

// Otherwise the shader of markings would be compiled again at each attack. The geometry is a new one, because shared
// ones are drawn in a batch, with another shader.
warmUp(() => mesh(crossBarShape(), normMat(0, 1)));

/** Creates a mesh that is never culled, so it can't vanish at the edge of the screen. Add it to `group` yourself. */
export function mesh(geometry: BufferGeometry, look: MeshBasicMaterial): EffectMesh {
  const made = new Mesh(geometry, look);
  look.vertexColors = geometry.hasAttribute("color");
  made.frustumCulled = false;
  made.renderOrder = DRAW_ORDER.warning;
  return made;
}

/** Lays an object flat on the deck. */
export function flat<T extends Object3D>(object: T): T {
  object.rotation.x = -Math.PI / 2;
  return object;
}

/** Adds a flat marking to the scene. `lift` raises it above other markings. */
export function addMarking(
  geometry: BufferGeometry,
  look: MeshBasicMaterial,
  x: number,
  z: number,
  lift = 0,
): EffectMesh {
  const made = flat(mesh(geometry, look));
  made.position.set(x, DECK_Y + lift, z);
  group.add(made);
  return made;
}

/** Adds an X in the same material. */
export function addCross(parent: Object3D, look: MeshBasicMaterial): void {
  for (const side of [-1, 1]) {
    const bar = mesh(crossBar(), look);
    bar.rotation.z = (side * Math.PI) / 4;
    parent.add(bar);
  }
}

/** Adds the outline of a dangerous area, with an X in it for players with colour blindness. */
export function addDangerCircle(look: MeshBasicMaterial, x: number, z: number, radius: number): EffectMesh {
  const ring = addMarking(G.ring(), look, x, z, 0.01);
  ring.scale.setScalar(radius);
  if (isColorblind()) addCross(ring, look);
  return ring;
}

/** Removes an object and disposes everything that it doesn't share with others. */
export function dispose(object: Object3D | null | undefined): void {
  object?.removeFromParent();
  disposeObject3D(object);
}

interface Fade {
  object: EffectMesh;
  startedAt: number;
  durationMs: number;
  startOpacity: number;
}

export const fades: Fade[] = [];

/** Fades an object out, then removes it. */
export function fade(object: EffectMesh, ms: number): void {
  fades.push({ object, startedAt: attackClock.now, durationMs: ms, startOpacity: object.material.opacity });
}

export function stepFades(): void {
  for (let i = fades.length - 1; i >= 0; i--) {
    const { object, startedAt, durationMs, startOpacity } = fades[i] as Fade;
    const progress = (attackClock.now - startedAt) / durationMs;
    object.material.opacity = startOpacity * (1 - progress);
    if (progress < 1) continue;
    dispose(object);
    fades.splice(i, 1);
  }
}

/** Shows an explosion. */
export function boom(position: Vector3Like, color: number, size = 1): void {
  emitGlowFlash(position, color, 0.9 * size, 18);
  emitEnergyRing(position, color, 0.5 * size, 0.07);
  emitParticles(position, Math.round(14 * size), color, true);
}

/** Damages the player's ship. Returns false if the hit was blocked. */
export function hurtPlayer(amount: number, message: string, source: DamageSource | null): boolean {
  return ops.applyPlayerDamage(amount, message, source);
}

/** Horizontal distance. */
export const flatDist = (a: { x: number; z: number }, b: { x: number; z: number }) => Math.hypot(a.x - b.x, a.z - b.z);

/** Shows the warning banner of an attack. */
export function banner(kicker: string, title: string, color = "#ff5a5a", ms = 1800): void {
  ops.showBanner({ id: "b2Banner", about: "danger", kicker, title, color, ms });
}

/** For blinking effects: alternates between true and false. `pace` is in radians per ms. */
export const isBlinkOn = (pace: number) => Math.sin(pace * attackClock.now) > 0;
