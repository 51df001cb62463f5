/** Stand-ins for the fight and its weapons, until their rooms are built. */
import { Group, Vector3, type Vector3Like } from "three";
import { awaited } from "./operations";
import type {
  CombatDamage,
  CombatTarget,
  DamageSource,
  EnemyRecord,
  EnemyRole,
  GroundHazardRecord,
  PlayerProjectileRecord,
  SupportPickupRecord,
  TargetChoice,
  VirizaRecord,
  WeaponIdentity,
  WeaponSource,
} from "./records";
import type { HeroAbility, SectorModifier, SectorRow, WeaponStats } from "./tables";

/** The ship's own numbers as a shot takes them; all of them may be missing. */
export type ShotAbility = Partial<HeroAbility>;

// Meteors

declare module "./operations" {
  interface Operations {
    /** Adds one meteor at the end of `run.obstacles`. */
    spawnObstacle(now: number, isBoss?: boolean): void;
    /** Fall speed of a sector's meteors, units per step. */
    getVirizaFallSpeed(level: SectorRow, isBoss?: boolean): number;
    /** Milliseconds between two meteors. */
    getVirizaSpawnInterval(level: SectorRow, modifier: SectorModifier): number;
    /** The classic look of a meteor, with its `virizaVisual`. */
    createObstacleMesh(type: "viriza", color: number): Group;
    /** One step of a meteor's looks. */
    updateVirizaVisuals(item: VirizaRecord, now?: number): void;
    /** A health bar, larger and red for a boss. */
    createVirizaHealthBar(isBoss: boolean): Group;
    /** Fills a health bar and turns it to the camera. */
    updateVirizaHealthBar(item: CombatTarget): void;
    /** Whether a meteor touches the ship. */
    virizaHitsPlayer(item: VirizaRecord): boolean;
    /** One step of all meteors. */
    updateObstacles(): void;
    /** Takes a meteor out of play; shot down in the air it pays. */
    destroyViriza(item: VirizaRecord, shotDown?: boolean): void;
    /** A meteor strikes the deck; it counts once. */
    detonateVirizaOnPlatform(meteor: VirizaRecord): void;
    /** The look of that strike. */
    emitVirizaPlatformExplosion(meteor: VirizaRecord): void;
    /** The damage of that strike. */
    applyVirizaBlastDamage(meteor: VirizaRecord): void;
  }
}

awaited("spawnObstacle", () => {});
awaited("getVirizaFallSpeed", () => 0.0375);
awaited("getVirizaSpawnInterval", () => 1000);
awaited("createObstacleMesh", () => new Group());
awaited("updateVirizaVisuals", () => {});
awaited("createVirizaHealthBar", () => new Group());
awaited("updateVirizaHealthBar", () => {});
awaited("virizaHitsPlayer", () => false);
awaited("updateObstacles", () => {});
awaited("destroyViriza", () => {});
awaited("detonateVirizaOnPlatform", () => {});
awaited("emitVirizaPlatformExplosion", () => {});
awaited("applyVirizaBlastDamage", () => {});

// Fire control and weapons

declare module "./operations" {
  interface Operations {
    /** Cools the weapon for one step. */
    updateWeaponHeat(now: number): void;
    /** How crowded the fight round the ship is, 0 to 10. */
    computeCombatPressure(now: number): number;
    /** Fires one volley when there is a target and the interval has passed. */
    fireWeaponIfReady(now: number): void;
    /** The flash of a volley, before its shots are made. */
    emitWeaponMuzzleEffect(weapon: WeaponStats, totalShots: number): void;
    /** The heat of a volley, after its shots are made. */
    addWeaponHeat(weapon: WeaponStats, totalShots: number, now: number): void;
    /** A weapon's role and bonuses. */
    getWeaponIdentity(weapon: { id: string }): WeaponIdentity;
    /** A target's velocity, units per step, in a vector of its own. */
    getCombatVelocityEstimate(target: CombatTarget | null, now: number): Vector3;
    /** How much a meteor threatens the ship, 0 to 1.87. */
    getVirizaCollisionThreat(viriza: CombatTarget): number;
    /** How urgent a target is; -Infinity out of range. */
    scoreCombatTarget(target: CombatTarget, now: number): number;
    /** The target the guns take. Only a call without exclusions touches the lock. */
    findPrimaryTarget(now?: number, excludedTargets?: ReadonlySet<CombatTarget> | null): TargetChoice | null;
    /** Where to aim so that a shot meets its target. */
    getInterceptAimPoint(
      target: CombatTarget | null,
      start: Vector3,
      projectileSpeed: number,
      now: number,
    ): Vector3 | null;
    /** The target under the pointer. */
    findTargetFromMouseEvent(event: MouseEvent): CombatTarget | null;
    /** Locks the target under the pointer. */
    lockCombatTargetWithMouse(event: MouseEvent): void;
    /** Locks the target under a finger; true when it took one. */
    selectCombatTargetFromTouch(event: PointerEvent): boolean;
  }
}

