/** An enemy's health before its role, its route and the sector's curves have their say. */
import { ops } from "../core/operations";
import { run } from "../core/run";

export function baseEnemyHealth(isBoss: boolean): number {
  const { earlyIndex, lateIndex } = ops.getFairSectorDifficulty();
  return isBoss ? 82 + 13 * earlyIndex + 8 * lateIndex + 10 * run.waveIndex : 7 + 1.8 * earlyIndex + 0.9 * lateIndex;
}
