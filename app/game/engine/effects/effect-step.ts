/** Updates all short-lived effects by one simulation step, also while the run is paused or over. */
import type { Material, Mesh } from "three";
import { exposeToConsole } from "../../core/console-names";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import type { ParticleRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { releaseParticleItem } from "../scene/disposal";
import { clearDamageNumbers, stepDamageNumbers } from "./damage-numbers";
import { clearHitFlashes, stepHitFlashes } from "./hit-flash";
import { GRAVITY } from "./particle-shader";
import { clearParticles, stepParticles } from "./particles";

/** How many effects with their own mesh are updated per step, by quality. The others freeze until there is room. */
const MAX_UPDATES = { low: 60, medium: 115, high: 180, cinematic: 115 };
/** Effects with at most this many steps left are updated first. */
const SHORT_LIFE = 18;

/** Updates all effects by one step. */
export function updateParticles(): void {
  if (run.particles.length > 0) stepOwnMeshes(run.particles);
  stepDamageNumbers();
  stepHitFlashes();
  stepParticles();
}

on(
  "fieldCleared",
  () => {
    clearDamageNumbers();
    clearHitFlashes();
    clearParticles();
  },
  { order: "last" },
);

/** Moves, fades and removes the effects that have their own mesh. */
function stepOwnMeshes(list: ParticleRecord[]): void {
  bringShortLivesForward(list);
  const maxUpdates = MAX_UPDATES[ops.getGraphicsQuality()];
  let kept = 0;
  for (let i = 0; i < list.length; i++) {
    const effect = list[i] as ParticleRecord;
    if (effect.__dead || !effect.mesh) continue;
    if (i < maxUpdates && !stepOne(effect)) {
      releaseParticleItem(effect);
      continue;
    }
    list[kept++] = effect;
  }
  list.length = kept;
}

function bringShortLivesForward(list: ParticleRecord[]): void {
  let front = 0;
  for (let i = 0; i < list.length; i++) {
    const effect = list[i] as ParticleRecord;
    if (effect.life > SHORT_LIFE) continue;
    list[i] = list[front] as ParticleRecord;
    list[front++] = effect;
  }
}

/** Returns false when the effect has ended. */
function stepOne(effect: ParticleRecord): boolean {
  const { mesh, velocity, spin = 0, scaleGrowth = 0 } = effect;
  if (velocity) {
    mesh.position.add(velocity);
    if (scaleGrowth <= 0) velocity.y -= GRAVITY;
  }
  effect.life -= 1;
  mesh.rotation.x += spin;
  mesh.rotation.z += spin * 0.7;
  const material = (mesh as Mesh).material as Material | undefined;
  if (material && !Array.isArray(material)) {
    effect.baseOpacity ??= scaleGrowth ? Math.min(1, material.opacity) : 1;
    const remaining = Math.min(1, Math.max(0, effect.life / (effect.initialLife ?? 45)));
    material.opacity = remaining * effect.baseOpacity;
  }
  if (effect.life <= 0) return false;
  if (scaleGrowth) mesh.scale.addScalar(scaleGrowth);
  return true;
}

exposeToConsole({ updateParticles });
