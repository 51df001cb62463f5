/** A collision with a boss hurts only the player's ship. The boss survives and drifts away. */
import { clock } from "../../core/loop/clock";
import { ops, wrap } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { shakeCamera } from "../../core/state/run";
import { keepBossInPlace } from "./boss-flight";

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** When this boss last hurt the player's ship in a collision. */
    v40LastCollisionAt?: number;
  }
}

/** Collisions hurt the ship at most this often. */
const RAM_GAP_MS = 900;

wrap("destroyEnemy", "boss-ram", (next) => (enemy, shotDown) => {
  if (enemy.isBoss && shotDown === false && enemy.health > 0) ram(enemy);
  else next(enemy, shotDown);
});

function ram(boss: EnemyRecord): void {
  const now = clock.now();
  keepBossInPlace(boss, now);
  if (boss.v40LastCollisionAt && now - boss.v40LastCollisionAt <= RAM_GAP_MS) return;
  boss.v40LastCollisionAt = now;
  ops.applyPlayerDamage(28, "Boss hull impact. Keep distance and target the core.", boss);
  shakeCamera(0.22);
}
