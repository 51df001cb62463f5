/** Specialization effects on hit meteors: splash damage, burning, slowing, and jumps to other meteors. */
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import type { PlayerProjectileRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { random } from "../../core/values/random";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { hurtViriza } from "../threats/hurt-meteor";
import { drawArc } from "./arcs";
import { meteorDamage, meteorsNear, slowDown } from "./meteor-hits";
import { specializationEffects } from "./specializations";

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** Burning: damage per second, its end, and the time of the last tick. */
    __burn?: { dps: number; burnsUntil: number; burnedAt: number };
  }
}

const BURN_MS = 2000;
const BURN_TICK_MS = 250;
const FLAME = 0xff7a1a;
const JUMP_DISTANCE = 5.5;
/** Damage of a jump, as a share of the shot's. */
const JUMP_DAMAGE = 0.6;

export function addSpecializationHit(shot: PlayerProjectileRecord, hit: VirizaRecord): void {
  const fx = specializationEffects();
  if (shot.weaponId !== fx.id || !run.obstacles.includes(hit)) return;
  const damage = meteorDamage(shot);
  const { position } = hit.mesh;
  if (fx.splash) {
    const [radius, share] = fx.splash;
    for (const meteor of meteorsNear(hit, radius)) hurt(meteor, damage * share, shot.color);
    emitEnergyRing(position, shot.color, radius * 0.35, 0.05);
  }
  if (fx.burn > 0) {
    const now = clock.now();
    // Keep the time of the last tick: otherwise, a fast gun would delay the next one with every hit.
    hit.__burn = { dps: damage * fx.burn, burnsUntil: now + BURN_MS, burnedAt: hit.__burn?.burnedAt ?? now };
  }
  if (fx.slow > 0) slowDown(hit, 1 - fx.slow);
  const jumps = shot.specChain ?? 0;
  shot.specChain = 0;
  jumpToNext(shot, hit, jumps);
  if (shot.empowered) emitGlowFlash(position, 0xfff2a8, 0.9, 14);
}

/** Applies damage with all bonuses, but without criticals. Shields block it. */
function hurt(meteor: VirizaRecord, amount: number, color: number): void {
  hurtViriza(meteor, ops.applyCombatDamage(meteor, amount, color, false).damage, color, 0, 1200);
}

function jumpToNext(shot: PlayerProjectileRecord, from: VirizaRecord, jumps: number): void {
  if (jumps < 1) return;
  const next = meteorsNear(from, JUMP_DISTANCE).find((meteor) => !shot.hitTargets.has(meteor));
  if (!next) return;
  drawArc(from.mesh.position, next.mesh.position, shot.color);
  shot.hitTargets.add(next);
  hurt(next, meteorDamage(shot) * JUMP_DAMAGE, shot.color);
  jumpToNext(shot, next, jumps - 1);
}

/** One step of all burning meteors. */
export function burnMeteors(now: number): void {
  for (const meteor of run.obstacles) {
    const amount = burnDamage(meteor, now);
    if (amount > 0) hurt(meteor, amount, FLAME);
  }
}

/** Burn damage in this step. Meteors only take it a few times per second. */
function burnDamage(meteor: VirizaRecord, now: number): number {
  const burn = meteor.__burn;
  if (!burn) return 0;
  if (now > burn.burnsUntil) {
    meteor.__burn = undefined;
    return 0;
  }
  const elapsed = now - burn.burnedAt;
  if (elapsed < BURN_TICK_MS) return 0;
  burn.burnedAt = now;
  const { x, y, z } = meteor.mesh.position;
  if (random() < 0.6) emitParticles({ x, y: y + 0.3, z }, 2, FLAME, true);
  return (burn.dps * elapsed) / 1000;
}
