/**
 * The campaign map's record: how far the pilot may go, what is cleared, and which sector the next launch from the map
 * begins in. Sectors count from 1. It is read afresh each time, since a cloud copy may replace it between two reads.
 */

import { parseRecord, safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { progress } from "../../core/state/progress";
import { LEVELS } from "../../core/tables";

export interface CampaignMapRecord {
  /** The frontier: the furthest sector that may be launched. */
  unlockedSector: number;
  clearedSectors: number[];
  /** The sector picked on the map; never beyond the frontier. */
  selectedSector: number;
}

const CAMPAIGN_MAP_STORAGE_KEY = "drovanneCampaignMapV2";
const LAST_SECTOR = LEVELS.length;

const withinMap = (sector: number) => Math.min(LAST_SECTOR, Math.max(1, Math.floor(sector)));

/** The record in a stored text, mended where it lags behind what the pilot has reached. */
export function readCampaignMap(text: string | null, bestSector: number): CampaignMapRecord {
  const stored = parseRecord(text);
  const cleared = Array.isArray(stored.clearedSectors) ? stored.clearedSectors.map(Number).filter(Number.isFinite) : [];
  const clearedSectors = [...new Set(cleared)].sort((a, b) => a - b);
  const unlockedSector = withinMap(
    Math.max(Number(stored.unlockedSector) || 1, Number(bestSector) || 1, (clearedSectors.at(-1) ?? 0) + 1),
  );
  const picked = Number(stored.selectedSector) || unlockedSector;
  return { unlockedSector, clearedSectors, selectedSector: Math.min(unlockedSector, withinMap(picked)) };
}

/** The record once a sector has been cleared. Clearing the picked sector, or a later one, moves the pick to the frontier. */
export function withCleared(map: CampaignMapRecord, sector: number): CampaignMapRecord {
  const cleared = withinMap(sector);
  const unlockedSector = Math.max(map.unlockedSector, withinMap(cleared + 1));
  return {
    unlockedSector,
    clearedSectors: [...new Set([...map.clearedSectors, cleared])],
    selectedSector: map.selectedSector <= cleared ? unlockedSector : map.selectedSector,
  };
}

export function campaignMap(): CampaignMapRecord {
  return readCampaignMap(safeStorageGet(CAMPAIGN_MAP_STORAGE_KEY), progress.bestSector);
}

/** Keeps the record; a store that refuses it costs the pick, never the run. */
export function saveCampaignMap(map: CampaignMapRecord): void {
  safeStorageSet(CAMPAIGN_MAP_STORAGE_KEY, JSON.stringify(map));
}
