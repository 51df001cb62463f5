/** Which targets exist, and how close the nearest threat is. */

import { speak } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { define } from "../../core/operations";
import { hasArrived } from "../../core/scene/space";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

declare module "../../core/operations" {
  interface Operations {
    /** Releases the target lock. */
    clearCombatTargetLock(): void;
  }
}

/** Whether a target is still in play and can be hit. */
export function isCombatTargetActive(target: CombatTarget | null | undefined): boolean {
  if (!target?.mesh || !stage.player) return false;
  if (target.type === "viriza") return run.obstacles.includes(target);
  if (target.type) return run.groundHazards.includes(target);
  return run.enemies.includes(target) && hasArrived(target);
}

/** All active targets: ships, meteors, mines. */
export function getSelectableCombatTargets(): CombatTarget[] {
  return stage.player
    ? [...run.enemies.filter(hasArrived), ...run.obstacles, ...run.groundHazards].filter((target) => target.mesh)
    : [];
}

define("clearCombatTargetLock", () => {
  run.lockedCombatTarget = null;
  run.targetLockUntil = 0;
  speak("Target lock cleared.", 650);
});

/** Distance from the player's ship to the nearest threat, infinite if there is none. */
export function findClosestThreatDistance(): number {
  if (!stage.player) return Number.POSITIVE_INFINITY;
  const ship = stage.player.position;
  let nearest = Number.POSITIVE_INFINITY;
  for (const list of [run.obstacles, run.groundHazards, run.enemies, run.enemyProjectiles]) {
    for (const { mesh } of list) nearest = Math.min(nearest, mesh.position.distanceToSquared(ship));
  }
  return Math.sqrt(nearest);
}

exposeToConsole({ isCombatTargetActive, getSelectableCombatTargets, findClosestThreatDistance });
