/** Selects and unlocks sectors on the campaign map. */

import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { campaignMap, saveCampaignMap, withCleared } from "./map-record";

/** Selects the sector that the map launches next. A locked one is refused with a sound. */
export function setCampaignSectorSelected(sector: number): void {
  const map = campaignMap();
  if (sector > map.unlockedSector) {
    playUiSound("error");
    return;
  }
  saveCampaignMap({ ...map, selectedSector: Math.max(1, sector) });
  playUiSound("select");
}

export function selectFrontier(): void {
  setCampaignSectorSelected(campaignMap().unlockedSector);
}

/** If the selected sector is cleared, selects the frontier: after a replay, the campaign continues. */
export function returnToFrontier(): void {
  const { selectedSector, unlockedSector, clearedSectors } = campaignMap();
  if (selectedSector < unlockedSector && clearedSectors.includes(selectedSector)) {
    saveCampaignMap({ unlockedSector, clearedSectors, selectedSector: unlockedSector });
  }
}

/** Records a cleared sector and unlocks the next one. */
function unlockCampaignSector(sector: number): void {
  const map = withCleared(campaignMap(), sector);
  saveCampaignMap(map);
  progress.bestSector = Math.max(progress.bestSector || 1, map.unlockedSector);
  ops.saveProgress();
}

// Doesn't happen in a daily run, which ends with its sector, nor while the sector's boss is alive.
on("sectorCleared", () => unlockCampaignSector(run.levelIndex + 1));
