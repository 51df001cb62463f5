/** A short arc of light from what a shot has hit to what it jumps on to. */
import type { Vector3Like } from "three";
import type { PuffRequest } from "../../engine/effects/particle-pool";
import { emitPuff } from "../../engine/effects/particles";

/** It thins out at its ends, so it reaches a little beyond them. */
const OVERLAP = 1.25;

const arc: PuffRequest = {
  x: 0,
  y: 0,
  z: 0,
  sx: 0.07,
  sy: 0.07,
  shape: "box",
  additive: true,
  opacity: 0.95,
  life: 11,
  growth: 0.001, // what grows does not fall
};

export function drawArc(from: Vector3Like, to: Vector3Like, color: number): void {
  const [dx, dy, dz] = [to.x - from.x, to.y - from.y, to.z - from.z];
  const length = Math.hypot(dx, dy, dz) || 1;
  arc.x = from.x + dx / 2;
  arc.y = from.y + dy / 2;
  arc.z = from.z + dz / 2;
  arc.rx = Math.atan2(-dy, dz);
  arc.ry = Math.asin(dx / length);
  arc.sz = length * OVERLAP;
  arc.color = color;
  emitPuff(arc);
}
