/** Scores targets by urgency: close ones, and those about to hit or fire, come first. */

import { exposeToConsole } from "../../core/console-names";
import { services } from "../../core/services";
import type { CombatTarget, EnemyRecord, GroundHazardRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { COMBAT_TARGET_MAX_RANGE } from "../../core/tables/constants";
import { clamp01 } from "../../core/values/math";
import { getVirizaPlatformImpactY } from "./impact-height";
import { getEnemyRoleThreat } from "./raiders/traits";
import { isCombatTargetActive } from "./targets";

/** The share of a meteor's fall is measured from this height down to the deck. */
const FALL_HEIGHT = 9.5;
/** From this share of the fall on, a meteor counts as about to hit. */
const FINAL_APPROACH = 0.45;

/**
 * Debug switch on the window: targeting then ignores the priority bonus and the shots that are already on their way.
 */
export function isTargetingOff(): boolean {
  return Boolean((globalThis as { __virizaTargetingOff?: unknown }).__virizaTargetingOff);
}

/** How likely a meteor is to hit the ship, 0 to 1.87. */
function getVirizaCollisionThreat(viriza: CombatTarget): number {
  if (viriza.type !== "viriza") return 0;
  const { x, y, z } = viriza.mesh.position;
  const ship = stage.player.position;
  const distance = Math.hypot(x - ship.x, z - ship.z);
  const speedFactor = Math.min(1.7, Math.max(0.3, 2.35 * viriza.speed));
  return (y < 2.5 ? 1.1 : 0.55) * speedFactor * (1 - clamp01(distance / 8.6));
}

/** How urgent a target is; -Infinity if it is out of range or no longer in play. */
export function scoreCombatTarget(target: CombatTarget, now: number): number {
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
}

function scoreEnemy(enemy: EnemyRecord, now: number): number {
  const boss = enemy.isBoss ? 240 + 38 * (enemy.phase || 1) : 0;
  const aboutToFire = enemy.nextShotAt - now < 560 ? 86 : 0;
  const damaged = enemy.maxHealth > 0 ? 60 * (1 - enemy.health / enemy.maxHealth) : 0;
  return 180 + getEnemyRoleThreat(enemy.role) + boss + aboutToFire + damaged;
}

function scoreMine(mine: GroundHazardRecord, now: number): number {
  return 130 + (now >= mine.armedAt ? 64 : 0);
}

function scoreMeteor(meteor: VirizaRecord): number {
  const height = Math.max(0, meteor.mesh.position.y - getVirizaPlatformImpactY(meteor));
  const stepsLeft = height / Math.max(0.001, meteor.speed);
  return 150 + 115 * getVirizaCollisionThreat(meteor) + 150 * (1 - clamp01(stepsLeft / 240));
}

/** Extra score for bosses and special kinds, for meteors that are about to land, and for those close to the ship. */
export function priorityBonus(
  target: CombatTarget,
  distance = target.mesh.position.distanceTo(stage.player.position),
): number {
  let bonus = services.__virizaTypePriority?.(target) || 0;
  if (target.type !== "viriza") return bonus + (target.isBoss ? 150 : 0);

  const impact = getVirizaPlatformImpactY(target);
  const fallen = 1 - Math.max(0, target.mesh.position.y - impact) / (FALL_HEIGHT - impact);
  if (fallen >= FINAL_APPROACH) bonus += 420 + 520 * clamp01((fallen - FINAL_APPROACH) / (1 - FINAL_APPROACH));
  if (distance < 5) bonus += 260 * (1 - distance / 5);
  return target.specialVirizaType ? bonus + 150 : bonus;
}

exposeToConsole({ getVirizaCollisionThreat, scoreCombatTarget });
