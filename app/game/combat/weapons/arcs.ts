/** A short lightning arc between two targets, for shots that jump. */
import type { Vector3Like } from "three";
import type { PuffRequest } from "../../engine/effects/particle-pool";
import { emitPuff } from "../../engine/effects/particles";

/** The arc fades out at both ends, so it is drawn longer than the distance. */
const LENGTH_FACTOR = 1.25;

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
  growth: 0.001, // particles that grow aren't affected by gravity
};

export function drawArc(from: Vector3Like, to: Vector3Like, color: number): void {
  const [dx, dy, dz] = [to.x - from.x, to.y - from.y, to.z - from.z];
  const length = Math.hypot(dx, dy, dz) || 1;
  arc.x = from.x + dx / 2;
  arc.y = from.y + dy / 2;
  arc.z = from.z + dz / 2;
  arc.rx = Math.atan2(-dy, dz);
  arc.ry = Math.asin(dx / length);
  arc.sz = length * LENGTH_FACTOR;
  arc.color = color;
  emitPuff(arc);
}
