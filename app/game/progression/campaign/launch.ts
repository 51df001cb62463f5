/** Where a run begins on the campaign: in the sector launched from the map, else at the frontier. */

import { setStatus } from "../../core/browser/spoken";
import { ops, wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { isSectorWon, run } from "../../core/state/run";
import { LEVELS } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { campaignMap } from "./map-record";

wrap("getRunStart", "campaign-launch", (next) => (request) => {
  return next({ ...request, sector: request?.sector ?? campaignMap().unlockedSector });
});

wrap("startGame", "campaign-launch", (next) => (request) => {
  const said: string[] = [];
  // A launch from the map, the only one during a run that names its sector, gives up the present one if it is not won.
  if (run.gameRunning && request?.sector && !isSectorWon()) {
    said.push(`Cancelled current sector. Removed ${takeBackSectorCoins()} unbanked sector coins.`);
  }
  const started = next(request);
  if (run.levelIndex > 0) said.push(`Campaign map: launched Sector ${run.levelIndex + 1}.`);
  if (said.length > 0) setStatus(said.join(" "));
  return started;
});

/** Coins are banked as they are earned; a sector that is given up forfeits its own. Gives how many those were. */
function takeBackSectorCoins(): number {
  const coins = Math.max(0, run.levelCoins);
  run.levelCoins = 0;
  if (coins === 0) return 0;
  progress.coins = Math.max(0, progress.coins - coins);
  run.totalCoins = progress.coins;
  run.runCoins = Math.max(0, run.runCoins - coins);
  ops.saveProgress();
  return coins;
}

function askToLaunch(sector: number): Promise<boolean> {
  const question = `Launch Sector ${sector}: ${LEVELS[sector - 1]?.name}?`;
  if (!run.gameRunning) return ops.askPilot(question);
  const loss = `Coins earned in the cancelled sector will be lost: ${Math.max(0, run.levelCoins)}.`;
  return ops.mayLeaveRun(question, isSectorWon() ? "" : loss);
}

/** The map's launch button. A run that is going on is touched only once the new one may start. */
export async function launchSelectedCampaignSector(): Promise<void> {
  const sector = campaignMap().selectedSector;
  if (!(await askToLaunch(sector))) {
    playUiSound("close");
    return;
  }
  if (!ops.ensurePilotName()) {
    ops.renderMenus();
    ops.openMenu();
    return;
  }
  await ops.startGame({ sector });
}
