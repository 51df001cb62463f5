/** Helpers for tests of the fight: runs in which nothing spawns by itself, and targets that don't move. */
import { clock } from "../app/game/core/loop/clock";
import { ops } from "../app/game/core/operations";
import { progress } from "../app/game/core/state/progress";
import type { EnemyRecord, VirizaRecord } from "../app/game/core/state/records";
import { run } from "../app/game/core/state/run";
import type { EnemyRole } from "../app/game/core/tables";

const NEVER = Number.POSITIVE_INFINITY;

/** Starts a run without training and without the help that players get after defeats. */
export function startRun(sector = 1): void {
  Object.assign(progress, { tutorialComplete: true, sectorFailures: {} });
  ops.startGame({ sector });
  run.menuOpen = false;
}

/** From now on, nothing spawns by itself. */
export function stopSpawning(): void {
  run.lastSpawnTime = run.lastEnemySpawnTime = run.lastGroundHazardTime = run.nextDangerEventAt = NEVER;
}

/** Stops the ship's guns until the next run. */
export function holdFire(): void {
  run.lastShotTime = NEVER;
}

/** Spawns a meteor that doesn't move and has 100 health. */
export function meteorAt(x: number, y: number, z = 0, more: Partial<VirizaRecord> = {}): VirizaRecord {
  const meteor = ops.spawnObstacle(clock.now()) as VirizaRecord;
  meteor.mesh.position.set(x, y, z);
  return Object.assign(meteor, { speed: 0, drift: 0, health: 100, maxHealth: 100 }, more);
}

/** Spawns a raider that has already arrived, doesn't fire, and takes the same damage from all guns. */
export function raiderAt(x: number, z: number, role: EnemyRole = "fighter", more: Partial<EnemyRecord> = {}) {
  const raider = ops.spawnEnemyShip(clock.now(), false, role) as EnemyRecord;
  raider.mesh.position.set(x, 1.85, z);
  return Object.assign(raider, { arrivesAt: 0, nextShotAt: NEVER, faction: "none" }, more);
}
