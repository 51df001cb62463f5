/** What tests of the fight share: runs in which only that happens which a test brings, and targets that hang still. */
import { clock } from "../app/game/core/loop/clock";
import { ops } from "../app/game/core/operations";
import { progress } from "../app/game/core/state/progress";
import type { EnemyRecord, VirizaRecord } from "../app/game/core/state/records";
import { run } from "../app/game/core/state/run";
import type { EnemyRole } from "../app/game/core/tables";

const NEVER = Number.POSITIVE_INFINITY;

/** Starts a run of a trained pilot, whom no defeat has brought help. */
export function startRun(sector = 1): void {
  Object.assign(progress, { tutorialComplete: true, sectorFailures: {} });
  ops.startGame({ sector });
  run.menuOpen = false;
}

/** From now on nothing comes by itself. */
export function keepQuiet(): void {
  run.lastSpawnTime = run.lastEnemySpawnTime = run.lastGroundHazardTime = run.nextDangerEventAt = NEVER;
}

/** The ship's guns are silent until the next run. */
export function holdFire(): void {
  run.lastShotTime = NEVER;
}

/** A new meteor that hangs still, with 100 health. */
export function meteorAt(x: number, y: number, z = 0, more: Partial<VirizaRecord> = {}): VirizaRecord {
  const meteor = ops.spawnObstacle(clock.now()) as VirizaRecord;
  meteor.mesh.position.set(x, y, z);
  return Object.assign(meteor, { speed: 0, drift: 0, health: 100, maxHealth: 100 }, more);
}

/** A new raider that has arrived and doesn't fire. No gun suits it better than another. */
export function raiderAt(x: number, z: number, role: EnemyRole = "fighter", more: Partial<EnemyRecord> = {}) {
  const raider = ops.spawnEnemyShip(clock.now(), false, role) as EnemyRecord;
  raider.mesh.position.set(x, 1.85, z);
  return Object.assign(raider, { arrivesAt: 0, nextShotAt: NEVER, faction: "none" }, more);
}
