/** Flight tactics: each raider has one, and it decides the raider's course around the deck. */

import type { EnemyRecord } from "../../../core/state/records";
import { ENEMY_ROLE_MODELS, type EnemyRole, type TacticalBehavior } from "../../../core/tables";
import { clamp } from "../../../core/values/math";
import { randomOf } from "../../../core/values/random";

const COMMON_TACTICS = ["flanker", "crossfire", "retreatOnLowHull"] as const;

/** Careful raiders retreat and hold their fire below this share of their health. */
export const RETREAT_HEALTH = 0.32;
/** Below this share most raiders keep more distance. */
const LOW_HEALTH = 0.22;
/** Allies farther away than this don't get help. */
const HELP_RADIUS = 7.2;

export function pickEnemyTacticalBehavior(role: EnemyRole, isBoss: boolean): TacticalBehavior {
  return isBoss ? "commandPressure" : (ENEMY_ROLE_MODELS[role].tactic ?? randomOf(COMMON_TACTICS));
}

/** Where a raider wants to fly. */
export interface Course {
  /** Distance from the deck's centre. */
  radius: number;
  /** Added to the angle of its orbit, in radians. */
  turn: number;
  /** Added to its normal height. */
  lift: number;
}

/** An enemy's remaining share of health, 0 to 1. */
export const healthShare = ({ health, maxHealth }: Pick<EnemyRecord, "health" | "maxHealth">) =>
  health / Math.max(1, maxHealth || health);

/** Whether an enemy currently keeps its distance. */
export function isRetreating(enemy: EnemyRecord): boolean {
  const { tacticalBehavior: tactic } = enemy;
  return tactic === "retreatingSniper" || (tactic === "retreatOnLowHull" && healthShare(enemy) < RETREAT_HEALTH);
}

/** Calculates a raider's course. `t` is the time in seconds. */
export function chartCourse(course: Course, enemy: EnemyRecord, t: number, allies: readonly EnemyRecord[]): void {
  const { baseOrbitRadius: home, strafePhase: phase, tacticalBehavior: tactic } = enemy;
  const { move, isReckless } = ENEMY_ROLE_MODELS[enemy.role];
  const health = healthShare(enemy);
  course.turn = 0;
  course.lift = 0;
  if (isRetreating(enemy)) {
    course.radius = clamp(home + (health < 0.45 ? 2.1 : 1.1), 5.8, 9.1);
    course.turn = 0.34 * Math.sin(1.25 * t + phase);
  } else if (tactic === "flanker" || tactic === "crossfire") {
    course.radius = clamp(home + 0.7 * Math.sin(1.1 * t + phase), 3.6, 7.6);
    course.turn = enemy.tacticalSide * (tactic === "crossfire" ? 0.95 : 1.35);
    course.lift = 0.18 * Math.sin(2.4 * t + phase);
  } else if (tactic === "allySupport") {
    chartSupport(course, enemy, t, findDamagedAllyFor(enemy, allies));
  } else if (tactic === "guardAnchor") {
    course.radius = home + 0.28 * Math.sin(0.9 * t + phase);
    course.turn = 0.12 * Math.sin(0.8 * t + phase);
  } else if (tactic === "pressureCharge" || move === "charge") {
    course.radius = clamp(home - 3.4 * Math.max(0, Math.sin(2.2 * t + phase)), 1.9, 7.2);
  } else {
    course.radius = home + 0.75 * Math.sin(1.6 * t + phase);
    course.turn = 0.12 * Math.cos(2.1 * t + phase);
  }
  if (health < LOW_HEALTH && !isReckless) course.radius = Math.min(9.2, course.radius + 1.4);
}

/** Flies to a damaged ally. Without one, it sways slowly around its orbit. */
function chartSupport(course: Course, enemy: EnemyRecord, t: number, ally: EnemyRecord | null): void {
  if (ally) {
    const { position } = ally.mesh;
    course.radius = clamp(position.length() + 0.8, 3.4, 7.4);
    course.turn = Math.atan2(position.z, position.x) - enemy.orbitAngle;
  } else {
    course.radius = enemy.baseOrbitRadius + 0.52 * Math.cos(1.2 * t + enemy.strafePhase);
    course.turn = 0.16 * Math.sin(1.4 * t);
  }
}

/** Finds an ally to help. A later one in the list only wins if it is both more damaged and closer. */
export function findDamagedAllyFor(enemy: EnemyRecord, allies: readonly EnemyRecord[]): EnemyRecord | null {
  let found: EnemyRecord | null = null;
  let share = 1;
  let distance = HELP_RADIUS ** 2;
  for (const ally of allies) {
    if (ally === enemy || ally.isBoss) continue;
    const allyShare = healthShare(ally);
    const allyDistance = ally.mesh.position.distanceToSquared(enemy.mesh.position);
    if (allyShare >= share || allyDistance >= distance) continue;
    found = ally;
    share = allyShare;
    distance = allyDistance;
  }
  return found;
}
