/**
 * What was hit lights up in orange and cools down at once. A flash wears
 * look-alikes of its target's materials and gives the target its own back at the
 * end; the look-alikes wait for the next flash. Only solid parts flash: halos and
 * bars would turn into blobs.
 */

import type { Color, Material, Mesh, Object3D } from "three";
import { exposeToConsole } from "../../core/console-names";
import { on } from "../../core/moments";
import { lightOf } from "../../core/scene/light-colour";
import { prefersReducedMotion } from "./burst-scale";
import { spawnPolishImpactBurst } from "./shards";

const HIT_FEEDBACK_ORANGE = 0xff7a1a;
/** Strength of the light at the moment of the hit. */
const GLOW = 1.2;
/** Steps that a flash lasts, whatever the caller asks for. */
const LIFE = { full: 9, reduced: 6 };

type Worn = Material | Material[];
type Coloured = Material & { color?: Color; emissive?: Color; emissiveIntensity?: number };

/** The flashing parts of a target, with what each wore before and wears now, in lists side by side. */
interface Flash {
  target: Object3D | null;
  life: number;
  initialLife: number;
  parts: Mesh[];
  own: Worn[];
  worn: Worn[];
}

const orange = lightOf(HIT_FEEDBACK_ORANGE);
/** What is lit glows in orange by itself; all the light of the scene on top of that would wash it out. */
const ember = lightOf(HIT_FEEDBACK_ORANGE).multiplyScalar(0.25);
/** Look-alikes that no flash wears now. Others may share a target's materials, but never its flash. */
const spares = new WeakMap<Worn, Worn[]>();
/** The running flashes; those that ended wait behind them to be used again. */
const flashes: Flash[] = [];
let running = 0;

function lookAlikeOf(own: Material): Material {
  const worn = own.clone();
  worn.onBeforeCompile = own.onBeforeCompile;
  worn.customProgramCacheKey = own.customProgramCacheKey;
  worn.userData = { pooled: true };
  own.addEventListener("dispose", () => worn.dispose());
  return worn;
}

function takeLookAlike(own: Worn): Worn {
  return spares.get(own)?.pop() ?? (Array.isArray(own) ? own.map(lookAlikeOf) : lookAlikeOf(own));
}

function keepLookAlike(own: Worn, worn: Worn): void {
  const waiting = spares.get(own);
  if (waiting) waiting.push(worn);
  else spares.set(own, [worn]);
}

function findFlash(target: Object3D): Flash | undefined {
  for (let i = 0; i < running; i++) if (flashes[i]?.target === target) return flashes[i];
}

/** What was hit flashes in orange; a second hit starts the flash afresh. */
export function flashCombatTarget(mesh: Object3D): void {
  if (!mesh) return;
  const flash = findFlash(mesh) ?? startFlash(mesh);
  if (!flash) return;
  flash.life = flash.initialLife;
  heat(flash);
  spawnPolishImpactBurst(mesh.position, HIT_FEEDBACK_ORANGE);
}

let filled: Flash;

/** Dresses a target; nothing when it has no solid part. */
function startFlash(target: Object3D): Flash | undefined {
  filled = flashes[running] ?? { target: null, life: 0, initialLife: 0, parts: [], own: [], worn: [] };
  flashes[running] = filled;
  target.traverse(dress);
  if (filled.parts.length === 0) return undefined;
  running += 1;
  filled.target = target;
  filled.initialLife = prefersReducedMotion() ? LIFE.reduced : LIFE.full;
  return filled;
}

function dress(node: Object3D): void {
  const part = node as Mesh;
  if (!part.isMesh || !part.material) return;
  const first = Array.isArray(part.material) ? part.material[0] : part.material;
  if (!first || first.transparent) return;
  const worn = takeLookAlike(part.material);
  filled.parts.push(part);
  filled.own.push(part.material);
  filled.worn.push(worn);
  part.material = worn;
}

/** Brings the look-alikes to the flash's present strength: all at the hit, none at the end. Large targets ask for less. */
function heat({ target, life, initialLife, own, worn }: Flash): void {
  const strength = (life / initialLife) ** 2 * (target?.userData.hitGlow ?? 1);
  for (let i = 0; i < own.length; i++) {
    const [from, to] = [own[i] as Worn, worn[i] as Worn];
    if (!Array.isArray(from)) heatOne(from, to as Material, strength);
    else
      for (let j = 0; j < from.length; j++) heatOne(from[j] as Material, (to as Material[])[j] as Material, strength);
  }
}

function heatOne(own: Coloured, worn: Coloured, strength: number): void {
  if (own.color) worn.color?.lerpColors(own.color, own.emissive ? ember : orange, strength);
  if (!own.emissive) return;
  worn.emissive?.lerpColors(own.emissive, orange, Math.min(1, 2 * strength));
  worn.emissiveIntensity = (own.emissiveIntensity ?? 1) * (1 - strength) + GLOW * strength;
}

/** One simulation step of all flashes. */
export function stepHitFlashes(): void {
  for (let i = running - 1; i >= 0; i--) {
    const flash = flashes[i] as Flash;
    flash.life -= 1;
    if (flash.life > 0) heat(flash);
    else endFlash(i);
  }
}

function endFlash(place: number): void {
  const flash = flashes[place] as Flash;
  for (let i = 0; i < flash.parts.length; i++) {
    const [part, own, worn] = [flash.parts[i] as Mesh, flash.own[i] as Worn, flash.worn[i] as Worn];
    // A part that was dressed anew in the meantime keeps that.
    if (part.material === worn) part.material = own;
    keepLookAlike(own, worn);
  }
  flash.target = null;
  flash.parts.length = flash.own.length = flash.worn.length = 0;
  running -= 1;
  flashes[place] = flashes[running] as Flash;
  flashes[running] = flash;
}

/** A target that is freed while it flashes must be freed in its own materials. */
on("objectDisposed", (target) => {
  for (let i = 0; i < running; i++) if (flashes[i]?.target === target) return endFlash(i);
});

export function clearHitFlashes(): void {
  while (running > 0) endFlash(running - 1);
}

exposeToConsole({ flashCombatTarget });
