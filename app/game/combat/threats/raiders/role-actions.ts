/** What some roles do besides flying and firing: lay mines, mend or harden their allies, or jam the pilot's guns. */

import { speak } from "../../../core/browser/spoken";
import { exposeToConsole } from "../../../core/console-names";
import { ops } from "../../../core/operations";
import { hasArrived, shipSeenAt } from "../../../core/scene/space";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { ENEMY_ROLE_MODELS, type EnemyRoleRow } from "../../../core/tables";
import { emitEnergyRing, emitParticles } from "../../../engine/effects/emitters";
import { lightning } from "../../../engine/effects/flashes";
import { updateVirizaHealthBar } from "../health-bar";

interface Action {
  /** Milliseconds between two of them. */
  pause: number;
  act(enemy: EnemyRecord, now: number): void;
}

/** How a ship helps those around it. */
interface Help {
  reach: number;
  health: number;
  /** How far it lifts them above their full health. */
  above: number;
  color: number;
  sparks: number;
}

const MENDING: Help = { reach: 4.8, health: 2.5, above: 0, color: 0x34d399, sparks: 6 };
const HARDENING: Help = { reach: 4.2, health: 4, above: 8, color: 0x7df9ff, sparks: 5 };

const ACTIONS: Readonly<Record<NonNullable<EnemyRoleRow["action"]>, Action>> = {
  layMine: { pause: 2800, act: (_, now) => ops.spawnGroundHazard(now) },

  mendAllies: {
    pause: 2800,
    act: (enemy) => helpAllies(enemy, MENDING),
  },

  hardenAllies: {
    pause: 2300,
    act(enemy) {
      helpAllies(enemy, HARDENING);
      emitEnergyRing(enemy.mesh.position, HARDENING.color, 0.48, 0.035);
    },
  },

  jamGuns: {
    pause: 3200,
    act(enemy) {
      speak("EMP Raider spiked your weapon heat.", 950);
      lightning(enemy.mesh.position, shipSeenAt(), enemy.color, 320);
      emitEnergyRing(shipSeenAt(), enemy.color, 0.48, 0.04);
    },
  },
};

/** What its role does from time to time: lay a mine, mend an ally. */
export function updateEnemyRoleAction(enemy: EnemyRecord, now: number): void {
  const { action } = ENEMY_ROLE_MODELS[enemy.role];
  if (!action || enemy.isBoss || !hasArrived(enemy) || now - enemy.lastRoleActionAt < ACTIONS[action].pause) return;
  ACTIONS[action].act(enemy, now);
  enemy.lastRoleActionAt = now;
}

/** Gives health to all others within reach. */
function helpAllies(enemy: EnemyRecord, { reach, health, above, color, sparks }: Help): void {
  for (const ally of run.enemies) {
    const most = ally.maxHealth + above;
    if (ally === enemy || ally.health >= most) continue;
    const { position } = ally.mesh;
    if (position.distanceToSquared(enemy.mesh.position) >= reach ** 2) continue;
    ally.health = Math.min(most, ally.health + health);
    updateVirizaHealthBar(ally);
    emitParticles(position, sparks, color, true);
  }
}

exposeToConsole({ updateEnemyRoleAction });
