/** Enemy shots and mines leave the field, and a mine announces itself when it comes. */
import type { Vector3Like } from "three";
import { define, ops } from "../core/operations";
import type { EnemyProjectileRecord, GroundHazardRecord } from "../core/records";
import { run } from "../core/run";

declare module "../core/operations" {
  interface Operations {
    /** Removes an enemy's shot, with a burst if wanted. */
    removeEnemyProjectile(projectile: EnemyProjectileRecord, burst?: boolean): void;
    /** Removes a mine or hazard from the deck, with a burst if wanted. */
    removeGroundHazard(item: GroundHazardRecord, burst?: boolean): void;
    /** A mine appears. */
    emitMineSpawnEffect(position: Vector3Like, color: number): void;
  }
}

define("removeEnemyProjectile", (projectile, burst = false) => {
  if (!run.enemyProjectiles.includes(projectile)) return;
  if (burst) ops.emitParticles(projectile.mesh.position, 12, projectile.color, true);
  run.enemyProjectiles = run.enemyProjectiles.filter((other) => other !== projectile);
  ops.removeAndRetire(projectile);
});

define("removeGroundHazard", (item, burst = false) => {
  if (!run.groundHazards.includes(item)) return;
  if (burst) {
    ops.emitParticles(item.mesh.position, 18, item.color, true);
    ops.playGroundHazardImpact(item.type, 0.55);
  }
  run.groundHazards = run.groundHazards.filter((other) => other !== item);
  ops.removeAndRetire(item);
});

define("emitMineSpawnEffect", ({ x, z }, color) => {
  ops.emitEnergyRing({ x, y: 0.18, z }, color, 0.28, 0.035);
  ops.emitGlowFlash({ x, y: 0.42, z }, color, 0.55, 18);
  ops.emitParticles({ x, y: 0.28, z }, 10, color, true);
});
