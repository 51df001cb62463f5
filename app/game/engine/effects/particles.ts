/**
 * All short-lived light, fire, smoke and debris. Whoever wants a particle writes
 * one into a pool here; each pool is one draw. They move with the simulation
 * steps, also in pauses and menus.
 */
import { BoxGeometry, MathUtils, PlaneGeometry, TetrahedronGeometry } from "three";
import { stepFraction } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import { getHero } from "../../core/state/lookups";
import { stage } from "../../core/state/stage";
import { keepShipInView } from "./clear-view";
import { ParticlePool, type PuffRequest } from "./particle-pool";
import { bodyMaterial, particleView, roundMaterial } from "./particle-shader";

/** Most live bodies over all pools, by quality. */
const MAX_LIVE = { low: 320, medium: 600, high: 900, cinematic: 600 };
const CAPACITY = 900;
/** Glows, rings and disks are large, so the quality's own limit on effects holds for them. */
const LIGHT_CAPACITY = 420;

const bodies = {
  box: new ParticlePool("box", new BoxGeometry(1, 1, 1), bodyMaterial(), CAPACITY),
  sphere: new ParticlePool("sphere", new PlaneGeometry(2, 2), roundMaterial(), CAPACITY),
  tetra: new ParticlePool("tetra", new TetrahedronGeometry(1), bodyMaterial(), CAPACITY),
};
const lights = new ParticlePool("light", new PlaneGeometry(2, 2), roundMaterial(), LIGHT_CAPACITY);
const pools = [bodies.sphere, bodies.tetra, bodies.box, lights];

/** Steps that the pools have lived. */
let now = 0;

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
  if (isLight) lights.write(puff, now, Math.min(LIGHT_CAPACITY, ops.getQualityPreset().maxParticles));
  else bodies[shape].write(puff, now);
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

on("ready", () => {
  stage.scene.add(...pools.map(({ mesh }) => mesh));
});

on("frame", () => {
  particleView.time.value = now + stepFraction();
  const { camera, canvas } = stage;
  particleView.pixel.value = (2 * Math.tan(MathUtils.degToRad(camera.fov / 2))) / canvas.height;
  keepShipInView(getHero().radius);
  for (const pool of pools) pool.show();
});

declare module "../../core/services" {
  interface Services {
    VirizaParticleBatch: {
      live(): number;
      clear(): void;
      /** False when the pools are full. */
      emitPuff(request: PuffRequest): boolean;
      hasRoom(): boolean;
    };
  }
}

publish("VirizaParticleBatch", { live: liveParticles, clear: clearParticles, emitPuff, hasRoom });
