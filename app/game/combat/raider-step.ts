/** One step of all enemy ships: they circle the deck, fire when it is time, and ram what they touch. */
import { define, ops } from "../core/operations";
import type { EnemyRecord } from "../core/records";
import { run } from "../core/run";
import { stage } from "../core/stage";

declare module "../core/operations" {
  interface Operations {
    /** One step of all enemy ships. */
    updateEnemies(now: number): void;
  }
}

define("updateEnemies", (now) => {
  const list = run.enemies;
  const count = list.length;
  for (let i = 0; i < count; i++) {
    const enemy = list[i] as EnemyRecord;
    // Another enemy's step may have ended this one, or the run.
    if (run.enemies !== list && !run.enemies.includes(enemy)) continue;
    circle(enemy);
    ops.updateVirizaHealthBar(enemy);
    if (now >= enemy.nextShotAt) {
      ops.fireEnemyProjectile(enemy, now);
      enemy.nextShotAt = now + ops.getEnemyShotCooldown(enemy);
    }
    ram(enemy);
  }
});

function circle(enemy: EnemyRecord): void {
  enemy.orbitAngle += enemy.orbitSpeed;
  const { position } = enemy.mesh;
  position.x = Math.cos(enemy.orbitAngle) * enemy.orbitRadius;
  position.z = Math.sin(enemy.orbitAngle) * enemy.orbitRadius;
  const ship = stage.player.position;
  enemy.mesh.rotation.y = Math.atan2(ship.x - position.x, ship.z - position.z);
}

function ram(enemy: EnemyRecord): void {
  const reach = enemy.radius + ops.getPlayerHitRadius();
  if (enemy.mesh.position.distanceToSquared(stage.player.position) >= reach * reach) return;
  const message = enemy.isBoss ? "Enemy boss rammed your ship." : "Enemy fighter clipped your ship.";
  ops.applyPlayerDamage(enemy.isBoss ? 36 : 18, message, enemy);
  ops.destroyEnemy(enemy, false);
}
