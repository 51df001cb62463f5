/** Stand-ins for raiders, bosses and coins, until they are built. */
import { awaited } from "./operations";
import type { CombatDamage, EnemyRecord } from "./records";

// Enemy ships

declare module "./operations" {
  interface Operations {
    /** One step of the moving parts of its hull. */
    updateBossVisualAnimation(enemy: EnemyRecord, now: number): void;
    /** Moves one enemy. */
    updateEnemyMovement(enemy: EnemyRecord, now: number): void;
    /** Raises a boss's phase as its health falls. */
    updateBossPhase(enemy: EnemyRecord, now: number): void;
    /** What its role does from time to time: lay a mine, mend an ally. */
    updateEnemyRoleAction(enemy: EnemyRecord, now: number): void;
    /** Tells the pilot that a boss is about to fire. */
    warnBossAttack(enemy: EnemyRecord, now: number): void;
    /** Knocks an enemy back after a hit. */
    applyEnemyHitReaction(enemy: EnemyRecord, result: CombatDamage, now: number): void;
    /** Steadies every boss and puts the boss HUD right. */
    fixVirizaBossControlAndUiV40(): { bosses: number; version: string };
  }
}

awaited("updateBossVisualAnimation", () => {});
awaited("updateEnemyMovement", () => {});
awaited("updateBossPhase", () => {});
awaited("updateEnemyRoleAction", () => {});
awaited("warnBossAttack", () => {});
awaited("applyEnemyHitReaction", () => {});
awaited("fixVirizaBossControlAndUiV40", () => ({ bosses: 0, version: "" }));

// Coins

declare module "./operations" {
  interface Operations {
    /** One step of all coins. */
    updateCoins(): void;
  }
}

awaited("updateCoins", () => {});
