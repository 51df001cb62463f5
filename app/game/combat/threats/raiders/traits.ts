/** What sets raiders and bosses apart in numbers: role, place in the pack, pace of fire, size of shots. */
import { define } from "../../../core/operations";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { ENEMY_ROLE_MODELS, type EnemyRole } from "../../../core/tables";
import { random, randomBetween, randomOf } from "../../../core/values/random";

declare module "../../../core/operations" {
  interface Operations {
    /** A raider's role, by chance. */
    pickEnemyRole(): EnemyRole;
    /** Sideways offset of an enemy in its pack. */
    getEnemyPackOffset(enemy: EnemyRecord): number;
    /** Milliseconds to its next volley. */
    getEnemyShotCooldown(enemy: EnemyRecord): number;
    /** Collision radius of a boss's shot. */
    getBossProjectileRadius(style: string): number;
    /** Weight of a role for the targeting. */
    getEnemyRoleThreat(role: EnemyRole): number;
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

define("pickEnemyRole", () => {
  let luck = random();
  for (const { role, from, share } of rareRoles) {
    if (luck < share && run.levelIndex + 1 >= from) return role;
    luck -= share;
    if (luck < 0) break;
  }
  return randomOf(COMMON_ROLES);
});
define("getEnemyPackOffset", (enemy) => ((Math.max(0, run.enemies.indexOf(enemy)) % 5) - 2) * 0.18);
define("getEnemyShotCooldown", (enemy) =>
  randomBetween(...(ENEMY_ROLE_MODELS[enemy.role].shotCooldown ?? USUAL_SHOT_COOLDOWN)),
);
define("getBossProjectileRadius", (style) => BOSS_SHOT_RADII[style] ?? 0.34);
define("getEnemyRoleThreat", (role) => ENEMY_ROLE_MODELS[role].threat ?? 24);
