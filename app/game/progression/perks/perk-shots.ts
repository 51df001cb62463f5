/** Perks that change shots: Twin Barrel, Piercing Tips, Ricochet Rounds and Cryo Rounds. */

import { meteorsNear, slowDown } from "../../combat/weapons/meteor-hits";
import { scaleDamage } from "../../combat/weapons/shot-bonuses";
import { after, ops, wrap } from "../../core/operations";
import { getHero, getWeapon } from "../../core/state/lookups";
import type { PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { emitParticles } from "../../engine/effects/emitters";
import { perkFraction, perkLevel } from "./perk-levels";
import { volleysPerExtraMissile } from "./perks.data";

declare module "../../core/state/records" {
  interface PlayerProjectileRecord {
    /** How often it can still bounce to another meteor. */
    ricochetLeft?: number;
  }
}

const BOUNCE_RANGE = 6.5;
/** Cryo Rounds never slow a meteor below this fraction of its speed. */
const MIN_SPEED = 0.5;

after("spawnProjectile", "perks", (shot) => {
  shot.pierce += perkLevel("pierce");
  shot.ricochetLeft ??= perkLevel("ricochet");
});

let volleys = 0;

export function resetVolleyCount(): void {
  volleys = 0;
}

wrap("fireWeaponIfReady", "perks", (next) => (now) => {
  const lastVolley = run.lastShotTime;
  next(now);
  if (run.lastShotTime === lastVolley || perkLevel("twin") === 0) return;
  if (++volleys % volleysPerExtraMissile(perkLevel("twin")) !== 0) return;
  const target = ops.findPrimaryTarget(now)?.item;
  if (target) ops.spawnProjectile(target, getWeapon(), getHero().ability, 0.03, now + 0.001);
});

after("applyWeaponImpactEffects", "perks", (_, shot, hit) => {
  if (perkLevel("frost") > 0) slowDown(hit, 1 - perkFraction("frost"), MIN_SPEED);
  if (shot.ricochetLeft && run.obstacles.includes(hit)) bounce(shot, shot.ricochetLeft);
});

/** Fires a weaker shot from the point of impact at another meteor, but at none that this shot has already hit. */
function bounce(shot: PlayerProjectileRecord, bouncesLeft: number): void {
  const next = meteorsNear(shot, BOUNCE_RANGE).find((meteor) => !shot.hitTargets.has(meteor));
  if (!next) return;
  const { position } = shot.mesh;
  // Shots with the same time count as one volley. This one must not belong to the guns' volley, so its time differs.
  const bounced = ops.spawnProjectile(next, getWeapon(), getHero().ability, 0, run.lastShotTime + 0.002, position);
  bounced.damage = shot.damage;
  bounced.virizaDamage = shot.virizaDamage;
  scaleDamage(bounced, 0.5);
  bounced.pierce = 0;
  bounced.ricochetLeft = bouncesLeft - 1;
  for (const target of shot.hitTargets) bounced.hitTargets.add(target);
  bounced.mesh.scale.multiplyScalar(0.75);
  emitParticles(position, 4, 0xffffff, true);
}
