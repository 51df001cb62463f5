/**
 * Timed effects for abilities and attacks: flashes, rings, shockwaves, beams, lightning and sparks. Durations are in
 * ms.
 */
import { Vector3, type Vector3Like } from "three";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { glowScale } from "../../core/state/settings";
import { random, randomBetween } from "../../core/values/random";
import { drawBeam, drawBillboard, drawDisc, drawSphere } from "./light-shapes";
import type { PuffRequest } from "./particle-pool";
import { emitPuff } from "./particles";
import { startEffect } from "./timed-effects";

const copyOf = ({ x, y, z }: Vector3Like) => new Vector3(x, y, z);

export function flash(at: Vector3Like, color: number, size: number, duration: number): void {
  const position = copyOf(at);
  const strength = glowScale();
  startEffect(duration, (t) =>
    drawBillboard("flare", position, size * (0.6 + 0.8 * t), color, strength * (1 - t) ** 1.3),
  );
}

/** A flat ring that grows or shrinks from one radius to another, slowing down. */
export function ring(at: Vector3Like, color: number, from: number, to: number, duration: number, height = 0.15): void {
  const position = copyOf(at).setY(height);
  startEffect(duration, (t) =>
    drawDisc("ring", position, (from + (to - from) * (1 - (1 - t) ** 2.2)) / 0.9, color, 1 - t),
  );
}

export function shockSphere(at: Vector3Like, color: number, radius: number, duration: number, opacity = 0.45): void {
  const position = copyOf(at);
  startEffect(duration, (t) =>
    drawSphere("wave", position, 0.2 + radius * (1 - (1 - t) ** 3), color, 2 * opacity * (1 - t)),
  );
}

/** A beam of light. It keeps a reference to both end points, so it follows them when they move. */
export function beam(from: Vector3Like, to: Vector3Like, color: number, width: number, duration: number): void {
  startEffect(duration, (t) => drawBeam("beam", from, to, 4 * width * (1 - 0.6 * t), color, 1 - t * t));
}

const JOINTS = 7;

/** A lightning bolt whose zigzag path changes five times while it lasts. */
export function lightning(from: Vector3Like, to: Vector3Like, color: number, duration: number): void {
  const start = copyOf(from);
  const end = copyOf(to);
  const path = Array.from({ length: JOINTS + 1 }, () => new Vector3());
  let shape = -1;
  startEffect(duration, (t) => {
    if (Math.floor(t * 5) !== shape) {
      shape = Math.floor(t * 5);
      for (const [i, joint] of path.entries()) {
        const offset = 0.85 * Math.sin((Math.PI * i) / JOINTS);
        joint.lerpVectors(start, end, i / JOINTS);
        joint.x += (Math.random() - 0.5) * offset;
        joint.y += (Math.random() - 0.5) * offset;
        joint.z += (Math.random() - 0.5) * offset;
      }
    }
    for (let i = 0; i < JOINTS; i++) {
      drawBeam("beam", path[i] as Vector3, path[i + 1] as Vector3, 0.2, color, 1 - t * t);
    }
  });
}

const spark: PuffRequest = { x: 0, y: 0, z: 0, additive: true };

/** Glowing sparks that fly up and fall; `speed` is in units per second. */
export function sparks(at: Vector3Like, color: number, count: number, speed = 4, duration = 700): void {
  const { x, y, z } = at;
  Object.assign(spark, { x, y, z, color });
  for (let i = 0; i < count; i++) {
    const heading = random() * Math.PI * 2;
    const force = (speed * randomBetween(0.5, 1.5)) / 60;
    const isSplinter = i % 2 === 0;
    spark.shape = isSplinter ? "box" : "sphere";
    spark.size = randomBetween(0.04, 0.09);
    spark.sz = isSplinter ? randomBetween(0.25, 0.5) : spark.size;
    spark.vx = Math.cos(heading) * force * 0.7;
    spark.vy = force * randomBetween(0.3, 1);
    spark.vz = Math.sin(heading) * force * 0.7;
    spark.rx = random() * Math.PI;
    spark.ry = heading;
    spark.life = (duration * randomBetween(0.6, 1.2)) / SIMULATION_STEP_MS;
    if (!emitPuff(spark)) return;
  }
}
