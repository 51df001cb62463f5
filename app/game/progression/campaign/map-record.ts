/**
 * The campaign map's saved record: the unlocked, cleared and selected sectors, counted from 1. It is read from storage
 * each time, because a cloud copy may replace it.
 */

import { parseRecord, safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { progress } from "../../core/state/progress";
import { LEVELS } from "../../core/tables";

export interface CampaignMapRecord {
  /** The frontier: the furthest sector that is unlocked. */
  unlockedSector: number;
  clearedSectors: number[];
  /** The sector that the map launches next; never beyond the frontier. */
  selectedSector: number;
}

const CAMPAIGN_MAP_STORAGE_KEY = "drovanneCampaignMapV2";
const LAST_SECTOR = LEVELS.length;

const withinMap = (sector: number) => Math.min(LAST_SECTOR, Math.max(1, Math.floor(sector)));

/** Parses the stored text. If the pilot's best sector is further than the stored frontier, the frontier moves there. */
export function readCampaignMap(text: string | null, bestSector: number): CampaignMapRecord {
  const stored = parseRecord(text);
  const cleared = Array.isArray(stored.clearedSectors) ? stored.clearedSectors.map(Number).filter(Number.isFinite) : [];
  const clearedSectors = [...new Set(cleared)].sort((a, b) => a - b);
  const unlockedSector = withinMap(
    Math.max(Number(stored.unlockedSector) || 1, Number(bestSector) || 1, (clearedSectors.at(-1) ?? 0) + 1),
  );
  const selected = Number(stored.selectedSector) || unlockedSector;
  return { unlockedSector, clearedSectors, selectedSector: Math.min(unlockedSector, withinMap(selected)) };
}

/** The record after clearing a sector. If that is the selected sector or a later one, the frontier gets selected. */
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

export function saveCampaignMap(map: CampaignMapRecord): void {
  safeStorageSet(CAMPAIGN_MAP_STORAGE_KEY, JSON.stringify(map));
}
