/** Small glows, thin glowing shards, and the impact burst made of both. */
import type { Vector3Like } from "three";
import { exposeToConsole } from "../../core/console-names";
import { random, randomBetween } from "../../core/values/random";
import type { PuffRequest } from "./particle-pool";
import { emitPuff } from "./particles";

/**
 * One request object serves every glow, which saves an allocation per call. Values stay from the
 * last call, so each field that varies must be set again before `emitPuff`; opacity and growth
 * stay fixed.
 */
const glow: PuffRequest = { x: 0, y: 0, z: 0, shape: "glow", opacity: 0.58, growth: 0.012 };

/** Emits a soft drifting glow; `size` is its diameter, velocities are per step. */
export function emitSoftGlow(
  x: number,
  y: number,
  z: number,
  color: number,
  size: number,
  life: number,
  vx: number,
  vy: number,
  vz: number,
): void {
  glow.x = x;
  glow.y = y;
  glow.z = z;
  glow.color = color;
  // The request takes half the diameter: 0.72 becomes 0.36.
  glow.size = size / 2;
  glow.life = life;
  glow.vx = vx;
  glow.vy = vy;
  glow.vz = vz;
  emitPuff(glow);
}

/**
 * Reused like `glow`. The fixed `sx` and `sy` keep the box thin, and `emitShard` sets only its
 * length, along z.
 */
const shard: PuffRequest = { x: 0, y: 0, z: 0, shape: "box", additive: true, sx: 0.035, sy: 0.035 };

/** Emits a thin tumbling shard. */
export function emitShard(
  x: number,
  y: number,
  z: number,
  color: number,
  length: number,
  life: number,
  vx: number,
  vy: number,
  vz: number,
): void {
  shard.x = x;
  shard.y = y;
  shard.z = z;
  shard.color = color;
  shard.sz = length;
  shard.life = life;
  shard.vx = vx;
  shard.vy = vy;
  shard.vz = vz;
  shard.rx = random() * Math.PI;
  shard.ry = random() * Math.PI;
  shard.rz = random() * Math.PI;
  // The sign is random too, so shards tumble in either direction.
  shard.spin = randomBetween(-0.18, 0.18);
  emitPuff(shard);
}

/** Emits an impact burst: a glow and seven shards. */
export function spawnPolishImpactBurst(position: Vector3Like, color: number = 0xff7a1a): void {
  const { x, z } = position;
  const y = position.y + 0.08;
  emitSoftGlow(x, y, z, color, 0.72, 18, 0, 0.008, 0);
  // Each shard picks its own heading, so the seven aren't evenly spaced around the circle. `rise`
  // is always positive, which starts all of them upwards.
  for (let i = 0; i < 7; i++) {
    const heading = random() * Math.PI * 2;
    const speed = randomBetween(0.035, 0.085);
    const life = randomBetween(14, 28);
    const length = randomBetween(0.2, 0.52);
    const rise = randomBetween(0.025, 0.085);
    // Shards 1, 3 and 5 are amber and the other four take `color`, so a burst keeps two tones
    // whatever colour is passed.
    const shade = i % 2 === 1 ? 0xffc247 : color;
    emitShard(x, y, z, shade, length, life, Math.cos(heading) * speed, rise, Math.sin(heading) * speed);
  }
}

exposeToConsole({ spawnPolishImpactBurst });
