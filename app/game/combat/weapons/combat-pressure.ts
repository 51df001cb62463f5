/** Measures how crowded the fight around the ship is. */

import { exposeToConsole } from "../../core/console-names";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

interface Threat {
  mesh: { position: { distanceToSquared(point: object): number } };
  /** Only mines have it. */
  armedAt?: number;
}

/** Number of threats within a distance of the ship. Mines only count once they are armed. */
function countNearby(threats: readonly Threat[], distance: number, now: number): number {
  let count = 0;
  for (const { mesh, armedAt = 0 } of threats) {
    if (now >= armedAt && mesh.position.distanceToSquared(stage.player.position) < distance * distance) count++;
  }
  return count;
}

/** How crowded the fight around the ship is, 0 to 10. */
export function computeCombatPressure(now: number): number {
  if (!stage.player) return 0;
  const pressure =
    1.45 * countNearby(run.enemies, 5.2, now) +
    1.2 * countNearby(run.obstacles, 3.6, now) +
    1.25 * countNearby(run.groundHazards, 4.8, now) +
    0.95 * countNearby(run.enemyProjectiles, 3.2, now) +
    (run.enemies.some(({ isBoss }) => isBoss) ? 1.8 : 0);
  return Math.min(10, pressure);
}

exposeToConsole({ computeCombatPressure });
