/**
 * What all attacks are made of: their clock, the shapes and materials of warnings, bursts, fades and hits.
 * Everything that an attack shows lives in one group of the scene.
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
import { lightOf } from "../../../core/scene/light-colour";
import type { DamageSource } from "../../../core/state/records";
import { SHIP_SEEN_HEIGHT } from "../../../core/tables/constants";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../../engine/effects/emitters";
import { getProjectileFxGeometry } from "../../../engine/effects/shared-looks";
import { disposeObject3D } from "../../../engine/scene/disposal";
import { isColorblind } from "./palette";
import { crossBarShape, discShape, outlineShape } from "./shapes";

/** Milliseconds that all attacks have had so far. It stands with the simulation: in pauses, breaks and hit-stops. */
export const attackClock = { now: 0 };

export const group = new Group();
group.name = "virizaBossV2Fx";

/**
 * Height of markings. Ships are seen well above the place at which they are counted, so markings lie just under their
 * hulls: a ship that is seen in a circle is in it.
 */
export const DECK_Y = SHIP_SEEN_HEIGHT - 0.1;

export type Mark = Mesh<BufferGeometry, MeshBasicMaterial>;

const shape = (name: string, build: () => BufferGeometry) => () =>
  getProjectileFxGeometry(`boss attack ${name}`, build);

/** Shared shapes of the size 1; beams begin at their origin and run along +x. */
export const G = {
  ring: shape("ring", outlineShape),
  disc: shape("disc", discShape),
  beam: shape("beam", () => new BoxGeometry(1, 0.14, 0.14).translate(0.5, 0, 0)),
  beamCore: shape("beam core", () => new BoxGeometry(1, 0.05, 0.05).translate(0.5, 0, 0)),
  bolt: shape("bolt", () => new CylinderGeometry(0.12, 0.3, 1, 10, 1, true).translate(0, 0.5, 0)),
  shell: shape("shell", () => new IcosahedronGeometry(1, 2)),
};
const crossBar = shape("cross bar", crossBarShape);

/** One colour all over looks the same in a single pass, which is half the draws. */
function material(color: number, opacity: number, blending: Blending): MeshBasicMaterial {
  const look = {
    transparent: true,
    opacity,
    blending,
    depthWrite: false,
    side: DoubleSide,
    toneMapped: false,
    forceSinglePass: true,
  };
  return new MeshBasicMaterial({ color: lightOf(color), ...look });
}

/** For what glows. */
export const addMat = (color: number, opacity: number) => material(color, opacity, AdditiveBlending);
/** For markings on the deck. */
export const normMat = (color: number, opacity: number) => material(color, opacity, NormalBlending);

/** A mesh that is seen at the picture's edge as well; it is not in the group yet. */
export function mesh(geometry: BufferGeometry, look: MeshBasicMaterial): Mark {
  const made = new Mesh(geometry, look);
  look.vertexColors = geometry.hasAttribute("color");
  made.frustumCulled = false;
  made.renderOrder = DRAW_ORDER.warning;
  return made;
}

/** Lays a mesh on the deck. */
export function flat<T extends Object3D>(object: T): T {
  object.rotation.x = -Math.PI / 2;
  return object;
}

/** A flat marking in the scene; `lift` puts it over others. */
export function mark(geometry: BufferGeometry, look: MeshBasicMaterial, x: number, z: number, lift = 0): Mark {
  const made = flat(mesh(geometry, look));
  made.position.set(x, DECK_Y + lift, z);
  group.add(made);
  return made;
}

/** Crosses a danger out, in its own colour. */
export function addCross(parent: Object3D, look: MeshBasicMaterial): void {
  for (const side of [-1, 1]) {
    const bar = mesh(crossBar(), look);
    bar.rotation.z = (side * Math.PI) / 4;
    parent.add(bar);
  }
}

/** The outline of a danger; those who can't rely on its colour see an X in it. */
export function outline(look: MeshBasicMaterial, x: number, z: number, radius: number): Mark {
  const ring = mark(G.ring(), look, x, z, 0.01);
  ring.scale.setScalar(radius);
  if (isColorblind()) addCross(ring, look);
  return ring;
}

/** Takes an object away, with all that is its own. */
export function dispose(object: Object3D | null | undefined): void {
  object?.removeFromParent();
  disposeObject3D(object);
}

interface Fade {
  obj: Mark;
  t0: number;
  ms: number;
  /** Opacity at the start. */
  op: number;
}

export const fades: Fade[] = [];

/** Lets an object fade, then takes it away. */
export function fade(obj: Mark, ms: number): void {
  fades.push({ obj, t0: attackClock.now, ms, op: obj.material.opacity });
}

export function stepFades(): void {
  for (let i = fades.length - 1; i >= 0; i--) {
    const { obj, t0, ms, op } = fades[i] as Fade;
    const past = (attackClock.now - t0) / ms;
    obj.material.opacity = op * (1 - past);
    if (past < 1) continue;
    dispose(obj);
    fades.splice(i, 1);
  }
}

export function boom(position: Vector3Like, color: number, size = 1): void {
  emitGlowFlash(position, color, 0.9 * size, 18);
  emitEnergyRing(position, color, 0.5 * size, 0.07);
  emitParticles(position, Math.round(14 * size), color, true);
}

export function hurtPlayer(amount: number, message: string, source: DamageSource | null): boolean {
  return ops.applyPlayerDamage(amount, message, source);
}

/** Distance across the deck. */
export const flatDist = (a: { x: number; z: number }, b: { x: number; z: number }) => Math.hypot(a.x - b.x, a.z - b.z);

/** Warns of what a boss does. */
export function banner(kicker: string, title: string, color = "#ff5a5a", ms = 1800): void {
  ops.showBanner({ id: "b2Banner", about: "danger", kicker, title, color, ms });
}

/** On and off, `pace` radians per ms. */
export const blinks = (pace: number) => Math.sin(pace * attackClock.now) > 0;
