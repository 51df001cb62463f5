/** Runs the simulation step of all enemy ships: they move, fire, use their role's action and ram the player's ship. */

import { speak } from "../../../core/browser/speak";
import { exposeToConsole } from "../../../core/console-names";
import { simulationSteps } from "../../../core/loop/frame-loop";
import { ops } from "../../../core/operations";
import { hasArrived } from "../../../core/scene/space";
import { getPlayerHitRadius } from "../../../core/state/lookups";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { emitEnergyRing } from "../../../engine/effects/emitters";
import { updateVirizaHealthBar } from "../health-bar";
import { shrinkAfterHit } from "./hit-reaction";
import { updateEnemyRoleAction } from "./role-actions";

declare module "../../../core/operations" {
  interface Operations {
    /** Moves a boss to its next phase when its health has dropped far enough. */
    updateBossPhase(enemy: EnemyRecord, now: number): void;
  }
}

/** Ships beyond these distances from the camera move and act only on every third step. */
const NEAR = 12;
const NEAR_BOSS = 18;
const FAR_STEP = 3;
/** A boss warns this long before each volley. */
const WARNING_MS = 620;

let hasReported = false;

export function updateEnemies(now: number): void {
  const isFarStep = simulationSteps() % FAR_STEP === 0;
  const list = run.enemies;
  // Ships that spawn during this step start with the next one.
  const count = list.length;
  for (let i = 0; i < count; i++) {
    const enemy = list[i] as EnemyRecord;
    // An earlier enemy's step may have removed this one, or ended the run.
    if (run.enemies !== list && !run.enemies.includes(enemy)) continue;
    try {
      step(enemy, now, isFarStep);
    } catch (error) {
      // One broken ship must not stop the others, or the wave could never end.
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
    shrinkAfterHit(enemy, now);
  }
  updateVirizaHealthBar(enemy);
  if (isBoss && now >= enemy.nextShotAt - WARNING_MS && enemy.warningForShotAt !== enemy.nextShotAt) {
    enemy.warningForShotAt = enemy.nextShotAt;
    warnBossAttack(enemy);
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

/** All ships are drawn at about the same height, so only the horizontal distance counts. */
function ram(enemy: EnemyRecord): void {
  const { x, z } = enemy.mesh.position;
  const ship = stage.player.position;
  if (Math.hypot(x - ship.x, z - ship.z) >= enemy.radius + getPlayerHitRadius()) return;
  const message = enemy.isBoss ? "Enemy boss rammed your ship." : "Enemy fighter clipped your ship.";
  ops.applyPlayerDamage(enemy.isBoss ? 36 : 18, message, enemy);
  ops.destroyEnemy(enemy, false);
}

/** Warns the player that a boss is about to fire. */
function warnBossAttack({ bossProfile, projectileStyle, mesh, color }: EnemyRecord): void {
  const style = projectileStyle || "pulse";
  const title = (style[0] as string).toUpperCase() + style.slice(1);
  speak(`${bossProfile?.name ?? "Boss"} charging ${title} volley.`, 900);
  emitEnergyRing(mesh.position, color, 0.72, 0.055);
  playNoiseBurst(0.1, 0.035, 1400, "bandpass");
}

exposeToConsole({ updateEnemies, warnBossAttack });
