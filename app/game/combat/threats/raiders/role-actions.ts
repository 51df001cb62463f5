/**
 * The special actions of some roles: laying mines, repairing or strengthening allies, and jamming the player's guns.
 */

import { speak } from "../../../core/browser/speak";
import { exposeToConsole } from "../../../core/console-names";
import { ops } from "../../../core/operations";
import { hasArrived, visibleShipPosition } from "../../../core/scene/space";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { ENEMY_ROLE_MODELS, type EnemyRoleRow } from "../../../core/tables";
import { emitEnergyRing, emitParticles } from "../../../engine/effects/emitters";
import { lightning } from "../../../engine/effects/flashes";
import { updateVirizaHealthBar } from "../health-bar";

interface Action {
  cooldownMs: number;
  act(enemy: EnemyRecord, now: number): void;
}

/** The effect of a support ship on allies nearby. */
interface Help {
  radius: number;
  /**
   * Health points added per use, a flat amount and not a share of the maximum.
   */
  health: number;
  /** How far it can raise their health above the maximum. */
  overheal: number;
  color: number;
  sparks: number;
}

const REPAIR: Help = { radius: 4.8, health: 2.5, overheal: 0, color: 0x34d399, sparks: 6 };
const REINFORCE: Help = { radius: 4.2, health: 4, overheal: 8, color: 0x7df9ff, sparks: 5 };

/**
 * Keyed by every action name a role can have, so a new name in the role table doesn't compile
 * until it has an entry here.
 */
const ACTIONS: Readonly<Record<NonNullable<EnemyRoleRow["action"]>, Action>> = {
  layMine: { cooldownMs: 2800, act: (_, now) => ops.spawnGroundHazard(now) },

  repairAllies: {
    cooldownMs: 2800,
    act: (enemy) => helpAllies(enemy, REPAIR),
  },

  reinforceAllies: {
    cooldownMs: 2300,
    act(enemy) {
      helpAllies(enemy, REINFORCE);
      emitEnergyRing(enemy.mesh.position, REINFORCE.color, 0.48, 0.035);
    },
  },

  jamGuns: {
    cooldownMs: 3200,
    act(enemy) {
      speak("EMP Raider spiked your weapon heat.", 950);
      lightning(enemy.mesh.position, visibleShipPosition(), enemy.color, 320);
      emitEnergyRing(visibleShipPosition(), enemy.color, 0.48, 0.04);
    },
  },
};

/** Uses the action of an enemy's role if it is ready. */
export function updateEnemyRoleAction(enemy: EnemyRecord, now: number): void {
  const { action } = ENEMY_ROLE_MODELS[enemy.role];
  // Bosses never use a role action, and a ship that is still jumping in has to wait until it
  // arrives.
  if (!action || enemy.isBoss || !hasArrived(enemy)) return;
  const { cooldownMs, act } = ACTIONS[action];
  if (now - enemy.lastRoleActionAt < cooldownMs) return;
  act(enemy, now);
  // The cooldown restarts after every use, even if no ally was close enough or hurt enough to be
  // helped.
  enemy.lastRoleActionAt = now;
}

/**
 * Helps every other enemy in range, bosses included, but never the support ship itself. Allies
 * already at the limit are skipped, so they show no sparks.
 */
function helpAllies(enemy: EnemyRecord, { radius, health, overheal, color, sparks }: Help): void {
  for (const ally of run.enemies) {
    const maxHealth = ally.maxHealth + overheal;
    if (ally === enemy || ally.health >= maxHealth) continue;
    const { position } = ally.mesh;
    // Compares squared distances, which avoids a square root. An ally exactly on the radius gets
    // nothing.
    if (position.distanceToSquared(enemy.mesh.position) >= radius ** 2) continue;
    // The limit includes the overheal. With REINFORCE, an ally at 46 of 40 health has a limit of
    // 48, so it gains 2 instead of 4. With REPAIR, the limit is the plain maximum.
    ally.health = Math.min(maxHealth, ally.health + health);
    updateVirizaHealthBar(ally);
    emitParticles(position, sparks, color, true);
  }
}

exposeToConsole({ updateEnemyRoleAction });
