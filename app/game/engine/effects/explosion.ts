/** Large explosions: flashes, a fireball that turns to smoke, a ring on the deck, shards and debris. */
import { Vector3, type Vector3Like } from "three";
import { ops } from "../../core/operations";
import { random, randomBetween, randomOf } from "../../core/values/random";
import { emitEnergyRing, emitGlowFlash } from "./emitters";
import { addExplosionSprite } from "./explosion-sprites";
import type { PuffRequest } from "./particle-pool";
import { emitPuff } from "./particles";

type Range = readonly [min: number, max: number];
type FlashSize = readonly [scale: number, life: number];

interface Blast {
  /** Number of shards by quality. There is one piece of debris for every three shards. */
  shards: Readonly<Record<"low" | "medium" | "high" | "cinematic", number>>;
  /** Size and lifetime in steps of the two flashes, one in each colour. */
  flashes: readonly [main: FlashSize, secondary: FlashSize];
  ring: readonly [radius: number, growth: number];
  disk: Readonly<Pick<PuffRequest, "size" | "opacity" | "life" | "growth">>;
  /** The shards' upward and sideways speed in units per step, their length in units and their lifetime in steps. */
  rise: Range;
  speed: Range;
  length: Range;
  life: Range;
  /** Radius of the fireball. */
  fire: number;
}

const SMALL: Blast = {
  shards: { low: 4, medium: 8, high: 14, cinematic: 22 },
  flashes: [
    [1.05, 22],
    [0.72, 18],
  ],
  ring: [0.42, 0.055],
  disk: { size: 1.05, opacity: 0.2, life: 28, growth: 0.04 },
  rise: [0.03, 0.1],
  speed: [0.035, 0.1],
  length: [0.18, 0.48],
  life: [22, 38],
  fire: 0.5,
};
const BIG: Blast = {
  shards: { low: 8, medium: 16, high: 28, cinematic: 42 },
  flashes: [
    [1.8, 34],
    [1.28, 26],
  ],
  ring: [0.9, 0.09],
  disk: { size: 1.9, opacity: 0.28, life: 42, growth: 0.065 },
  rise: [0.03, 0.16],
  speed: [0.055, 0.17],
  length: [0.32, 0.78],
  life: [34, 58],
  fire: 1,
};

const FIRE = [0xffa63c, 0xff8a2c, 0xff6a1a];

const disk: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.002, shape: "disk" };
const shard: PuffRequest = { x: 0, y: 0, z: 0, shape: "box", additive: true };
const debris: PuffRequest = { x: 0, y: 0, z: 0, shape: "tetra", color: 0x2a2d33 };

export function emitCinematicExplosion(
  position: Vector3Like,
  color = 0xff7a1a,
  secondary = 0xfff2bf,
  isBig = false,
): void {
  const blast = isBig ? BIG : SMALL;
  const { x, y, z } = position;
  for (const puff of [disk, shard, debris]) Object.assign(puff, { x, y, z });
  const [mainFlash, secondaryFlash] = blast.flashes;
  emitGlowFlash(position, color, ...mainFlash);
  emitGlowFlash(position, secondary, ...secondaryFlash);
  emitEnergyRing({ x, y: Math.max(0.28, y), z }, color, ...blast.ring);
  emitPuff(Object.assign(disk, blast.disk, { y: Math.max(0.05, y), color }));

  const count = blast.shards[ops.getGraphicsQuality()];
  addExplosionSprite("blast", position, blast.fire, randomOf(FIRE));
  for (let i = 0; i < count; i++) throwShard(i % 3 === 0 ? secondary : color, blast);
  for (let i = 0; i < count / 3; i++) throwDebris(2 * blast.fire);
}

const blastPosition = new Vector3();

/** The explosion of something huge: one blast in the middle and smaller ones all around. */
export function emitHugeExplosion(position: Vector3Like, color: number, radius: number): void {
  emitCinematicExplosion(position, color, 0xfff2bf, true);
  addExplosionSprite("ring", blastPosition.copy(position).setY(0.25), radius, 0xffb36a);
  for (let i = 0; i < 5; i++) {
    const heading = ((i + random()) * 2 * Math.PI) / 5;
    blastPosition.set(Math.cos(heading), randomBetween(0, 0.5), Math.sin(heading)).multiplyScalar(0.9 * radius);
    addExplosionSprite("blast", blastPosition.add(position), randomBetween(0.4, 0.6) * radius, randomOf(FIRE));
  }
  addExplosionSprite("blast", position, radius, FIRE[0] as number);
}

function throwShard(color: number, { rise, speed, length, life }: Blast): void {
  fling(shard, randomBetween(...speed), randomBetween(...rise));
  shard.sx = randomBetween(0.018, 0.045);
  shard.sy = randomBetween(0.018, 0.045);
  shard.sz = randomBetween(...length);
  shard.color = color;
  shard.life = randomBetween(...life);
  // Shards with a short life start fainter.
  shard.opacity = shard.life / life[1];
  emitPuff(shard);
}

function throwDebris(size: number): void {
  fling(debris, randomBetween(0.03, 0.09), randomBetween(0.05, 0.12));
  debris.size = randomBetween(0.05, 0.12) * size;
  debris.life = randomBetween(40, 70);
  emitPuff(debris);
}

/** Gives a particle a random direction and spin. */
function fling(puff: PuffRequest, speed: number, rise: number): void {
  const heading = random() * Math.PI * 2;
  puff.vx = Math.cos(heading) * speed;
  puff.vy = rise;
  puff.vz = Math.sin(heading) * speed;
  puff.rx = random() * Math.PI;
  puff.ry = random() * Math.PI;
  puff.rz = random() * Math.PI;
  puff.spin = randomBetween(-0.2, 0.2);
}
