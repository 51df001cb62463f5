/** Decides in every simulation step whether a meteor, a raider or a mine spawns. */

import { exposeToConsole } from "../../core/console-names";
import { define, ops } from "../../core/operations";
import type { WavePlan } from "../../core/state/records";
import { run } from "../../core/state/run";
import { getFairSectorDifficulty, getPlainModifier, getSectorModifier } from "../../core/state/sector-conditions";
import { LEVELS, type SectorRow } from "../../core/tables";
import { MAX_MINES_PER_LEVEL } from "../../core/tables/constants";
import { needsAirKills } from "./wave-progress";

declare module "../../core/operations" {
  interface Operations {
    /** How many meteors may be in the sky at once. */
    getMaxActiveVirizas(): number;
  }
}

/** With no meteor in the sky, the next one spawns after this time at the latest. */
const EMPTY_SKY_MS = 900;

define("getMaxActiveVirizas", () => {
  const { levelIndex, waveIndex } = ops.getMeteorSector();
  return Math.min(14, 6 + Math.floor(levelIndex / 4) + Math.floor(waveIndex / 2));
});

export function updateSpawns(now: number): void {
  const plan = ops.getWavePlan();
  spawnMeteors(plan, now);
  spawnRaiders(plan, now);
  spawnMines(now);
}

function spawnMeteors(plan: WavePlan, now: number): void {
  const { levelIndex } = ops.getMeteorSector();
  const modifier = levelIndex === run.levelIndex ? getSectorModifier() : getPlainModifier(levelIndex);
  const interval = ops.getVirizaSpawnInterval(LEVELS[levelIndex] as SectorRow, modifier);
  // In a squad, other pilots' waves may still need meteors when this one's doesn't.
  const wanted = needsAirKills(plan) || ops.hasFightingMate();
  const alive = run.obstacles.length;
  const waited = now - run.lastSpawnTime;
  if (waited > interval) {
    run.lastSpawnTime = now;
    if (wanted && alive < ops.getMaxActiveVirizas()) spawnMeteor(now);
  } else if (wanted && alive === 0 && waited > Math.min(EMPTY_SKY_MS, 0.6 * interval)) {
    run.lastSpawnTime = now;
    spawnMeteor(now);
  }
}

function spawnMeteor(now: number): void {
  ops.spawnObstacle(now);
  run.waveSpawned++;
}

/** Time between two raider spawns, in ms. */
export function raiderInterval(): number {
  const { earlyIndex, lateIndex, postSectorSix } = getFairSectorDifficulty();
  const pace = 6_200 - 160 * earlyIndex - 70 * lateIndex - 180 * run.waveIndex;
  return Math.max(postSectorSix > 0 ? 3_400 : 2_300, pace / (getSectorModifier().enemyRate || 1));
}

function spawnRaiders(plan: WavePlan, now: number): void {
  if (run.waveEnemySpawned >= plan.enemyTarget || now - run.lastEnemySpawnTime <= raiderInterval()) return;
  run.lastEnemySpawnTime = now;
  run.waveEnemySpawned++;
  ops.spawnEnemyShip(now, false);
}

function spawnMines(now: number): void {
  if (run.levelMinesSpawned >= MAX_MINES_PER_LEVEL) return;
  const interval = Math.max(5_200, 9_500 - 220 * run.levelIndex - 360 * run.waveIndex);
  if (now - run.lastGroundHazardTime <= interval) return;
  const maxAlive = Math.min(MAX_MINES_PER_LEVEL, 2 + Math.floor(run.levelIndex / 4));
  let alive = 0;
  for (const hazard of run.groundHazards) if (hazard.type !== "radioactiveResidue") alive++;
  if (alive < maxAlive && ops.spawnGroundHazard(now)) run.lastGroundHazardTime = now;
}

exposeToConsole({ updateSpawns });
