/** The general-purpose particle effects: bursts, glows, rings and smoke. */
import type { Vector3Like } from "three";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import type { EnemyProjectileRecord } from "../../core/state/records";
import { glowScale } from "../../core/state/settings";
import { random, randomBetween } from "../../core/values/random";
import { burstConditions, burstSize, glowLife, glowSize } from "./burst-scale";
import { effectsLevel } from "./effects-level";
import type { PuffRequest } from "./particle-pool";
import { emitPuff } from "./particles";

/** Returns a counter whose result is true on every nth call, and never for n = 0. */
export function everyNth(): (n: number) => boolean {
  let calls = 0;
  return (n) => {
    if (n === 0) return false;
    calls = (calls + 1) % n;
    return calls === 0;
  };
}

const spark: PuffRequest = { x: 0, y: 0, z: 0, additive: true };

/** Emits a burst of sparks and orbs. */
export function emitParticles(position: Vector3Like, count: number, color: number, tiny = false): void {
  const size = burstSize(count, burstConditions());
  spark.x = position.x;
  spark.y = position.y;
  spark.z = position.z;
  spark.color = color;
  spark.life = tiny ? 22 : 45;
  for (let i = 0; i < size; i++) {
    const isSplinter = random() > 0.62;
    spark.shape = isSplinter ? "box" : "sphere";
    spark.size = isSplinter ? (tiny ? 0.025 : 0.045) : tiny ? 0.035 : 0.065;
    spark.sz = isSplinter ? (tiny ? 0.16 : 0.28) : spark.size;
    spark.vx = randomBetween(-0.055, 0.055);
    spark.vy = randomBetween(0.03, 0.12);
    spark.vz = randomBetween(-0.055, 0.055);
    spark.rx = random() * Math.PI;
    spark.ry = random() * Math.PI;
    spark.rz = random() * Math.PI;
    spark.spin = isSplinter ? randomBetween(-0.12, 0.12) : 0;
    if (!emitPuff(spark)) return;
  }
}

const glow: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.012, shape: "glow", opacity: 0.8, growth: 0.055 };
const glowTurn = everyNth();

/** Emits a glow that rises and grows; `life` is in steps. */
export function emitGlowFlash(position: Vector3Like, color: number, scale = 0.5, life = 16): void {
  if (!glowTurn(effectsLevel() === 0 ? 2 : 1)) return;
  const conditions = burstConditions();
  const size = glowSize(scale, conditions) * glowScale();
  glow.x = position.x;
  glow.y = position.y;
  glow.z = position.z;
  glow.color = color;
  glow.size = size / 2;
  glow.life = glowLife(life, conditions.reducedMotion);
  emitPuff(glow);
}

const ring: PuffRequest = { x: 0, y: 0, z: 0, shape: "ring" };
const ringTurn = everyNth();

/** Emits a flat ring that grows by `growth` times its radius per step. */
export function emitEnergyRing(position: Vector3Like, color: number, radius = 0.18, growth = 0.04): void {
  if (!ringTurn(effectsLevel() === 0 ? 2 : 1)) return;
  ring.x = position.x;
  ring.y = position.y;
  ring.z = position.z;
  ring.vy = 0.012;
  ring.color = color;
  ring.size = radius;
  ring.growth = growth;
  ring.life = 28;
  ring.opacity = 0.72;
  emitPuff(ring);
}

/** Minimum time between two shockwaves, by quality. */
const SHOCKWAVE_GAP_MS = { low: 450, medium: 260, high: 160, cinematic: 160 };
let lastShockwaveAt = -Infinity;
const shockwaveTurn = everyNth();

/** Emits an expanding shockwave on the deck, unless there was one just before. */
export function emitShockwave(position: Vector3Like, color: number): void {
  if (!shockwaveTurn(effectsLevel() === 0 ? 2 : 1)) return;
  const now = clock.now();
  if (now - lastShockwaveAt < SHOCKWAVE_GAP_MS[ops.getGraphicsQuality()]) return;
  lastShockwaveAt = now;
  ring.x = position.x;
  ring.y = Math.max(0.35, position.y);
  ring.z = position.z;
  ring.vy = 0.005;
  ring.color = color;
  ring.size = 0.5;
  ring.growth = 0.09;
  ring.life = 34;
  ring.opacity = 0.47;
  emitPuff(ring);
}

const smoke: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.004, life: 55, opacity: 0.35, color: 0x9ca3af };
const smokeTurn = everyNth();

/** Emits a puff of smoke behind a missile. */
export function spawnMissileSmoke({ mesh, velocity }: EnemyProjectileRecord): void {
  if (!mesh || !smokeTurn(3 - effectsLevel())) return;
  const back = -0.45 / (velocity.length() || 1);
  smoke.x = mesh.position.x + velocity.x * back + randomBetween(-0.06, 0.06);
  // The visible model may be offset upwards from the shot's position.
  smoke.y = mesh.position.y + (mesh.children[0]?.position.y ?? 0) + randomBetween(-0.06, 0.06);
  smoke.z = mesh.position.z + velocity.z * back + randomBetween(-0.06, 0.06);
  smoke.size = randomBetween(0.09, 0.17);
  smoke.growth = randomBetween(0.012, 0.03);
  emitPuff(smoke);
}

exposeToConsole({ emitParticles, emitGlowFlash, emitEnergyRing, emitShockwave, spawnMissileSmoke });
