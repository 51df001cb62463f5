/** Launches sectors from the campaign map. Runs that name no sector start at the frontier. */

import { setStatus } from "../../core/browser/speak";
import { ops, wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { isSectorCleared, run } from "../../core/state/run";
import { LEVELS } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { campaignMap } from "./map-record";

wrap("getRunStart", "campaign-launch", (next) => (request) => {
  return next({ ...request, sector: request?.sector ?? campaignMap().unlockedSector });
});

wrap("startGame", "campaign-launch", (next) => (request) => {
  const status: string[] = [];
  if (request?.forfeitsSectorCoins && run.gameRunning && !isSectorCleared()) {
    status.push(`Cancelled current sector. Removed ${removeSectorCoins()} unbanked sector coins.`);
  }
  const started = next(request);
  if (run.levelIndex > 0) status.push(`Campaign map: launched Sector ${run.levelIndex + 1}.`);
  if (status.length > 0) setStatus(status.join(" "));
  return started;
});

/** Takes back the coins earned in the current sector, which the pilot already owns, and returns how many they were. */
function removeSectorCoins(): number {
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
  return ops.mayLeaveRun(question, isSectorCleared() ? "" : loss);
}

/** The map's launch button. A run in progress goes on until the new one is allowed to start. */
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
  await ops.startGame({ sector, forfeitsSectorCoins: true });
}
