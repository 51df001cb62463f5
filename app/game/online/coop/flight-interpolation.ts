/**
 * Smooth movement for a teammate's ship. It is drawn with a short delay, at a point between two received positions. On
 * a bad connection late positions change its path, but the ship never jumps.
 */
import { wrapAngle } from "../../core/values/math";

export interface Pose {
  x: number;
  z: number;
  yaw: number;
  roll: number;
}

interface Sample extends Pose {
  /** When the pose is due, on this page's clock. */
  t: number;
}

/** Ships are drawn this far behind, in ms, so that there is nearly always a next position. */
export const INTERP_DELAY = 120;
const MAX_SAMPLES = 12;
/** A message that is delayed for longer than this, in ms, is an outage. The ship doesn't fall further behind because of it. */
const MAX_JITTER = 250;
/** How fast the expected latency adapts when it falls: the share of the difference that each sample takes off. */
const LATENCY_EASING = 0.04;
/** In this time, in ms, a deviation from the path shrinks to about a third. */
const CORRECTION_MS = 160;

/** Interpolates between two angles by the shorter way round. */
export function lerpAngle(from: number, to: number, share: number): number {
  return from + wrapAngle(to - from) * share;
}

export class FlightInterpolation {
  #samples: Sample[] = [];
  /** This page's time minus the service's at the arrival of a late message. It includes the difference of the clocks. */
  #latency = Number.NaN;
  #minLatency = Number.POSITIVE_INFINITY;
  /** How far the ship still is from its path, after a new sample has changed that. Shrinks with time. */
  #offset: Pose = { x: 0, z: 0, yaw: 0, roll: 0 };
  #drawnAt = 0;
  #lastServiceTime = Number.NaN;

  /** Adds a pose that arrived at `now`. `serviceTime` is when the service received it from the teammate's page. */
  add(pose: Pose, now: number, serviceTime = now): void {
    if (serviceTime === this.#lastServiceTime) return; // still the same pose
    this.#lastServiceTime = serviceTime;
    const latency = now - serviceTime;
    this.#minLatency = Math.min(this.#minLatency + 1, latency);
    const eased = Number.isNaN(this.#latency) ? latency : this.#latency + (latency - this.#latency) * LATENCY_EASING;
    this.#latency = Math.min(Math.max(latency, eased), this.#minLatency + MAX_JITTER);
    const t = Math.max(serviceTime + this.#latency, (this.#samples.at(-1)?.t ?? 0) + 1);

    const before = this.#poseAt(this.#drawnAt);
    this.#samples = [...this.#samples, { ...pose, t }].slice(-MAX_SAMPLES);
    const after = this.#poseAt(this.#drawnAt);
    if (!before || !after) return;
    this.#offset.x += before.x - after.x;
    this.#offset.z += before.z - after.z;
    this.#offset.yaw += lerpAngle(after.yaw, before.yaw, 1) - after.yaw;
    this.#offset.roll += before.roll - after.roll;
  }

  /** The pose to draw at `now`; `undefined` before the first sample. */
  poseAt(now: number): Pose | undefined {
    const time = now - INTERP_DELAY;
    const remaining = Math.exp(-Math.max(0, time - this.#drawnAt) / CORRECTION_MS);
    this.#drawnAt = time;
    const pose = this.#poseAt(time);
    if (!pose) return undefined;
    const offset = this.#offset;
    for (const key of ["x", "z", "yaw", "roll"] as const) {
      offset[key] *= remaining;
      pose[key] += offset[key];
    }
    return pose;
  }

  /** Before the first sample and after the last one, the ship waits there. */
  #poseAt(time: number): Pose | undefined {
    const samples = this.#samples;
    const next = samples.findIndex(({ t }) => t >= time);
    const to = samples.at(next);
    const from = samples[Math.max(0, next - 1)];
    if (!from || !to) return undefined;
    if (next <= 0) return { ...to };
    const share = (time - from.t) / (to.t - from.t);
    return {
      x: from.x + (to.x - from.x) * share,
      z: from.z + (to.z - from.z) * share,
      yaw: lerpAngle(from.yaw, to.yaw, share),
      roll: from.roll + (to.roll - from.roll) * share,
    };
  }
}
