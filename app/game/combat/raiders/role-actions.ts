/** What some roles do besides flying and firing: one lays mines, one mends its allies. */
import { define, ops } from "../../core/operations";
import type { EnemyRecord } from "../../core/records";
import { run } from "../../core/run";
import { ENEMY_ROLE_MODELS } from "../../core/tables";

declare module "../../core/operations" {
  interface Operations {
    /** What its role does from time to time: lay a mine, mend an ally. */
    updateEnemyRoleAction(enemy: EnemyRecord, now: number): void;
  }
}

/** Milliseconds between two actions. */
const PAUSE = 2800;
const REPAIR = 2.5;
const REPAIR_REACH = 4.8;
const REPAIR_COLOR = 0x34d399;

define("updateEnemyRoleAction", (enemy, now) => {
  if (enemy.isBoss || now - enemy.lastRoleActionAt < PAUSE) return;
  const { action } = ENEMY_ROLE_MODELS[enemy.role];
  if (action === "layMine") ops.spawnGroundHazard(now);
  else if (action === "mendAllies") mendAllies(enemy);
  else return;
  enemy.lastRoleActionAt = now;
});

function mendAllies(enemy: EnemyRecord): void {
  for (const ally of run.enemies) {
    if (ally === enemy || ally.health >= ally.maxHealth) continue;
    const { position } = ally.mesh;
    if (position.distanceToSquared(enemy.mesh.position) >= REPAIR_REACH ** 2) continue;
    ally.health = Math.min(ally.maxHealth, ally.health + REPAIR);
    ops.updateVirizaHealthBar(ally);
    ops.emitParticles(position, 6, REPAIR_COLOR, true);
  }
}
