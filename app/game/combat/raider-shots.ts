/** Enemy shots: one bolt at the ship for each volley, its flight and its hit. */
import { type BufferGeometry, Group, Mesh, SphereGeometry, Vector3 } from "three";
import { define, ops } from "../core/operations";
import type { EnemyProjectileRecord, EnemyRecord } from "../core/records";
import { run } from "../core/run";
import { stage } from "../core/stage";

declare module "../core/operations" {
  interface Operations {
    /** Fires one volley at the ship. */
    fireEnemyProjectile(enemy: EnemyRecord, now: number): void;
    /** Adds one shot; the unit vector `direction` becomes its velocity. */
    createEnemyProjectile(enemy: EnemyRecord, start: Vector3, direction: Vector3): void;
    /** One step of all enemy shots. */
    updateEnemyProjectiles(): void;
  }
}

/** Distance from the deck's centre at which a shot is gone. */
const REACH = 28;

const start = new Vector3();

define("fireEnemyProjectile", (enemy) => {
  start.copy(enemy.mesh.position);
  start.y += 0.05;
  const direction = new Vector3().copy(stage.player.position);
  direction.y += 0.45;
  direction.sub(start).normalize();
  ops.createEnemyProjectile(enemy, start, direction);
  ops.playEnemyLaserSound(enemy);
});

const ball = (radius: number): BufferGeometry => new SphereGeometry(radius, 12, 8);

define("createEnemyProjectile", (enemy, from, direction) => {
  const mesh = new Group();
  const core = new Mesh(
    ops.getProjectileFxGeometry("enemyBoltCore", () => ball(0.065)),
    ops.getProjectileFxBasicMaterial(0xffffff, 1),
  );
  const shell = new Mesh(
    ops.getProjectileFxGeometry("enemyBoltShell", () => ball(0.11)),
    ops.getProjectileFxBasicMaterial(enemy.color, 0.55),
  );
  shell.scale.z = 1.5;
  mesh.add(core, shell);
  ops.addProjectileHalo(mesh, enemy.color, 0.62, 0.8);
  mesh.position.copy(from);
  ops.alignMeshToVelocity(mesh, direction);
  stage.scene.add(mesh);
  run.enemyProjectiles.push({
    mesh,
    velocity: direction.multiplyScalar(enemy.isBoss ? 0.18 + 0.025 * enemy.phase : 0.18),
    damage: enemy.isBoss ? 18 + 4 * enemy.phase : 12,
    radius: enemy.isBoss ? ops.getBossProjectileRadius(enemy.projectileStyle) : 0.18,
    life: 130,
    color: enemy.color,
    style: enemy.projectileStyle,
    phase: enemy.phase,
    roll: 0,
  });
});

define("updateEnemyProjectiles", () => {
  const list = run.enemyProjectiles;
  const reach = ops.getPlayerHitRadius();
  for (let i = 0; i < list.length; i++) {
    const shot = list[i] as EnemyProjectileRecord;
    // A hit may have ended the run, and all shots with it.
    if (run.enemyProjectiles !== list && !run.enemyProjectiles.includes(shot)) continue;
    const { position } = shot.mesh;
    position.add(shot.velocity);
    shot.life--;
    if (position.distanceTo(stage.player.position) < shot.radius + reach) {
      ops.applyPlayerDamage(shot.damage, "Enemy shot hit your ship.", shot);
      ops.removeEnemyProjectile(shot, true);
    } else if (shot.life <= 0 || position.lengthSq() > REACH * REACH) {
      ops.removeEnemyProjectile(shot, false);
    }
  }
});
