/** Which features of the game the pilot has unlocked. */
import { LEVELS, SECTOR_UNLOCKS, UNLOCK_CARDS, type UnlockRow } from "../tables";
import { getPilotLevel } from "./lookups";
import { progress } from "./progress";
import { run } from "./run";

const ROWS = new Map([...SECTOR_UNLOCKS, ...UNLOCK_CARDS].map((row) => [row.id, row]));

/** The highest sector that the pilot has ever reached, from 1. Of a daily challenge, only defeated bosses count. */
export function reachedSector(): number {
  const cleared = Object.values(progress.sectorBossKills ?? {}).map(({ sector }) => Number(sector) || 0);
  const current = run.gameRunning && run.mode !== "daily" ? run.levelIndex + 1 : 1;
  const saved = [progress.maxSector, progress.bestSector].map((sector) => Number(sector) || 1);
  return Math.min(LEVELS.length, Math.max(...saved, Math.max(0, ...cleared) + 1, current));
}

/** Whether a feature is unlocked. One without a row in unlocks.data.ts always is. */
export function isUnlocked(id: UnlockRow["id"]): boolean {
  const { sector, pilot = 1 } = ROWS.get(id) ?? {};
  return sector ? reachedSector() >= sector : getPilotLevel() >= pilot;
}
