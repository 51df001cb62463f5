/** What sets raiders and bosses apart in numbers: role, place in the pack, pace of fire, size of shots. */

import { exposeToConsole } from "../../../core/console-names";
import { define } from "../../../core/operations";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { ENEMY_ROLE_MODELS, type EnemyRole } from "../../../core/tables";
import { random, randomBetween, randomOf } from "../../../core/values/random";

declare module "../../../core/operations" {
  interface Operations {
    /** Milliseconds to its next volley. */
    getEnemyShotCooldown(enemy: EnemyRecord): number;
  }
}

const COMMON_ROLES: readonly EnemyRole[] = ["fighter", "sniper", "shield", "mineLayer", "charger", "support"];

/** Milliseconds between two volleys, least and most. */
const USUAL_SHOT_COOLDOWN = [1250, 2100] as const;

const BOSS_SHOT_RADII: Readonly<Record<string, number>> = {
  rail: 0.26,
  flare: 0.35,
  orb: 0.38,
  split: 0.3,
  spiral: 0.36,
  saw: 0.4,
  crystal: 0.36,
};

const rareRoles = (Object.keys(ENEMY_ROLE_MODELS) as EnemyRole[]).flatMap((role) => {
  const { comes } = ENEMY_ROLE_MODELS[role];
  return comes ? [{ role, from: comes[0], share: comes[1] }] : [];
});

/** A raider's role, by chance. */
export function pickEnemyRole(): EnemyRole {
  let luck = random();
  for (const { role, from, share } of rareRoles) {
    if (luck < share && run.levelIndex + 1 >= from) return role;
    luck -= share;
    if (luck < 0) break;
  }
  return randomOf(COMMON_ROLES);
}
/** Sideways offset of an enemy in its pack. */
export function getEnemyPackOffset(enemy: EnemyRecord): number {
  return ((Math.max(0, run.enemies.indexOf(enemy)) % 5) - 2) * 0.18;
}
define("getEnemyShotCooldown", (enemy) =>
  randomBetween(...(ENEMY_ROLE_MODELS[enemy.role].shotCooldown ?? USUAL_SHOT_COOLDOWN)),
);
/** Collision radius of a boss's shot. */
export function getBossProjectileRadius(style: string): number {
  return BOSS_SHOT_RADII[style] ?? 0.34;
}
/** Weight of a role for the targeting. */
export function getEnemyRoleThreat(role: EnemyRole): number {
  return ENEMY_ROLE_MODELS[role].threat ?? 24;
}

exposeToConsole({ pickEnemyRole, getEnemyPackOffset, getBossProjectileRadius, getEnemyRoleThreat });
