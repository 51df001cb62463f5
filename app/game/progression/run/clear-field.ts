/** Clears the field. Lists are replaced, not emptied, so that loops over the old ones stay valid. */

import type { Object3D } from "three";
import { exposeToConsole } from "../../core/console-names";
import { emit, on } from "../../core/moments";
import { define } from "../../core/operations";
import { run } from "../../core/state/run";
import { releaseParticleItem, removeAndRetire } from "../../engine/scene/disposal";

declare module "../../core/operations" {
  interface Operations {
    /** Removes all live objects except particles. */
    clearDangerObjects(): void;
  }
}

function remove(items: readonly { mesh: Object3D }[]): void {
  for (const item of items) removeAndRetire(item);
}

/** Removes mines and other hazards from the deck. */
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

/** Removes all live objects of the run, including particles. */
export function clearRunObjects(): void {
  emit("fieldCleared");
  clearThreatsAndLoot();
  for (const item of run.particles) releaseParticleItem(item);
  run.particles = [];
}

/** The objects of the last run are still on the field. */
let needsClearing = false;

/**
 * Clears the field behind the menu. After a defeat the menu only opens when the ship has broken apart, so the enemies
 * are visible until then.
 */
function clearBehindMenu(): void {
  if (!needsClearing || !run.menuOpen || run.gameRunning) return;
  needsClearing = false;
  clearRunObjects();
}

on("menuOpened", clearBehindMenu);
on(
  "runEnded",
  () => {
    needsClearing = true;
    clearBehindMenu();
  },
  { order: "last" },
);

exposeToConsole({ clearGroundMines, clearRunObjects });
