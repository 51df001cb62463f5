/** How urgent a target is: what is close, about to strike or about to fire comes first. */

import { exposeToConsole } from "../../core/console-names";
import { define, ops } from "../../core/operations";
import { services } from "../../core/services";
import type { CombatTarget, EnemyRecord, GroundHazardRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { COMBAT_TARGET_MAX_RANGE } from "../../core/tables/constants";
import { clamp01 } from "../../core/values/rounding";
import { getEnemyRoleThreat } from "../threats/raiders/traits";
import { isCombatTargetActive } from "../threats/targets";

declare module "../../core/operations" {
  interface Operations {
    /** How urgent a target is; -Infinity out of range. */
    scoreCombatTarget(target: CombatTarget, now: number): number;
  }
}

/** Fall over which a meteor's last stretch is measured, from this height. */
const FALL_HEIGHT = 9.5;
/** Share of that fall from which on a meteor is about to strike. */
const LAST_STRETCH = 0.45;

/** Set on the window, this leaves the plain choice: no bonus, and no regard to shots on their way. */
export function isTargetingOff(): boolean {
  return Boolean((globalThis as { __virizaTargetingOff?: unknown }).__virizaTargetingOff);
}

/** How much a meteor threatens the ship, 0 to 1.87. */
export function getVirizaCollisionThreat(viriza: CombatTarget): number {
  if (viriza.type !== "viriza") return 0;
  const { x, y, z } = viriza.mesh.position;
  const ship = stage.player.position;
  const away = Math.hypot(x - ship.x, z - ship.z);
  const pace = Math.min(1.7, Math.max(0.3, 2.35 * viriza.speed));
  return (y < 2.5 ? 1.1 : 0.55) * pace * (1 - clamp01(away / 8.6));
}

define("scoreCombatTarget", (target, now) => {
  if (!isCombatTargetActive(target)) return Number.NEGATIVE_INFINITY;
  const distance = target.mesh.position.distanceTo(stage.player.position);
  if (distance > COMBAT_TARGET_MAX_RANGE) return Number.NEGATIVE_INFINITY;

  let score = (COMBAT_TARGET_MAX_RANGE - distance) * 13;
  if (!isTargetingOff()) score += priorityBonus(target, distance);
  if (target.type === undefined) score += scoreEnemy(target, now);
  else if (target.type === "viriza") score += scoreMeteor(target);
  else score += scoreMine(target, now);
  if (now < (target.statusExposedUntil ?? 0)) score += 90;
  return target === run.lockedCombatTarget ? score + 42 : score;
});

function scoreEnemy(enemy: EnemyRecord, now: number): number {
  const boss = enemy.isBoss ? 240 + 38 * (enemy.phase || 1) : 0;
  const aboutToFire = enemy.nextShotAt - now < 560 ? 86 : 0;
  const wounds = enemy.maxHealth > 0 ? 60 * (1 - enemy.health / enemy.maxHealth) : 0;
  return 180 + getEnemyRoleThreat(enemy.role) + boss + aboutToFire + wounds;
}

function scoreMine(mine: GroundHazardRecord, now: number): number {
  return 130 + (now >= mine.armedAt ? 64 : 0);
}

function scoreMeteor(meteor: VirizaRecord): number {
  const height = Math.max(0, meteor.mesh.position.y - ops.getVirizaPlatformImpactY(meteor));
  const stepsLeft = height / Math.max(0.001, meteor.speed);
  return 150 + 115 * getVirizaCollisionThreat(meteor) + 150 * (1 - clamp01(stepsLeft / 240));
}

/** What puts a target ahead of its like: the last stretch of a fall, closeness to the ship, rank and kind. */
export function priorityBonus(
  target: CombatTarget,
  distance = target.mesh.position.distanceTo(stage.player.position),
): number {
  let bonus = services.__virizaTypePriority?.(target) || 0;
  if (target.type !== "viriza") return bonus + (target.isBoss ? 150 : 0);

  const impact = ops.getVirizaPlatformImpactY(target);
  const fallen = 1 - Math.max(0, target.mesh.position.y - impact) / (FALL_HEIGHT - impact);
  if (fallen >= LAST_STRETCH) bonus += 420 + 520 * clamp01((fallen - LAST_STRETCH) / (1 - LAST_STRETCH));
  if (distance < 5) bonus += 260 * (1 - distance / 5);
  return target.specialVirizaType ? bonus + 150 : bonus;
}

exposeToConsole({ getVirizaCollisionThreat });
