/** A launch from the campaign map while another sector is being played. */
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

const answer = (value: string) => document.querySelector<HTMLElement>(`dialog[open] button[value="${value}"]`)?.click();

it("gives up the present sector only with the pilot's word, and with its coins", async () => {
  Object.assign(progress, { tutorialComplete: true, bestSector: 5, coins: 200 });
  ops.startGame();
  expect(run.levelIndex).toBe(4);
  setCampaignSectorSelected(3);
  setCampaignSectorSelected(9);
  Object.assign(run, { levelCoins: 57, runCoins: 60 });

  const declined = launchSelectedCampaignSector();
  expect(document.querySelector("dialog[open]")?.textContent).toContain("Launch Sector 3: Red Dwarf Field?");
  answer("");
  await declined;
  expect([progress.coins, run.levelIndex]).toEqual([200, 4]);

  const launched = launchSelectedCampaignSector();
  answer("ok");
  await launched;
  expect([progress.coins, run.levelIndex, run.levelCoins]).toEqual([143, 2, 0]);
  expect(run.activeRoute?.id).toBe("elite");
});

it("leaves a won sector with its coins and the run's experience", async () => {
  ops.completeLevel(clock.now());
  Object.assign(run, { levelCoins: 57, xpScore: 1000 });
  const { coins, pilotXp } = progress;
  setCampaignSectorSelected(3);
  const launched = launchSelectedCampaignSector();
  expect(document.querySelector("dialog[open] p")?.textContent).toBe("Launch Sector 3: Red Dwarf Field?");
  answer("ok");
  await launched;
  expect([run.levelPauseUntil, progress.coins]).toEqual([0, coins]);
  expect(progress.pilotXp - pilotXp).toBeGreaterThan(350);
});

it("flies a lost sector again, also one that was won before", async () => {
  expect([run.levelIndex, progress.bestSector]).toEqual([2, 5]);
  ops.gameOver("Your ship hull failed.");
  services.virizaFirstRun?.showScreen("", 0);
  await new Promise((done) => setTimeout(done, 400)); // a press that still fights presses nothing
  document.querySelector<HTMLElement>(".dv-death-retry")?.click();
  await expect.poll(() => run.gameRunning).toBe(true);
  expect(run.levelIndex).toBe(2);
});
