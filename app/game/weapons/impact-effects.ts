/** What a shot does besides its damage: some splash round what they hit. */
import { define, ops } from "../core/operations";
import type { CombatTarget, PlayerProjectileRecord } from "../core/records";
import { run } from "../core/run";
import { hasArrived } from "../core/space";

/**
 * Shows a flash where a shot struck, larger when the weapon has splash, and then passes a share of
 * the shot's damage to meteors and enemies round that place. The damage of the strike itself is
 * not dealt here.
 */
declare module "../core/operations" {
  interface Operations {
    /** What a weapon does besides its damage. */
    applyWeaponImpactEffects(projectile: PlayerProjectileRecord, hit: CombatTarget): void;
  }
}

define("applyWeaponImpactEffects", (shot, hit) => {
  const { splash } = shot.identity;
  ops.emitGlowFlash(hit.mesh.position, shot.color, splash ? 0.76 : 0.42, 14);
  if (splash) splashRound(shot, hit, splash);
});

/**
 * Reach grows with the splash that sets the damage: at 0.5 it is 1.85 units, and a meteor takes
 * 26% of `virizaDamage`, an enemy 14% of `damage`.
 */
function splashRound(shot: PlayerProjectileRecord, hit: CombatTarget, splash: number): void {
  const { position } = hit.mesh;
  const reach = 1.35 + splash;
  for (const meteor of run.obstacles) {
    if (meteor === hit || meteor.mesh.position.distanceTo(position) >= reach) continue;
    ops.hurtViriza(meteor, shot.virizaDamage * splash * 0.52, shot.color, 4, 1500);
  }
  for (const enemy of run.enemies) {
    if (!hasArrived(enemy) || enemy.mesh.position.distanceTo(position) >= reach) continue;
    ops.damageEnemy(enemy, shot.damage * splash * 0.28, shot.color, shot);
  }
}
