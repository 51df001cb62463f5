/** The great explosion: a flash, a ball of fire that turns to smoke, a ring that sweeps the deck, shards and debris. */
import type { Vector3Like } from "three";
import type { PuffRequest } from "../core/awaited-services";
import { ops } from "../core/operations";
import { random, randomBetween, randomOf } from "../core/random";
import { emitPuff } from "./particles";

/** Shards of a small and a big one, by quality; a third as many clouds of fire and pieces of debris go with them. */
const SHARDS = { low: [4, 8], medium: [8, 16], high: [14, 28], cinematic: [22, 42] } as const;
const FIRE = [0xffd08a, 0xff9a3c, 0xff6a1a, 0xe0431a];
/** Sizes of one: a raider's, a boss's, and the end of a boss's wreck. */
export const BLAST = { small: 1, big: 2.4, last: 3.6 } as const;

/**
 * These requests are reused by every explosion. A field keeps its last value until it is set
 * again, so whatever varies must be written before each emitPuff.
 */
const flash: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.004, shape: "glow", opacity: 1, growth: 0.05 };
const ring: PuffRequest = { x: 0, y: 0, z: 0, shape: "ring", opacity: 0.85 };
const disk: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.002, shape: "disk" };
const smoke: PuffRequest = { x: 0, y: 0, z: 0, growth: 0.03, color: 0x17120f, opacity: 0.62 };
const fire: PuffRequest = { x: 0, y: 0, z: 0, growth: 0.035, opacity: 0.95 };
const shard: PuffRequest = { x: 0, y: 0, z: 0, shape: "box", additive: true, opacity: 0.86 };
const debris: PuffRequest = { x: 0, y: 0, z: 0, shape: "tetra", color: 0x2a2d33 };

/**
 * The position goes into all requests first, because light() then raises the ring and the disk
 * where the blast is too low.
 */
export function emitCinematicExplosion(
  position: Vector3Like,
  color = 0xff7a1a,
  secondary = 0xfff2bf,
  size: number = BLAST.small,
): void {
  for (const puff of [flash, ring, disk, smoke, fire, shard, debris]) {
    puff.x = position.x;
    puff.y = position.y;
    puff.z = position.z;
  }
  light(position.y, color, secondary, size);
  // Any size above BLAST.small takes the second number: 2.4 in high quality gives 28 shards.
  const count = SHARDS[ops.getGraphicsQuality()][size > BLAST.small ? 1 : 0];
  // The division is not rounded, so the loop rounds up: 28 / 3 is 9.33 and gives 10 clouds, and 4
  // / 3 gives 2.
  for (let i = 0; i < count / 3; i++) burn(size);
  // Every third shard, starting with the first, has the secondary colour: 10 of 28.
  for (let i = 0; i < count; i++) throwShard(i % 3 === 0 ? secondary : color, size);
  for (let i = 0; i < count / 3; i++) throwDebris(size);
}

/**
 * Two flashes share one request: a small one in the secondary colour, then a wider one in the main
 * colour that lasts longer, 20 against 14 at size 1.
 */
function light(height: number, color: number, secondary: number, size: number): void {
  flash.color = secondary;
  flash.size = 1.5 * size;
  flash.life = 9 + 5 * size;
  emitPuff(flash);
  flash.color = color;
  flash.size = 2.6 * size;
  flash.life = 12 + 8 * size;
  emitPuff(flash);
  // The lower bounds keep ring and disk above height 0 when the blast is at or below it, with the
  // ring over the disk.
  ring.y = Math.max(0.28, height);
  ring.color = color;
  ring.size = 0.5 * size;
  ring.growth = 0.16;
  ring.life = 16 + 9 * size;
  emitPuff(ring);
  disk.y = Math.max(0.05, height);
  disk.color = color;
  disk.size = 1.05 * size;
  disk.opacity = 0.24;
  disk.life = 20 + 9 * size;
  disk.growth = 0.05;
  emitPuff(disk);
}

/** Smoke first: what comes later lies over it. */
function burn(size: number): void {
  const heading = random() * Math.PI * 2;
  const speed = randomBetween(0.008, 0.03) * size;
  // Smoke and fire start with the same sideways speed, so a flame sets out together with its
  // cloud. At size 1 the fire lives 26 at most and the smoke at least 38, which leaves the smoke
  // behind.
  smoke.vx = fire.vx = Math.cos(heading) * speed;
  smoke.vz = fire.vz = Math.sin(heading) * speed;
  smoke.vy = randomBetween(0.012, 0.035) * size;
  smoke.size = randomBetween(0.24, 0.42) * size;
  smoke.life = randomBetween(38, 64);
  emitPuff(smoke);
  fire.vy = randomBetween(0, 0.03) * size;
  fire.size = randomBetween(0.26, 0.46) * size;
  fire.life = randomBetween(12, 26) * Math.sqrt(size);
  fire.color = randomOf(FIRE);
  emitPuff(fire);
}

function throwShard(color: number, size: number): void {
  const heading = random() * Math.PI * 2;
  // The square root tempers big blasts: at size 3.6 shards are about 1.9 times as fast and as
  // long, not 3.6 times.
  const speed = randomBetween(0.035, 0.11) * Math.sqrt(size);
  shard.vx = Math.cos(heading) * speed;
  shard.vy = randomBetween(0.03, 0.12) * Math.sqrt(size);
  shard.vz = Math.sin(heading) * speed;
  tumble(shard);
  // Equal width and height with a far greater length make the box a thin splinter.
  shard.sx = shard.sy = randomBetween(0.018, 0.045) * Math.sqrt(size);
  shard.sz = randomBetween(0.2, 0.5) * Math.sqrt(size);
  shard.color = color;
  shard.life = randomBetween(22, 38) * Math.sqrt(size);
  emitPuff(shard);
}

function throwDebris(size: number): void {
  const heading = random() * Math.PI * 2;
  const speed = randomBetween(0.03, 0.09) * Math.sqrt(size);
  debris.vx = Math.cos(heading) * speed;
  debris.vy = randomBetween(0.05, 0.12) * Math.sqrt(size);
  debris.vz = Math.sin(heading) * speed;
  tumble(debris);
  // Unlike the shards, debris grows in full proportion to the blast, while its life does not
  // depend on it.
  debris.size = randomBetween(0.05, 0.12) * size;
  debris.life = randomBetween(40, 70);
  emitPuff(debris);
}

/**
 * Writes a random attitude and a spin in either direction into the request it is given, so it must
 * run before that request is emitted.
 */
function tumble(puff: PuffRequest): void {
  puff.rx = random() * Math.PI;
  puff.ry = random() * Math.PI;
  puff.rz = random() * Math.PI;
  puff.spin = randomBetween(-0.2, 0.2);
}
