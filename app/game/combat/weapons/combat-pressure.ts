/** How crowded the fight round the ship is. */

import { exposeToConsole } from "../../core/console-names";
import type { EnemyRecord, GroundHazardRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

type Placed = { mesh: { position: { distanceToSquared(point: object): number } } };

function countWithin<T extends Placed>(list: readonly T[], distance: number, counts?: (item: T) => boolean): number {
  let count = 0;
  for (const item of list) {
    const isNear = item.mesh.position.distanceToSquared(stage.player.position) < distance * distance;
    if (isNear && (!counts || counts(item))) count++;
  }
  return count;
}

const isBoss = (enemy: EnemyRecord) => enemy.isBoss;
let time = 0;
const isArmed = (mine: GroundHazardRecord) => time >= mine.armedAt;

/** How crowded the fight round the ship is, 0 to 10. */
export function computeCombatPressure(now: number): number {
  if (!stage.player) return 0;
  time = now;
  const pressure =
    1.45 * countWithin(run.enemies, 5.2) +
    1.2 * countWithin(run.obstacles, 3.6) +
    1.25 * countWithin(run.groundHazards, 4.8, isArmed) +
    0.95 * countWithin(run.enemyProjectiles, 3.2) +
    (run.enemies.some(isBoss) ? 1.8 : 0);
  return Math.min(10, pressure);
}

exposeToConsole({ computeCombatPressure });
