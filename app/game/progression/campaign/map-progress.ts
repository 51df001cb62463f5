/** Picks and clears sectors on the campaign map. */

import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { campaignMap, saveCampaignMap, withCleared } from "./map-record";

/** Picks the sector that the map launches next; one beyond the frontier is refused. */
export function setCampaignSectorSelected(sector: number): void {
  const map = campaignMap();
  if (sector > map.unlockedSector) {
    playUiSound("error");
    return;
  }
  saveCampaignMap({ ...map, selectedSector: Math.max(1, sector) });
  playUiSound("select");
}

export function pickFrontier(): void {
  setCampaignSectorSelected(campaignMap().unlockedSector);
}

/** Whoever comes back to the map after a replay goes on with the campaign. */
export function returnToFrontier(): void {
  const { selectedSector, unlockedSector, clearedSectors } = campaignMap();
  if (selectedSector < unlockedSector && clearedSectors.includes(selectedSector)) {
    saveCampaignMap({ unlockedSector, clearedSectors, selectedSector: unlockedSector });
  }
}

/** Records a cleared sector and opens the next one. */
function unlockCampaignSector(sector: number): void {
  const map = withCleared(campaignMap(), sector);
  saveCampaignMap(map);
  progress.bestSector = Math.max(progress.bestSector || 1, map.unlockedSector);
  ops.saveProgress();
}

// Straight round the completion itself: a sector that its boss still holds, or a daily one, never gets here.
on("sectorCleared", () => unlockCampaignSector(run.levelIndex + 1));
