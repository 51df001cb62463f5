/** A boss never dies of a ram: it hurts the pilot's ship and drifts away from it. */
import { clock } from "../../core/loop/clock";
import { ops, wrap } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { shakeCamera } from "../../core/state/run";
import { steadyBoss } from "./boss-flight";

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** When this boss last hurt the ship by touching it. */
    v40LastCollisionAt?: number;
  }
}

/** Least time between two rams that hurt, in ms. */
const RAM_GAP = 900;

wrap("destroyEnemy", "boss-ram", (next) => (enemy, shotDown) => {
  if (enemy.isBoss && shotDown === false && enemy.health > 0) ram(enemy);
  else next(enemy, shotDown);
});

/** The boss shrugs it off; the pilot's ship does not. */
function ram(boss: EnemyRecord): void {
  const now = clock.now();
  steadyBoss(boss, now);
  if (boss.v40LastCollisionAt && now - boss.v40LastCollisionAt <= RAM_GAP) return;
  boss.v40LastCollisionAt = now;
  ops.applyPlayerDamage(28, "Boss hull impact. Keep distance and target the core.", boss);
  shakeCamera(0.22);
}
