/** Keeps the lists of short-lived objects within the limits of the quality preset. */

import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import type { ParticleRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { freeTree } from "./disposal";

const TRIM_INTERVAL_MS = 300;
let lastTrimAt = 0;

/** Trims all lists. Returns false if the last call was too recent. */
export function trimRuntimeCollections(now: number = clock.now()): boolean {
  if (now - lastTrimAt < TRIM_INTERVAL_MS) return false;
  lastTrimAt = now;
  const preset = ops.getQualityPreset();
  trim(run.particles, preset.maxParticles || 160);
  trim(run.projectiles, preset.maxProjectiles || 32);
  trim(run.enemyProjectiles, preset.maxEnemyProjectiles || 34);
  trim(run.coins, preset.maxCoins || 50);
  trim(run.pickups, preset.maxPickups || 18);
  trim(run.groundHazards, preset.maxGroundHazards || 26);
  return true;
}

/** Removes the oldest entries beyond the cap, in place. */
function trim(list: Pick<ParticleRecord, "mesh">[], cap: number): void {
  let surplus = list.length - cap;
  if (surplus <= 0) return;
  let kept = 0;
  for (const entry of list) {
    if (surplus > 0) {
      surplus -= 1;
      entry.mesh.removeFromParent();
      freeTree(entry.mesh);
    } else {
      list[kept++] = entry;
    }
  }
  list.length = kept;
}

exposeToConsole({ trimRuntimeCollections });
