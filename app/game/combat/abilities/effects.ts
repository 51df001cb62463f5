/** Effects that only abilities use: homing bolts, and actions in quick succession. Times are in ms. */
import { Vector3 } from "three";
import { smoothstep } from "../../core/values/math";
import { flash } from "../../engine/effects/flashes";
import { drawBeam, drawBillboard } from "../../engine/effects/light-shapes";
import { schedule, startEffect } from "../../engine/effects/timed-effects";
import { isAlive, type Threat } from "../threats/threats";
import { hit, hitArea } from "./strikes";

export { beam, flash, lightning, ring, shockSphere, sparks } from "../../engine/effects/flashes";

interface BoltOptions {
  size?: number;
  /** Units per second. */
  speed?: number;
  /** Height of its arc. */
  arc?: number;
  /** On impact it damages everything within this radius. */
  splash?: number;
  onHit?: (at: Vector3) => void;
}

/** The trail covers this much of the flight, in this many segments. */
const TRAIL_MS = 260;
const TRAIL_SEGMENTS = 12;

const head = new Vector3();
const tail = new Vector3();

/**
 * A glowing shot that follows a threat and hits it on arrival. If the threat is destroyed first, the shot flies on to
 * its last position.
 */
export function bolt(
  from: Vector3,
  target: Threat,
  color: number,
  damage: number,
  { size = 0.5, speed = 18, arc = 1.5, splash, onHit }: BoltOptions = {},
): void {
  const start = from.clone();
  const goal = target.mesh.position.clone();
  const duration = Math.max(180, (start.distanceTo(goal) / speed) * 1000);
  const positionAt = (t: number, result: Vector3) => {
    result.lerpVectors(start, goal, smoothstep(t)).y += Math.sin(Math.PI * t) * arc;
    return result;
  };

  const show = (t: number) => {
    if (isAlive(target)) goal.copy(target.mesh.position);
    positionAt(t, head);
    drawBillboard("flare", head, 2.3 * size, color);
    for (let i = 1; i <= TRAIL_SEGMENTS; i++) {
      const earlier = t - (i * TRAIL_MS) / TRAIL_SEGMENTS / duration;
      if (earlier < 0) break;
      const left = 1 - i / TRAIL_SEGMENTS;
      drawBeam(
        "streak",
        head,
        positionAt(earlier, tail),
        0.7 * size * (left + 0.1),
        color,
        left + 1 / TRAIL_SEGMENTS,
        left / (left + 1 / TRAIL_SEGMENTS),
      );
      head.copy(tail);
    }
  };

  const strike = () => {
    if (isAlive(target)) goal.copy(target.mesh.position);
    flash(goal, color, 4 * size, 220);
    if (splash) hitArea(goal, splash, damage, color);
    else hit(target, damage, color);
    onHit?.(goal);
  };
  startEffect(duration, show, strike);
}

/** Calls `act` for one item after another, `interval` ms apart. */
export function runInSequence<T>(items: readonly T[], interval: number, act: (item: T, index: number) => void): void {
  for (const [index, item] of items.entries()) schedule(interval * index, () => act(item, index));
}
