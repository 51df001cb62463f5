/** Numbers that depend on an enemy's role or on a boss's style of shots. */
import { exposeToConsole } from "../../../core/console-names";
import { define } from "../../../core/operations";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { ENEMY_ROLE_MODELS, type EnemyRole } from "../../../core/tables";
import { random, randomBetween, randomOf } from "../../../core/values/random";

declare module "../../../core/operations" {
  interface Operations {
    /** Milliseconds until an enemy's next volley. */
    getEnemyShotCooldown(enemy: EnemyRecord): number;
  }
}

const COMMON_ROLES: readonly EnemyRole[] = ["fighter", "sniper", "shield", "mineLayer", "charger", "support"];

/** The default time between two volleys in ms, at least and at most. */
const DEFAULT_SHOT_COOLDOWN = [1250, 2100] as const;

const BOSS_SHOT_RADII: Readonly<Record<string, number>> = {
  rail: 0.26,
  flare: 0.35,
  orb: 0.38,
  split: 0.3,
  spiral: 0.36,
  saw: 0.4,
  crystal: 0.36,
};

/** Roles that only spawn from a sector on, with their share of all raiders. */
const rareRoles = (Object.keys(ENEMY_ROLE_MODELS) as EnemyRole[]).flatMap((role) => {
  const { spawns } = ENEMY_ROLE_MODELS[role];
  return spawns ? [{ role, ...spawns }] : [];
});

/** Picks a random role. Each rare role comes with its own probability, the common ones share the rest. */
export function pickEnemyRole(): EnemyRole {
  let roll = random();
  for (const { role, from, share } of rareRoles) {
    if (roll < share && run.levelIndex + 1 >= from) return role;
    roll -= share;
    if (roll < 0) break;
  }
  return randomOf(COMMON_ROLES);
}

/** Spreads the enemies out: an angle by which each flies ahead of its orbit or behind it, in radians. */
export function getEnemyPackOffset(enemy: EnemyRecord): number {
  return ((Math.max(0, run.enemies.indexOf(enemy)) % 5) - 2) * 0.18;
}

define("getEnemyShotCooldown", (enemy) =>
  randomBetween(...(ENEMY_ROLE_MODELS[enemy.role].shotCooldownMs ?? DEFAULT_SHOT_COOLDOWN)),
);

/** Hit radius of a boss's shot. */
export function getBossProjectileRadius(style: string): number {
  return BOSS_SHOT_RADII[style] ?? 0.34;
}

/** How much the automatic targeting prefers a role. */
export function getEnemyRoleThreat(role: EnemyRole): number {
  return ENEMY_ROLE_MODELS[role].threat ?? 24;
}

exposeToConsole({ pickEnemyRole, getEnemyPackOffset, getBossProjectileRadius, getEnemyRoleThreat });
