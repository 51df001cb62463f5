import { awaited } from "./operations";
import type { CombatDamage, EnemyRecord, GroundHazardRecord, SupportPickupRecord } from "./records";
import type { HeroAbility } from "./tables";

/** The ship's own numbers as a shot takes them; all of them may be missing. */
export type ShotAbility = Partial<HeroAbility>;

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

// Coins, capsules, mines and anomalies

declare module "./operations" {
  interface Operations {
    /** Asks for one coin on the deck; it may be refused. */
    spawnCoin(options?: { value?: number }): void;
    /** One step of all coins. */
    updateCoins(): void;
    /** Adds the capsule that the ship needs most. */
    spawnSupportPickup(): void;
    /** Takes a capsule and applies it. */
    collectSupportPickup(item: SupportPickupRecord): void;
    /** One step of all capsules. */
    updatePickups(): void;
    /** Lays a mine; false when the sector has its full number. */
    spawnGroundHazard(now: number): boolean;
    /** One step of all mines. */
    updateGroundHazards(): void;
    /** Hits a mine. */
    damageGroundMine(mine: GroundHazardRecord, damage: number, color: number): void;
    /** A mine goes off; set off by the pilot it hurts enemies and pays. */
    detonateGroundMine(mine: GroundHazardRecord, triggeredByPlayer?: boolean): void;
    /** One step of the sector's anomalies. */
    updateDangerEvent(now: number): void;
    /** One step of the training. */
    updateTutorialFlow(now: number): void;
  }
}

awaited("spawnCoin", () => {});
awaited("updateCoins", () => {});
awaited("spawnSupportPickup", () => {});
awaited("collectSupportPickup", () => {});
awaited("updatePickups", () => {});
awaited("spawnGroundHazard", () => false);
awaited("updateGroundHazards", () => {});
awaited("damageGroundMine", () => {});
awaited("detonateGroundMine", () => {});
awaited("updateDangerEvent", () => {});
awaited("updateTutorialFlow", () => {});