awaited("updateWeaponHeat", () => {});
awaited("computeCombatPressure", () => 0);
awaited("fireWeaponIfReady", () => {});
awaited("emitWeaponMuzzleEffect", () => {});
awaited("addWeaponHeat", () => {});
awaited("getWeaponIdentity", () => ({ role: "" }));
awaited("getCombatVelocityEstimate", () => new Vector3());
awaited("getVirizaCollisionThreat", () => 0);
awaited("scoreCombatTarget", () => Number.NEGATIVE_INFINITY);
awaited("findPrimaryTarget", () => null);
awaited("getInterceptAimPoint", () => null);
awaited("findTargetFromMouseEvent", () => null);
awaited("lockCombatTargetWithMouse", () => {});
awaited("selectCombatTargetFromTouch", () => false);

// The pilot's shots

declare module "./operations" {
  interface Operations {
    /** The look of a shot; it flies along its +z. */
    createProjectileMesh(weapon: WeaponStats): Group;
    /** Fires one shot from the ship; its record is the last of `run.projectiles`. */
    spawnProjectile(
      target: CombatTarget,
      weapon: WeaponStats,
      ability: ShotAbility,
      spread: number,
      now?: number,
    ): void;
    /** One step of all shots, with their hits. */
    updateProjectiles(): void;
    /** Steers one shot. */
    updateProjectileHoming(projectile: PlayerProjectileRecord): void;
    /** One step of a shot's looks. */
    animatePlayerProjectile(projectile: PlayerProjectileRecord): void;
  }
}

awaited("createProjectileMesh", () => new Group());
awaited("spawnProjectile", () => {});
awaited("updateProjectiles", () => {});
awaited("updateProjectileHoming", () => {});
awaited("animatePlayerProjectile", () => {});

// Enemy ships

declare module "./operations" {
  interface Operations {
    /** Adds a raider, or the sector boss, at the end of `run.enemies`. */
    spawnEnemyShip(now: number, isBoss?: boolean, forcedRole?: EnemyRole | ""): void;
    /** One step of all enemy ships. */
    updateEnemies(now: number): void;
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
    /** Takes an enemy out of play and pays for it; not shot down: it rammed or withdrew. */
    destroyEnemy(enemy: EnemyRecord, shotDown?: boolean): void;
    /** Steadies every boss and puts the boss HUD right. */
    fixVirizaBossControlAndUiV40(): { bosses: number; version: string };
  }
}

awaited("spawnEnemyShip", () => {});
awaited("updateEnemies", () => {});
awaited("updateBossVisualAnimation", () => {});
awaited("updateEnemyMovement", () => {});
awaited("updateBossPhase", () => {});
awaited("updateEnemyRoleAction", () => {});
awaited("warnBossAttack", () => {});
awaited("applyEnemyHitReaction", () => {});
awaited("destroyEnemy", () => {});
awaited("fixVirizaBossControlAndUiV40", () => ({ bosses: 0, version: "" }));

// Enemy shots

declare module "./operations" {
  interface Operations {
    /** Fires one volley at the ship. */
    fireEnemyProjectile(enemy: EnemyRecord, now: number): void;
    /** Adds one shot; the unit vector `direction` becomes its velocity. */
    createEnemyProjectile(enemy: EnemyRecord, start: Vector3, direction: Vector3): void;
    /** One step of all enemy shots. */
    updateEnemyProjectiles(): void;
  }
}

awaited("fireEnemyProjectile", () => {});
awaited("createEnemyProjectile", () => {});
awaited("updateEnemyProjectiles", () => {});

// Damage

declare module "./operations" {
  interface Operations {
    /** Hits an enemy; at 0 health it is destroyed. */
    damageEnemy(enemy: EnemyRecord, damage: number, color: number, source?: WeaponSource | null): void;
    /** What a hit does, criticals and affinity counted in. The target stays as it is. */
    applyCombatDamage(
      target: CombatTarget,
      damage: number,
      color: number,
      canCrit?: boolean,
      source?: WeaponSource | null,
    ): CombatDamage;
    /** A strong hit leaves its target exposed and slowed. */
    tryApplyCombatDisruption(target: CombatTarget, result: CombatDamage, now: number): void;
    /** What a weapon does besides its damage: slowing, splash. */
    applyWeaponImpactEffects(projectile: PlayerProjectileRecord, hit: CombatTarget): void;
    /** Counts a kill into the combo; gives the factor on its rewards, 1 to 2. */
    registerComboKill(position: Vector3Like, color: number): number;
    /** A hit on the ship; false when it was blocked or ignored. */
    applyPlayerDamage(amount: number, message?: string, source?: DamageSource | null): boolean;
    /** A hit on the carrier; true when it broke apart. */
    applyCarrierDamage(amount: number, message?: string, source?: DamageSource | null): boolean;
    /** Gives the carrier integrity back; it says so unless told not to. */
    repairCarrierIntegrity(amount: number, showNotice?: boolean): void;
  }
}

awaited("damageEnemy", () => {});
awaited("applyCombatDamage", (_target, damage, color) => ({ damage, critical: false, color, affinity: "neutral" }));
awaited("tryApplyCombatDisruption", () => {});
awaited("applyWeaponImpactEffects", () => {});
awaited("registerComboKill", () => 1);
awaited("applyPlayerDamage", () => false);
awaited("applyCarrierDamage", () => false);
awaited("repairCarrierIntegrity", () => {});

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
