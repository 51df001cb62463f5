/** What the pilot's guns can aim at, and how near danger is. */

import { speak } from "../../core/browser/spoken";
import { define } from "../../core/operations";
import { hasArrived } from "../../core/scene/space";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

declare module "../../core/operations" {
  interface Operations {
    /** Whether a target is still in play. */
    isCombatTargetActive(target: CombatTarget | null | undefined): boolean;
    /** All active targets: ships, meteors, mines. */
    getSelectableCombatTargets(): CombatTarget[];
    /** Drops the target lock. */
    clearCombatTargetLock(): void;
    /** Distance from the ship to the nearest threat. */
    findClosestThreatDistance(): number;
  }
}

define("isCombatTargetActive", (target) => {
  if (!target?.mesh || !stage.player) return false;
  if (target.type === "viriza") return run.obstacles.includes(target);
  if (target.type) return run.groundHazards.includes(target);
  return run.enemies.includes(target) && hasArrived(target);
});

define("getSelectableCombatTargets", () =>
  stage.player
    ? [...run.enemies.filter(hasArrived), ...run.obstacles, ...run.groundHazards].filter((target) => target.mesh)
    : [],
);

define("clearCombatTargetLock", () => {
  run.lockedCombatTarget = null;
  run.targetLockUntil = 0;
  speak("Target lock cleared.", 650);
});

define("findClosestThreatDistance", () => {
  if (!stage.player) return Number.POSITIVE_INFINITY;
  const ship = stage.player.position;
  let nearest = Number.POSITIVE_INFINITY;
  for (const list of [run.obstacles, run.groundHazards, run.enemies, run.enemyProjectiles]) {
    for (const { mesh } of list) nearest = Math.min(nearest, mesh.position.distanceToSquared(ship));
  }
  return Math.sqrt(nearest);
});
