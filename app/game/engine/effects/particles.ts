/**
 * The particle system: all short-lived light, fire, smoke and debris. `emitPuff` adds a particle to one of four pools,
 * each of which is one draw call. Particles move with the simulation steps, also during pauses and behind menus.
 */
import { BoxGeometry, MathUtils, PlaneGeometry, TetrahedronGeometry } from "three";
import { stepFraction } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import { getHero } from "../../core/state/lookups";
import { stage } from "../../core/state/stage";
import { ParticlePool, type PuffRequest } from "./particle-pool";
import { bodyMaterial, particleView, roundMaterial } from "./particle-shader";
import { updateShipFade } from "./ship-fade";

/** Maximum sparks, orbs, smoke and debris over all pools, by quality. */
const MAX_LIVE = { low: 320, medium: 600, high: 900, cinematic: 600 };
const CAPACITY = 900;
/** Glows, rings and disks are large, so the quality preset's `maxParticles` limits them as well. */
const LIGHT_CAPACITY = 420;

const bodies = {
  box: new ParticlePool("box", new BoxGeometry(1, 1, 1), bodyMaterial(), CAPACITY),
  sphere: new ParticlePool("sphere", new PlaneGeometry(2, 2), roundMaterial(), CAPACITY),
  tetra: new ParticlePool("tetra", new TetrahedronGeometry(1), bodyMaterial(), CAPACITY),
};
const lights = new ParticlePool("light", new PlaneGeometry(2, 2), roundMaterial(), LIGHT_CAPACITY);
const pools = [bodies.sphere, bodies.tetra, bodies.box, lights];

/** The particles' clock, in steps. */
let currentStep = 0;

/** The number of live sparks, orbs, smoke and debris. */
export function liveParticles(): number {
  return bodies.box.count + bodies.sphere.count + bodies.tetra.count;
}

function hasRoom(): boolean {
  return liveParticles() < MAX_LIVE[ops.getGraphicsQuality()];
}

/** Emits one particle. Returns false if the limit is reached. */
export function emitPuff(puff: Readonly<PuffRequest>): boolean {
  if (!stage.scene) return false;
  const shape = puff.shape ?? "sphere";
  const isLight = shape === "glow" || shape === "ring" || shape === "disk";
  if (!isLight && !hasRoom()) return false;
  if (isLight) lights.write(puff, currentStep, Math.min(LIGHT_CAPACITY, ops.getQualityPreset().maxParticles));
  else bodies[shape].write(puff, currentStep);
  return true;
}

/** Advances all pools by one simulation step. */
export function stepParticles(): void {
  currentStep += 1;
  let live = 0;
  for (const pool of pools) {
    pool.dropEnded(currentStep);
    live += pool.count;
  }
  // Restart the clock whenever no particle is alive: the shader's floats lose precision with large times.
  if (live === 0) currentStep = 0;
}

export function clearParticles(): void {
  for (const pool of pools) {
    pool.clear();
    pool.upload();
  }
}

on("ready", () => {
  stage.scene.add(...pools.map(({ mesh }) => mesh));
});

on("frame", () => {
  particleView.time.value = currentStep + stepFraction();
  const { camera, canvas } = stage;
  particleView.pixel.value = (2 * Math.tan(MathUtils.degToRad(camera.fov / 2))) / canvas.height;
  updateShipFade(getHero().radius);
  for (const pool of pools) pool.upload();
});

declare module "../../core/services" {
  interface Services {
    VirizaParticleBatch: {
      live(): number;
      clear(): void;
      /** Returns false if the limit is reached. */
      emitPuff(request: PuffRequest): boolean;
      hasRoom(): boolean;
    };
  }
}

publish("VirizaParticleBatch", { live: liveParticles, clear: clearParticles, emitPuff, hasRoom });
