import { LEVELS, SECTOR_UNLOCKS, UNLOCK_CARDS, type UnlockRow } from "../tables";
import { getPilotLevel } from "./lookups";
import { progress } from "./progress";
import { run } from "./run";

const ROWS = new Map([...SECTOR_UNLOCKS, ...UNLOCK_CARDS].map((row) => [row.id, row]));

/** The deepest sector ever reached, from 1. The daily challenge begins anywhere and doesn't count. */
export function reachedSector(): number {
  const beaten = Object.values(progress.sectorBossKills ?? {}).map(({ sector }) => Number(sector) || 0);
  const present = run.gameRunning && run.mode !== "daily" ? run.levelIndex + 1 : 1;
  const kept = [progress.maxSector, progress.bestSector].map((sector) => Number(sector) || 1);
  return Math.min(LEVELS.length, Math.max(...kept, Math.max(0, ...beaten) + 1, present));
}

/** Whether this has opened. What is in no table is always open. */
export function isOpen(id: UnlockRow["id"]): boolean {
  const { sector, pilot = 1 } = ROWS.get(id) ?? {};
  return sector ? reachedSector() >= sector : getPilotLevel() >= pilot;
}
