/** What a shot does besides its damage where it hits a meteor: sparks, splashes, and the bonuses of the guns that act there. */
import { clock } from "../../core/loop/clock";
import { define, ops } from "../../core/operations";
import { hasArrived } from "../../core/scene/space";
import type { PlayerProjectileRecord, VirizaRecord } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { drawArc } from "./arcs";
import { meteorDamage, meteorsNear, slowDown } from "./meteor-hits";
import { addSpecializationHit } from "./specialization-hits";
import { hasStrongBonus } from "./weapon-identity";

declare module "../../core/operations" {
  interface Operations {
    /** What a weapon does besides its damage to a meteor that it hits. */
    applyWeaponImpactEffects(projectile: PlayerProjectileRecord, hit: VirizaRecord): void;
  }
}

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** The time of the last slowing by cold, and cold hits since the last shatter. */
    __arsSlowAt?: number;
    __arsFrost?: number;
  }
}

/** Time between two slowings by cold, in ms, and what is left of the speed each time. */
const SLOW_GAP = 450;
const SLOW = 0.82;
/** How far shards and the shockwave reach. */
const SHARD_REACH = 3.2;
const NOVA_REACH = 4.2;
const SHARDS = 3;

define("applyWeaponImpactEffects", (shot, hit) => {
  const { position } = hit.mesh;
  const { splash } = shot.identity;
  emitGlowFlash(position, shot.color, splash ? 0.76 : 0.42, 14);
  emitParticles(shot.mesh.position, 7, shot.color, true);
  emitEnergyRing(shot.mesh.position, shot.color, 0.12, 0.018);
  if (splash) splashRound(shot, hit, splash);
  const isStrong = hasStrongBonus(shot.weaponId);
  if (shot.weaponId === "void") split(shot, hit, isStrong ? 0.45 : 0.3);
  if (shot.novaBurst) sendShockwave(shot, hit);
  addSpecializationHit(shot, hit);
  // Last, for its shatter may be the meteor's end.
  if (shot.weaponId === "frost") freeze(shot, hit, isStrong ? 1.3 : 0.9);
});

function splashRound(shot: PlayerProjectileRecord, hit: VirizaRecord, splash: number): void {
  const { position } = hit.mesh;
  const reach = 1.35 + splash;
  for (const meteor of meteorsNear(hit, reach)) {
    ops.hurtViriza(meteor, shot.virizaDamage * splash * 0.52, shot.color, 4, 1500);
  }
  for (const enemy of run.enemies) {
    if (!hasArrived(enemy) || enemy.mesh.position.distanceTo(position) >= reach) continue;
    ops.damageEnemy(enemy, shot.damage * splash * 0.28, shot.color, shot);
  }
}

/** Cold slows a meteor, and every third hit shatters it for a share of the shot's damage. */
function freeze(shot: PlayerProjectileRecord, meteor: VirizaRecord, share: number): void {
  const now = clock.now();
  if (meteor.__arsSlowAt === undefined || now - meteor.__arsSlowAt > SLOW_GAP) {
    meteor.__arsSlowAt = now;
    slowDown(meteor, SLOW);
  }
  meteor.__arsFrost = (meteor.__arsFrost ?? 0) + 1;
  if (meteor.__arsFrost < 3 || meteor.health <= 0) return;
  meteor.__arsFrost = 0;
  emitEnergyRing(meteor.mesh.position, 0xd8f6ff, 0.32, 0.03);
  ops.hurtViriza(meteor, meteorDamage(shot) * share, 0x9ee7ff, 3, 1400);
}

function split(shot: PlayerProjectileRecord, hit: VirizaRecord, share: number): void {
  const { position } = hit.mesh;
  for (const meteor of meteorsNear(hit, SHARD_REACH).slice(0, SHARDS)) {
    drawArc(position, meteor.mesh.position, 0x8c7dff);
    emitGlowFlash(meteor.mesh.position, 0xff8bd1, 0.35, 10);
    ops.hurtViriza(meteor, meteorDamage(shot) * share, 0x8c7dff, 3, 1400);
  }
}

function sendShockwave(shot: PlayerProjectileRecord, hit: VirizaRecord): void {
  const { position } = hit.mesh;
  emitEnergyRing(position, 0xffd34f, 0.9, 0.05);
  emitGlowFlash(position, 0xffffff, 1.2, 18);
  shakeCamera(0.12);
  for (const meteor of meteorsNear(hit, NOVA_REACH)) {
    ops.hurtViriza(meteor, meteorDamage(shot) * 4, 0xffd34f, 3, 1400);
  }
}
