/** Enemy shots: aim, spread, flight and hits. */

import { Group, type Object3D, Vector3 } from "three";
import { exposeToConsole } from "../../../core/console-names";
import { clock } from "../../../core/loop/clock";
import { emit } from "../../../core/moments";
import { define, ops } from "../../../core/operations";
import { alignMeshToVelocity, visibleShipPosition } from "../../../core/scene/space";
import { getPlayerHitRadius } from "../../../core/state/lookups";
import type { EnemyProjectileRecord, EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { ENEMY_ROLE_MODELS } from "../../../core/tables";
import { SHIP_SEEN_HEIGHT } from "../../../core/tables/constants";
import { playEnemyLaserSound } from "../../../engine/audio/combat-sounds";
import { emitParticles, spawnMissileSmoke } from "../../../engine/effects/emitters";
import { removeAndRetire } from "../../../engine/scene/disposal";
import { createBolt } from "./bolts";
import { createBossProjectileMesh, tumbleBossShot } from "./boss-shots";
import { getBossProjectileRadius } from "./traits";

declare module "../../../core/operations" {
  interface Operations {
    /** Fires a volley at the player's ship. */
    fireEnemyProjectile(enemy: EnemyRecord, now: number): void;
    /** The sideways offset of each shot's direction, along the world's x axis. */
    getEnemyProjectileSpreads(enemy: EnemyRecord, now: number): readonly number[];
  }
}

/** A shot disappears after this many steps. */
const LIFE = 130;
/** A shot disappears at this distance from the deck's centre. */
const REACH = 28;
const SMOKE_GAP_MS = 25;
/** Shots are drawn a little larger so that they are visible from far away. */
const SIZE = 1.18;

const SINGLE = [0];
/** Speed in units per step, damage and hit radius. */
const DEFAULT_SHOT = [0.18, 12, 0.18] as const;

define("getEnemyProjectileSpreads", (enemy) => ENEMY_ROLE_MODELS[enemy.role].spreads ?? SINGLE);

const start = new Vector3();
const aim = new Vector3();

define("fireEnemyProjectile", (enemy, now) => {
  emit("enemyFires", enemy);
  start.copy(enemy.mesh.position).y += 0.05;
  aim.copy(stage.player.position).y += 0.45;
  aim.sub(start).normalize();
  for (const spread of ops.getEnemyProjectileSpreads(enemy, now)) {
    const direction = aim.clone();
    direction.x += spread;
    createEnemyProjectile(enemy, start, direction.normalize());
  }
  playEnemyLaserSound(enemy);
});

/** Speed in units per step, damage and hit radius of an enemy's shots. */
function shotStats({ isBoss, role, phase, projectileStyle }: EnemyRecord): readonly [number, number, number] {
  if (isBoss) return [0.18 + 0.025 * phase, 18 + 4 * phase, getBossProjectileRadius(projectileStyle)];
  return ENEMY_ROLE_MODELS[role].shot ?? DEFAULT_SHOT;
}

/** Adds one shot and returns it. It takes over the unit vector `direction` as its velocity. */
export function createEnemyProjectile(enemy: EnemyRecord, from: Vector3, direction: Vector3): EnemyProjectileRecord {
  const look = enemy.isBoss ? createBossProjectileMesh(enemy) : createBolt(enemy);
  look.scale.setScalar(SIZE);
  const mesh = new Group().add(look);
  mesh.position.copy(from);
  stage.scene.add(mesh);
  const [speed, damage, radius] = shotStats(enemy);
  const shot: EnemyProjectileRecord = {
    mesh,
    velocity: direction.multiplyScalar(speed),
    damage,
    radius,
    life: LIFE,
    color: enemy.color,
    style: enemy.projectileStyle,
    phase: enemy.phase,
    roll: 0,
  };
  run.enemyProjectiles.push(shot);
  animateEnemyProjectile(shot);
  return shot;
}

/** Runs one simulation step of all enemy shots. */
export function updateEnemyProjectiles(): void {
  const now = clock.now();
  const list = run.enemyProjectiles;
  const reach = getPlayerHitRadius();
  for (let i = 0; i < list.length; i++) {
    const shot = list[i] as EnemyProjectileRecord;
    // A hit may have ended the run and removed all shots.
    if (run.enemyProjectiles !== list && !run.enemyProjectiles.includes(shot)) continue;
    const { position } = shot.mesh;
    position.add(shot.velocity);
    shot.life--;
    animateEnemyProjectile(shot);
    if (shot.style === "missile") smoke(shot, now);
    if (position.distanceToSquared(stage.player.position) < (shot.radius + reach) ** 2) {
      ops.applyPlayerDamage(shot.damage, "Enemy shot hit your ship.", shot);
      position.y = visibleShipPosition().y;
      removeEnemyProjectile(shot, true);
    } else if (shot.life <= 0 || position.lengthSq() > REACH * REACH) {
      removeEnemyProjectile(shot, false);
    }
  }
}

/** Removes an enemy shot, with a burst of particles if `burst` is set. */
function removeEnemyProjectile(projectile: EnemyProjectileRecord, burst = false): void {
  if (!run.enemyProjectiles.includes(projectile)) return;
  if (burst) emitParticles(projectile.mesh.position, 12, projectile.color, true);
  run.enemyProjectiles = run.enemyProjectiles.filter((other) => other !== projectile);
  removeAndRetire(projectile);
}

const level = new Vector3();

/** Points a shot's model along its flight direction and spins it. */
function animateEnemyProjectile(shot: EnemyProjectileRecord): void {
  shot.roll += 0.08 + 0.025 * shot.phase;
  // The mesh is where the shot counts. The model inside it is drawn at the height at which ships are drawn.
  const look = shot.mesh.children[0] as Object3D;
  look.position.y = Math.max(0, SHIP_SEEN_HEIGHT - shot.mesh.position.y);
  alignMeshToVelocity(look, level.copy(shot.velocity).setY(0), shot.roll);
  tumbleBossShot(look, shot);
}

/** Emits at most one puff per frame, even if the frame runs several steps. */
function smoke(shot: EnemyProjectileRecord, now: number): void {
  if (now - (shot.lastSmokeAt ?? 0) <= SMOKE_GAP_MS) return;
  shot.lastSmokeAt = now;
  spawnMissileSmoke(shot);
}

exposeToConsole({ animateEnemyProjectile, createEnemyProjectile, updateEnemyProjectiles, removeEnemyProjectile });
