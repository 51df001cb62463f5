/** What the specializations of the mounted gun do where a shot hits a meteor: splash, burn, slow, and jumps to the next. */
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import type { PlayerProjectileRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { random } from "../../core/values/random";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { drawArc } from "./arcs";
import { meteorDamage, meteorsNear, slowDown } from "./meteor-hits";
import { specializationEffects } from "./specializations";

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** It burns for so much health a second. */
    __burn?: { dps: number; burnsUntil: number; burnedAt: number };
  }
}

const BURN_MS = 2000;
const BURN_TICK_MS = 250;
const FLAME = 0xff7a1a;
/** How far a hit jumps, and the share of the damage that it takes along. */
const JUMP_REACH = 5.5;
const JUMP_SHARE = 0.6;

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
    // A fire that is fed burns on: quick guns would else put it out with every hit.
    hit.__burn = { dps: damage * fx.burn, burnsUntil: now + BURN_MS, burnedAt: hit.__burn?.burnedAt ?? now };
  }
  if (fx.slow > 0) slowDown(hit, 1 - fx.slow);
  const jumps = shot.specChain ?? 0;
  shot.specChain = 0;
  jumpOn(shot, hit, jumps);
  if (shot.empowered) emitGlowFlash(position, 0xfff2a8, 0.9, 14);
}

/** All that strengthens damage counts here too, except criticals; a shield wards it off. */
function hurt(meteor: VirizaRecord, amount: number, color: number): void {
  ops.hurtViriza(meteor, ops.applyCombatDamage(meteor, amount, color, false).damage, color, 0, 1200);
}

function jumpOn(shot: PlayerProjectileRecord, from: VirizaRecord, jumps: number): void {
  if (jumps < 1) return;
  const next = meteorsNear(from, JUMP_REACH).find((meteor) => !shot.hitTargets.has(meteor));
  if (!next) return;
  drawArc(from.mesh.position, next.mesh.position, shot.color);
  shot.hitTargets.add(next);
  hurt(next, meteorDamage(shot) * JUMP_SHARE, shot.color);
  jumpOn(shot, next, jumps - 1);
}

/** One step of all meteors that burn. */
export function burnMeteors(now: number): void {
  for (const meteor of run.obstacles) {
    const amount = burnt(meteor, now);
    if (amount > 0) hurt(meteor, amount, FLAME);
  }
}

/** What the fire takes in this step: it bites a few times a second. */
function burnt(meteor: VirizaRecord, now: number): number {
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
