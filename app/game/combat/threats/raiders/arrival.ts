/** Spawns enemy ships, both raiders and bosses. */

import { Vector3 } from "three";
import { define, ops } from "../../../core/operations";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { getFairSectorDifficulty } from "../../../core/state/sector-conditions";
import { stage } from "../../../core/state/stage";
import { ENEMY_ROLE_MODELS, type EnemyRole, LEVELS, type SectorRow } from "../../../core/tables";
import { random, randomBetween } from "../../../core/values/random";
import { playEnemyWarpSound } from "../../../engine/audio/plain-sounds";
import { createVirizaHealthBar } from "../health-bar";
import type { AffixId } from "./elite-raiders.data";
import { JUMP_MS } from "./jump-in";
import { createEnemyShipMesh } from "./look";
import { pickEnemyTacticalBehavior } from "./tactics";
import { pickEnemyRole } from "./traits";

declare module "../../../core/operations" {
  interface Operations {
    /** Spawns a raider or the sector's boss and returns it. Returns undefined if none may spawn now. */
    spawnEnemyShip(
      now: number,
      isBoss?: boolean,
      forcedRole?: EnemyRole | "",
      options?: RaiderOptions,
    ): EnemyRecord | undefined;
  }
}

/** Fixes properties of a new raider that are otherwise random. */
interface RaiderOptions {
  /** Makes it an elite with this affix. `false` prevents it from becoming one. */
  elite?: AffixId | false;
}

/** Radians per step around the deck. */
const ORBIT_SPEED = 0.014;

/** An enemy's health before the modifiers of its role, the route and the sector's difficulty curve. */
export function baseEnemyHealth(isBoss: boolean): number {
  const { earlyIndex, lateIndex } = getFairSectorDifficulty();
  return isBoss ? 82 + 13 * earlyIndex + 8 * lateIndex + 10 * run.waveIndex : 7 + 1.8 * earlyIndex + 0.9 * lateIndex;
}

define("spawnEnemyShip", (now, isBoss = false, forcedRole = "") => {
  const level = LEVELS[run.levelIndex] as SectorRow;
  const role: EnemyRole = isBoss ? "command" : forcedRole || pickEnemyRole();
  const traits = ENEMY_ROLE_MODELS[role];
  const bossProfile = isBoss ? ops.getBossProfile() : null;
  const color = bossProfile?.accent ?? traits.shotColor ?? level.accent ?? level.ring;

  const mesh = createEnemyShipMesh(isBoss, level, role, bossProfile);
  const angle = randomBetween(0, Math.PI * 2);
  const orbit = randomBetween(4.2, 7.4);
  mesh.position.set(Math.cos(angle) * orbit, 1.85, Math.sin(angle) * orbit);
  const healthBar = createVirizaHealthBar(isBoss);
  healthBar.position.y = isBoss ? 1.1 : 0.58;
  mesh.add(healthBar);
  stage.scene.add(mesh);

  const base = baseEnemyHealth(isBoss);
  const health = isBoss
    ? base * (run.activeRoute?.bossHealth ?? 1)
    : (base + (traits.extraHealth ?? 0)) * (traits.healthFactor ?? 1);
  const orbitSpeed = traits.orbitSpeed ?? ORBIT_SPEED;
  const enemy: EnemyRecord = {
    mesh,
    radius: 0.62 * (traits.radiusFactor ?? 1),
    health,
    maxHealth: health,
    healthBar,
    isBoss,
    role,
    bossProfile,
    projectileStyle: bossProfile?.projectile ?? "",
    phase: 1,
    lastRoleActionAt: now,
    orbitAngle: angle,
    orbitRadius: orbit,
    baseOrbitRadius: orbit,
    strafePhase: randomBetween(0, Math.PI * 2),
    nextManeuverAt: now + randomBetween(1100, 2200),
    maneuverVector: new Vector3(),
    reactionVelocity: new Vector3(),
    hitReactUntil: 0,
    hitReactColor: color,
    tacticalBehavior: pickEnemyTacticalBehavior(role, isBoss),
    tacticalSide: random() < 0.5 ? -1 : 1,
    orbitSpeed: random() < 0.5 ? -orbitSpeed : orbitSpeed,
    nextShotAt: now + (traits.firstShotMs ?? randomBetween(850, 1400)),
    arrivesAt: now + JUMP_MS,
    color,
  };
  run.enemies.push(enemy);
  playEnemyWarpSound(isBoss);
  return enemy;
});
