/**
 * What a shot does to meteors besides its direct damage: splash damage, gun bonuses that act on hits, and visual
 * effects.
 */
import { clock } from "../../core/loop/clock";
import { define, ops } from "../../core/operations";
import { hasArrived } from "../../core/scene/space";
import type { PlayerProjectileRecord, VirizaRecord } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { hurtViriza } from "../threats/hurt-meteor";
import { drawArc } from "./arcs";
import { meteorDamage, meteorsNear, slowDown } from "./meteor-hits";
import { addSpecializationHit } from "./specialization-hits";
import { bonusOf } from "./weapon-identity";

declare module "../../core/operations" {
  interface Operations {
    /** Everything that a hit on a meteor causes besides its direct damage. */
    applyWeaponImpactEffects(projectile: PlayerProjectileRecord, hit: VirizaRecord): void;
  }
}

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** When frost last slowed it, and the number of frost hits since it last shattered. */
    __arsSlowAt?: number;
    __arsFrost?: number;
  }
}

/** Frost slows a meteor at most this often, by this factor. */
const SLOW_INTERVAL_MS = 450;
const SLOW_FACTOR = 0.82;
const MAX_SHARDS = 3;
const SHARD_RADIUS = 3.2;
const SHOCKWAVE_RADIUS = 4.2;

define("applyWeaponImpactEffects", (shot, hit) => {
  const { position } = hit.mesh;
  const { splash } = shot.identity;
  emitGlowFlash(position, shot.color, splash ? 0.76 : 0.42, 14);
  emitParticles(shot.mesh.position, 7, shot.color, true);
  emitEnergyRing(shot.mesh.position, shot.color, 0.12, 0.018);
  if (splash) applySplash(shot, hit, splash);
  const { shards, shatter } = bonusOf(shot.weaponId);
  if (shards) throwShards(shot, hit, shards);
  if (shot.novaBurst) emitDamageWave(shot, hit);
  addSpecializationHit(shot, hit);
  // This must be last, because it may destroy the meteor.
  if (shatter) freeze(shot, hit, shatter);
});

function applySplash(shot: PlayerProjectileRecord, hit: VirizaRecord, splash: number): void {
  const { position } = hit.mesh;
  const radius = 1.35 + splash;
  for (const meteor of meteorsNear(hit, radius)) {
    hurtViriza(meteor, shot.virizaDamage * splash * 0.52, shot.color, 4, 1500);
  }
  for (const enemy of run.enemies) {
    if (!hasArrived(enemy) || enemy.mesh.position.distanceTo(position) >= radius) continue;
    ops.damageEnemy(enemy, shot.damage * splash * 0.28, shot.color, shot);
  }
}

/** Slows a meteor. Every third hit also does a share of the shot's damage again. */
function freeze(shot: PlayerProjectileRecord, meteor: VirizaRecord, share: number): void {
  const now = clock.now();
  if (meteor.__arsSlowAt === undefined || now - meteor.__arsSlowAt > SLOW_INTERVAL_MS) {
    meteor.__arsSlowAt = now;
    slowDown(meteor, SLOW_FACTOR);
  }
  meteor.__arsFrost = (meteor.__arsFrost ?? 0) + 1;
  if (meteor.__arsFrost < 3 || meteor.health <= 0) return;
  meteor.__arsFrost = 0;
  emitEnergyRing(meteor.mesh.position, 0xd8f6ff, 0.32, 0.03);
  hurtViriza(meteor, meteorDamage(shot) * share, 0x9ee7ff, 3, 1400);
}

function throwShards(shot: PlayerProjectileRecord, hit: VirizaRecord, share: number): void {
  const { position } = hit.mesh;
  for (const meteor of meteorsNear(hit, SHARD_RADIUS).slice(0, MAX_SHARDS)) {
    drawArc(position, meteor.mesh.position, 0x8c7dff);
    emitGlowFlash(meteor.mesh.position, 0xff8bd1, 0.35, 10);
    hurtViriza(meteor, meteorDamage(shot) * share, 0x8c7dff, 3, 1400);
  }
}

function emitDamageWave(shot: PlayerProjectileRecord, hit: VirizaRecord): void {
  const { position } = hit.mesh;
  emitEnergyRing(position, 0xffd34f, 0.9, 0.05);
  emitGlowFlash(position, 0xffffff, 1.2, 18);
  shakeCamera(0.12);
  for (const meteor of meteorsNear(hit, SHOCKWAVE_RADIUS)) {
    hurtViriza(meteor, meteorDamage(shot) * 4, 0xffd34f, 3, 1400);
  }
}
