/** Perks that act on shots: more of them, through more targets, on to the next meteor, and cold enough to slow one. */

import { meteorsNear, slowDown } from "../../combat/weapons/meteor-hits";
import { strengthen } from "../../combat/weapons/shot-bonuses";
import { after, ops, wrap } from "../../core/operations";
import { getHero, getWeapon } from "../../core/state/lookups";
import type { PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { emitParticles } from "../../engine/effects/emitters";
import { levelOf, shareOf } from "./perk-levels";
import { volleysToTwin } from "./perks.data";

declare module "../../core/state/records" {
  interface PlayerProjectileRecord {
    /** How often it may still bounce on to another meteor. */
    ricochetLeft?: number;
  }
}

const BOUNCE_REACH = 6.5;
/** Cold rounds leave this share of a meteor's speed. */
const LEAST_SPEED = 0.5;

after("spawnProjectile", "perks", (shot) => {
  shot.pierce += levelOf("pierce");
  shot.ricochetLeft ??= levelOf("ricochet");
});

let volleys = 0;

export function forgetVolleys(): void {
  volleys = 0;
}

wrap("fireWeaponIfReady", "perks", (next) => (now) => {
  const lastVolley = run.lastShotTime;
  next(now);
  if (run.lastShotTime === lastVolley || levelOf("twin") === 0) return;
  if (++volleys % volleysToTwin(levelOf("twin")) !== 0) return;
  const target = ops.findPrimaryTarget(now)?.item;
  if (target) ops.spawnProjectile(target, getWeapon(), getHero().ability, 0.03, now + 0.001);
});

after("applyWeaponImpactEffects", "perks", (_, shot, hit) => {
  if (levelOf("frost") > 0) slowDown(hit, 1 - shareOf("frost"), LEAST_SPEED);
  if (shot.ricochetLeft && run.obstacles.includes(hit)) bounce(shot, shot.ricochetLeft);
});

/** A weaker shot flies on from where this one has hit; what this one has hit, it leaves alone. */
function bounce(shot: PlayerProjectileRecord, bouncesLeft: number): void {
  const next = meteorsNear(shot, BOUNCE_REACH).find((meteor) => !shot.hitTargets.has(meteor));
  if (!next) return;
  const { position } = shot.mesh;
  // A time of its own: it is no part of the guns' volley.
  const bounced = ops.spawnProjectile(next, getWeapon(), getHero().ability, 0, run.lastShotTime + 0.002, position);
  bounced.damage = shot.damage;
  bounced.virizaDamage = shot.virizaDamage;
  strengthen(bounced, 0.5);
  bounced.pierce = 0;
  bounced.ricochetLeft = bouncesLeft - 1;
  for (const target of shot.hitTargets) bounced.hitTargets.add(target);
  bounced.mesh.scale.multiplyScalar(0.75);
  emitParticles(position, 4, 0xffffff, true);
}
