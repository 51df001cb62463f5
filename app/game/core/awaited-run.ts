/** Stand-ins for the welcome screen and the fight's helpers, until their rooms are built. */
import type { Object3D, Vector3Like } from "three";
import { awaited } from "./operations";
import { randomBetween } from "./random";
import type { CombatTarget, EnemyProjectileRecord, EnemyRecord, EnemyRole, GroundHazardRecord } from "./records";

// The welcome screen

declare module "./operations" {
  interface Operations {
    /** Whether a pilot may play under their name; asks for one if not. */
    ensurePilotName(): boolean;
    /** The same for the welcome screen's buttons. */
    ensurePilotNameFromWelcome(): boolean;
    /** Brings the welcome screen in line with the record. */
    updateWelcomeMenuState(): void;
    /** Hides the welcome screen; false while the pilot has no name. */
    dismissWelcomeScreen(): boolean;
    /** Asks the desktop window to close. */
    quitGame(): void;
  }
}

awaited("ensurePilotName", () => true);
awaited("ensurePilotNameFromWelcome", () => true);
awaited("updateWelcomeMenuState", () => {});
awaited("dismissWelcomeScreen", () => true);
awaited("quitGame", () => {});

// Helpers of the fight

declare module "./operations" {
  interface Operations {
    /** A spot spread evenly over a disc round the deck's centre. */
    randomPointInCircle(radius: number): { x: number; z: number };
    /** Turns an object's +z along a velocity, then rolls it about its own z. */
    alignMeshToVelocity(mesh: Object3D, velocity: Vector3Like, roll?: number): void;
    /** The height at which a meteor strikes the deck. */
    getVirizaPlatformImpactY(item: { radius?: number }): number;
    /** A raider's role, by chance. */
    pickEnemyRole(): EnemyRole;
    /** Sideways offset of an enemy in its pack. */
    getEnemyPackOffset(enemy: EnemyRecord): number;
    /** Milliseconds to its next volley. */
    getEnemyShotCooldown(enemy: EnemyRecord): number;
    /** Collision radius of a boss's shot. */
    getBossProjectileRadius(style: string): number;
    /** Weight of a role for the targeting. */
    getEnemyRoleThreat(role: string): number;
    /** Removes an enemy's shot, with a burst if wanted. */
    removeEnemyProjectile(projectile: EnemyProjectileRecord, burst?: boolean): void;
    /** Removes a mine or hazard from the deck, with a burst if wanted. */
    removeGroundHazard(item: GroundHazardRecord, burst?: boolean): void;
    /** A mine appears. */
    emitMineSpawnEffect(position: Vector3Like, color: number): void;
    /** Shows an ordinary meteor's health bar, for 1700 ms by default. */
    revealVirizaHealthBar(item: CombatTarget, duration?: number): void;
    /** Whether a target is still in play. */
    isCombatTargetActive(target: CombatTarget | null | undefined): boolean;
    /** All active targets: ships, meteors, mines. */
    getSelectableCombatTargets(): CombatTarget[];
    /** Drops the target lock. */
    clearCombatTargetLock(): void;
    /** Distance from the ship to the nearest threat. */
    findClosestThreatDistance(): number;
    /** The fight's step: heat, pressure, firing, shots. */
    updateCombat(now: number): void;
    /** Ends a combo whose time is over. */
    expireComboIfNeeded(now: number): void;
  }
}

awaited("randomPointInCircle", (radius) => {
  const angle = randomBetween(0, Math.PI * 2);
  const distance = radius * Math.sqrt(randomBetween(0, 1));
  return { x: Math.cos(angle) * distance, z: Math.sin(angle) * distance };
});
awaited("alignMeshToVelocity", (mesh, velocity) => {
  mesh.lookAt(mesh.position.clone().add(velocity));
});
awaited("getVirizaPlatformImpactY", (item) => Math.max(0.18, (item.radius || 0.55) * 0.58));
awaited("pickEnemyRole", () => "fighter");
awaited("getEnemyPackOffset", () => 0);
awaited("getEnemyShotCooldown", () => 1600);
awaited("getBossProjectileRadius", () => 0.34);
awaited("getEnemyRoleThreat", () => 24);
awaited("removeEnemyProjectile", () => {});
awaited("removeGroundHazard", () => {});
awaited("emitMineSpawnEffect", () => {});
awaited("revealVirizaHealthBar", () => {});
awaited("isCombatTargetActive", () => false);
awaited("getSelectableCombatTargets", () => []);
awaited("clearCombatTargetLock", () => {});
awaited("findClosestThreatDistance", () => Number.POSITIVE_INFINITY);
awaited("updateCombat", () => {});
awaited("expireComboIfNeeded", () => {});
