/**
 * All short-lived light, fire, smoke and debris. Whoever wants a particle writes
 * one into a pool here; each pool is one draw. They move with the simulation
 * steps, also in pauses and menus.
 */
import { BoxGeometry, Color, PlaneGeometry, SphereGeometry, TetrahedronGeometry } from "three";
import type { PuffRequest } from "../core/awaited-services";
import { stepFraction } from "../core/frame-loop";
import { after, ops } from "../core/operations";
import { publish } from "../core/services";
import { stage } from "../core/stage";
import { ParticlePool } from "./particle-pool";
import { bodyMaterial, lightMaterial, poolTime } from "./particle-shader";

/** Most live bodies over all pools, by quality. */
const MAX_LIVE = { low: 320, medium: 600, high: 900, cinematic: 600 };
const CAPACITY = 900;
/** Glows, rings and disks are large, so the quality's own limit on effects holds for them. */
const LIGHT_CAPACITY = 420;

const bodies = {
  box: new ParticlePool("box", new BoxGeometry(1, 1, 1), bodyMaterial(false), CAPACITY),
  sphere: new ParticlePool("sphere", new SphereGeometry(1, 8, 6), bodyMaterial(true), CAPACITY),
  tetra: new ParticlePool("tetra", new TetrahedronGeometry(1), bodyMaterial(false), CAPACITY),
};
const lights = new ParticlePool("light", new PlaneGeometry(2, 2), lightMaterial(), LIGHT_CAPACITY);
const pools = [bodies.sphere, bodies.tetra, bodies.box, lights];

/** What the shader knows the flat lights by. */
const LIGHT_KINDS = { glow: 0, ring: 1, disk: 2 };
/** A ring's line lies at this share of its square's half side. */
const RING_LINE = 0.86;

/** Steps that the pools have lived. */
let now = 0;
const tint = new Color();

/** Live sparks, orbs, smoke and debris. */
export function liveParticles(): number {
  return bodies.box.count + bodies.sphere.count + bodies.tetra.count;
}

function hasRoom(): boolean {
  return liveParticles() < MAX_LIVE[ops.getGraphicsQuality()];
}

/** Writes one particle; false when there is no room for it. */
export function emitPuff(puff: Readonly<PuffRequest>): boolean {
  if (!stage.scene) return false;
  const shape = puff.shape ?? "sphere";
  const isLight = shape === "glow" || shape === "ring" || shape === "disk";
  if (!isLight && !hasRoom()) return false;
  const pool = isLight ? lights : bodies[shape];
  const life = puff.life || 30;
  const limit = isLight ? Math.min(LIGHT_CAPACITY, ops.getQualityPreset().maxParticles) : CAPACITY;

  const at = pool.open(now, life, limit);
  const scale = (puff.scale || 1) / (shape === "ring" ? RING_LINE : 1);
  const size = puff.size || 0.05;
  tint.set(puff.color ?? 0xffffff);
  const { numbers } = pool;
  numbers[at] = puff.x;
  numbers[at + 1] = puff.y;
  numbers[at + 2] = puff.z;
  numbers[at + 3] = now;
  numbers[at + 4] = puff.vx ?? 0;
  numbers[at + 5] = puff.vy ?? 0;
  numbers[at + 6] = puff.vz ?? 0;
  numbers[at + 7] = life;
  numbers[at + 8] = isLight ? LIGHT_KINDS[shape] : (puff.rx ?? 0);
  numbers[at + 9] = puff.ry ?? 0;
  numbers[at + 10] = puff.rz ?? 0;
  numbers[at + 11] = puff.spin ?? 0;
  numbers[at + 12] = (puff.sx || size) * scale;
  numbers[at + 13] = (puff.sy || size) * scale;
  numbers[at + 14] = (puff.sz || size) * scale;
  numbers[at + 15] = (puff.growth ?? 0) / (puff.scale || 1);
  numbers[at + 16] = tint.r;
  numbers[at + 17] = tint.g;
  numbers[at + 18] = tint.b;
  numbers[at + 19] = puff.opacity ?? 1;
  numbers[at + 20] = isLight || puff.additive ? 1 : 0;
  return true;
}

/** One simulation step of all pools. */
export function stepParticles(): void {
  now += 1;
  let live = 0;
  for (const pool of pools) {
    pool.dropEnded(now);
    live += pool.count;
  }
  // The clock starts afresh when it can, so that its fractions stay exact.
  if (live === 0) now = 0;
}

export function clearParticles(): void {
  for (const pool of pools) {
    pool.clear();
    pool.show();
  }
}

after("init", "particle-pools", (started) => {
  if (started) stage.scene.add(...pools.map(({ mesh }) => mesh));
});

after("frame", "particle-pools", () => {
  poolTime.value = now + stepFraction();
  for (const pool of pools) pool.show();
});

publish("VirizaParticleBatch", { live: liveParticles, clear: clearParticles, emitPuff, hasRoom });
