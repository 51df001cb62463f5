/** One step of all enemy ships: they fly, warn, fire when it is time, play their role, and ram what they touch. */

import { speak } from "../../../core/browser/spoken";
import { exposeToConsole } from "../../../core/console-names";
import { simulationSteps } from "../../../core/loop/frame-loop";
import { ops } from "../../../core/operations";
import { hasArrived } from "../../../core/scene/space";
import { getPlayerHitRadius } from "../../../core/state/lookups";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { updateVirizaHealthBar } from "../health-bar";
import { settle } from "./hit-reaction";
import { updateEnemyRoleAction } from "./role-actions";

declare module "../../../core/operations" {
  interface Operations {
    /** Raises a boss's phase as its health falls. */
    updateBossPhase(enemy: EnemyRecord, now: number): void;
    /** Tells the pilot that a boss is about to fire. */
    warnBossAttack(enemy: EnemyRecord, now: number): void;
  }
}

/** Ships further from the camera than this move and act on every third step only. */
const NEAR = 12;
const NEAR_BOSS = 18;
const FAR_STEP = 3;
/** Milliseconds from a boss's warning to its volley. */
const WARNING = 620;

let hasReported = false;

/** One step of all enemy ships. */
export function updateEnemies(now: number): void {
  const isFarStep = simulationSteps() % FAR_STEP === 0;
  const list = run.enemies;
  // Who is called in during this step has its first one in the next.
  const count = list.length;
  for (let i = 0; i < count; i++) {
    const enemy = list[i] as EnemyRecord;
    // Another enemy's step may have ended this one, or the run.
    if (run.enemies !== list && !run.enemies.includes(enemy)) continue;
    try {
      step(enemy, now, isFarStep);
    } catch (error) {
      // One broken ship must not keep the others, or the wave, from going on.
      if (!hasReported) console.error("An enemy ship failed in its step:", error);
      hasReported = true;
      speak("Boss/NPC update recovered from a runtime error.", 2600);
    }
  }
}

function step(enemy: EnemyRecord, now: number, isFarStep: boolean): void {
  const { isBoss } = enemy;
  const isActive = isFarStep || isNear(enemy);
  if (isBoss) ops.updateBossPhase(enemy, now);
  if (isBoss || isActive) ops.updateBossVisualAnimation(enemy, now);
  if (isActive) {
    ops.updateEnemyMovement(enemy, now);
    settle(enemy, now);
  }
  updateVirizaHealthBar(enemy);
  if (isBoss && now >= enemy.nextShotAt - WARNING && enemy.warningForShotAt !== enemy.nextShotAt) {
    enemy.warningForShotAt = enemy.nextShotAt;
    ops.warnBossAttack(enemy, now);
  }
  if (now >= enemy.nextShotAt) {
    ops.fireEnemyProjectile(enemy, now);
    enemy.nextShotAt = now + ops.getEnemyShotCooldown(enemy);
  }
  if (isActive) updateEnemyRoleAction(enemy, now);
  if (hasArrived(enemy)) ram(enemy);
}

function isNear({ mesh, isBoss }: EnemyRecord): boolean {
  return mesh.position.distanceToSquared(stage.camera.position) <= (isBoss ? NEAR_BOSS : NEAR) ** 2;
}

/** All ships are seen at about one height, so they touch when they meet over the deck. */
function ram(enemy: EnemyRecord): void {
  const { x, z } = enemy.mesh.position;
  const ship = stage.player.position;
  if (Math.hypot(x - ship.x, z - ship.z) >= enemy.radius + getPlayerHitRadius()) return;
  const message = enemy.isBoss ? "Enemy boss rammed your ship." : "Enemy fighter clipped your ship.";
  ops.applyPlayerDamage(enemy.isBoss ? 36 : 18, message, enemy);
  ops.destroyEnemy(enemy, false);
}

exposeToConsole({ updateEnemies });
