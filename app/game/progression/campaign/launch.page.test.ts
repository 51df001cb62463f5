/** Launching a sector from the campaign map while another one is being played. */
import { beforeAll, expect, it } from "vitest";
import { openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { launchSelectedCampaignSector } from "./launch";
import { setCampaignSectorSelected } from "./map-progress";

beforeAll(() => openGame());

/**
 * Does nothing if no open dialog has such a button, and the launch that waits for the answer then
 * stays pending.
 */
const answer = (value: string) => document.querySelector<HTMLElement>(`dialog[open] button[value="${value}"]`)?.click();

it("cancels the current sector only after asking, and takes back its coins", async () => {
  Object.assign(progress, { tutorialComplete: true, bestSector: 5, coins: 200 });
  ops.startGame();
  expect(run.levelIndex).toBe(4);
  setCampaignSectorSelected(3);
  // The frontier is 5, so sector 9 is refused and the selection stays at 3.
  setCampaignSectorSelected(9);
  Object.assign(run, { levelCoins: 57, runCoins: 60 });

  // Not awaited yet, because the promise settles only once the dialog is answered.
  const declined = launchSelectedCampaignSector();
  expect(document.querySelector("dialog[open]")?.textContent).toContain("Launch Sector 3: Red Dwarf Field?");
  answer("");
  await declined;
  expect([progress.coins, run.levelIndex]).toEqual([200, 4]);

  const launched = launchSelectedCampaignSector();
  answer("ok");
  await launched;
  // 200 coins minus the 57 of the cancelled sector leave 143. Sector 3 has index 2.
  expect([progress.coins, run.levelIndex, run.levelCoins]).toEqual([143, 2, 0]);
  expect(run.activeRoute?.id).toBe("elite");
});

it("keeps the coins of a won sector, and pays the run's experience", async () => {
  // For a cleared sector, startGame skips removeSectorCoins(), so the 57 coins set below are not
  // taken from the pilot.
  ops.completeLevel(clock.now());
  Object.assign(run, { levelCoins: 57, xpScore: 1000 });
  const { coins, pilotXp } = progress;
  setCampaignSectorSelected(3);
  const launched = launchSelectedCampaignSector();
  // The whole paragraph is compared, because askToLaunch() adds no warning about lost coins once
  // the sector is cleared.
  expect(document.querySelector("dialog[open] p")?.textContent).toBe("Launch Sector 3: Red Dwarf Field?");
  answer("ok");
  await launched;
  expect([run.levelPauseUntil, progress.coins]).toEqual([0, coins]);
  expect(progress.pilotXp - pilotXp).toBeGreaterThan(350);
});

it("restarts a lost sector after a defeat, even if it was won before", async () => {
  // The tests share one game: sector 3 still runs from the test above, while the best sector is 5.
  expect([run.levelIndex, progress.bestSector]).toEqual([2, 5]);
  ops.gameOver("Your ship hull failed.");
  services.virizaFirstRun?.showScreen("", 0);
  await new Promise((done) => setTimeout(done, 400)); // the screen ignores early clicks, meant for the fight
  document.querySelector<HTMLElement>(".dv-death-retry")?.click();
  await expect.poll(() => run.gameRunning).toBe(true);
  // A start that names no sector would go to the frontier instead, which is index 4.
  expect(run.levelIndex).toBe(2);
});
