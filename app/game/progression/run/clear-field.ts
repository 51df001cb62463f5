/** Empties the field. Each list is replaced by a new one: whoever walks the old one is not disturbed. */

import type { Object3D } from "three";
import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { define } from "../../core/operations";
import { run } from "../../core/state/run";
import { releaseParticleItem, removeAndRetire } from "../../engine/scene/disposal";

declare module "../../core/operations" {
  interface Operations {
    /** Removes every live object but the effects. */
    clearDangerObjects(): void;
  }
}

function remove(items: readonly { mesh: Object3D }[]): void {
  for (const item of items) removeAndRetire(item);
}

/** Removes the mines and hazards on the deck. */
export function clearGroundMines(): void {
  remove(run.groundHazards);
  run.groundHazards = [];
}

function clearThreatsAndLoot(): void {
  remove(run.obstacles);
  run.obstacles = [];
  clearGroundMines();
  remove(run.enemies);
  run.enemies = [];
  remove(run.enemyProjectiles);
  run.enemyProjectiles = [];
  remove(run.coins);
  run.coins = [];
  remove(run.pickups);
  run.pickups = [];
  remove(run.projectiles);
  run.projectiles = [];
}

define("clearDangerObjects", clearThreatsAndLoot);

/** Removes every live object of the run, effects included. */
export function clearRunObjects(): void {
  emit("fieldCleared");
  clearThreatsAndLoot();
  for (const item of run.particles) releaseParticleItem(item);
  run.particles = [];
}

exposeToConsole({ clearGroundMines, clearRunObjects });
