/**
 * What was hit lights up in orange and cools down at once. A flash wears
 * look-alikes of its target's materials, made once for each material, and gives
 * the target its own back at the end. Only solid parts flash: halos and bars
 * would turn into blobs.
 */
import { Color, type Material, type Mesh, type Object3D } from "three";
import { before, define, ops } from "../core/operations";
import { prefersReducedMotion } from "./burst-scale";

declare module "../core/operations" {
  interface Operations {
    /** What was hit flashes in orange; a second hit starts the flash afresh. */
    flashCombatTarget(mesh: Object3D, color?: number, life?: number): void;
  }
}

export const HIT_FEEDBACK_ORANGE = 0xff7a1a;
/** Strength of the light at the moment of the hit. */
const GLOW = 1.8;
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

const orange = new Color(HIT_FEEDBACK_ORANGE);
const lookAlikes = new WeakMap<Material, Material>();
const lookAlikeLists = new WeakMap<Material[], Material[]>();
/** The running flashes; those that ended wait behind them to be used again. */
const flashes: Flash[] = [];
let running = 0;

function lookAlikeOf(own: Material): Material {
  let worn = lookAlikes.get(own);
  if (!worn) {
    worn = own.clone();
    worn.onBeforeCompile = own.onBeforeCompile;
    worn.customProgramCacheKey = own.customProgramCacheKey;
    worn.userData = { pooled: true };
    lookAlikes.set(own, worn);
    const free = () => worn?.dispose();
    own.addEventListener("dispose", free);
  }
  return worn;
}

function lookAlikesOf(own: Worn): Worn {
  if (!Array.isArray(own)) return lookAlikeOf(own);
  let list = lookAlikeLists.get(own);
  if (!list) {
    list = own.map(lookAlikeOf);
    lookAlikeLists.set(own, list);
  }
  return list;
}

function findFlash(target: Object3D): Flash | undefined {
  for (let i = 0; i < running; i++) if (flashes[i]?.target === target) return flashes[i];
}

define("flashCombatTarget", (mesh) => {
  if (!mesh) return;
  const flash = findFlash(mesh) ?? startFlash(mesh);
  if (!flash) return;
  flash.life = flash.initialLife;
  heat(flash);
  ops.spawnPolishImpactBurst(mesh.position, HIT_FEEDBACK_ORANGE);
});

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
  const worn = lookAlikesOf(part.material);
  filled.parts.push(part);
  filled.own.push(part.material);
  filled.worn.push(worn);
  part.material = worn;
}

/** Brings the look-alikes to the flash's present strength: all at the hit, none at the end. */
function heat({ life, initialLife, own, worn }: Flash): void {
  const strength = (life / initialLife) ** 2;
  for (let i = 0; i < own.length; i++) {
    const [from, to] = [own[i] as Worn, worn[i] as Worn];
    if (!Array.isArray(from)) heatOne(from, to as Material, strength);
    else
      for (let j = 0; j < from.length; j++) heatOne(from[j] as Material, (to as Material[])[j] as Material, strength);
  }
}

function heatOne(own: Coloured, worn: Coloured, strength: number): void {
  if (own.color) worn.color?.lerpColors(own.color, orange, strength);
  if (!own.emissive) return;
  worn.emissive?.lerpColors(own.emissive, orange, strength);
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
    const part = flash.parts[i] as Mesh;
    // A part that was dressed anew in the meantime keeps that.
    if (part.material === flash.worn[i]) part.material = flash.own[i] as Worn;
  }
  flash.target = null;
  flash.parts.length = flash.own.length = flash.worn.length = 0;
  running -= 1;
  flashes[place] = flashes[running] as Flash;
  flashes[running] = flash;
}

/** A target that is freed while it flashes must be freed in its own materials. */
before("disposeObject3D", "hit-flash-guard", (target) => {
  for (let i = 0; i < running; i++) if (flashes[i]?.target === target) return endFlash(i);
});

export function clearHitFlashes(): void {
  while (running > 0) endFlash(running - 1);
}
