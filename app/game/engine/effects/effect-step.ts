/** One simulation step of everything that lights up and fades, in every state of the run. */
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

/** Most effects with a mesh of their own that move in one step, by quality; the others wait. */
const BUDGET = { low: 60, medium: 115, high: 180, cinematic: 115 };
/** Effects with at most this many steps left go first. */
const SHORT_LIFE = 18;

/** One step of all effects, in every state of the run. */
export function updateParticles(): void {
  if (run.particles.length > 0) stepOwnMeshes(run.particles);
  stepDamageNumbers();
  stepHitFlashes();
  stepParticles();
}

on("fieldCleared", () => {
  clearDamageNumbers();
  clearHitFlashes();
  clearParticles();
});

/** Moves, fades and ends the effects that other rooms draw with meshes of their own. */
function stepOwnMeshes(list: ParticleRecord[]): void {
  bringShortLivesForward(list);
  const budget = BUDGET[ops.getGraphicsQuality()];
  let kept = 0;
  for (let i = 0; i < list.length; i++) {
    const effect = list[i] as ParticleRecord;
    if (effect.__dead || !effect.mesh) continue;
    if (i < budget && !stepOne(effect)) {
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

/** False once the effect has ended. */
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
    const left = Math.min(1, Math.max(0, effect.life / (effect.initialLife ?? 45)));
    material.opacity = left * effect.baseOpacity;
  }
  if (effect.life <= 0) return false;
  if (scaleGrowth) mesh.scale.addScalar(scaleGrowth);
  return true;
}

exposeToConsole({ updateParticles });
