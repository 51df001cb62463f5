/** Expeditions in the browser: difficulty modes, decisions at checkpoints, stacked modules and the end of a run. */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { startNextWave } from "../run/wave-start";
import { EVENTS } from "./expedition.data";
import { checkpointEvent } from "./expedition-events";
import { chooseMode, expedition } from "./expedition-record";

beforeAll(() => openGame());

// The order matters: ending the old run adds experience, so progress is reset after it, and a run
// takes its mode when it starts, so the mode is chosen before. Unlocked modes and medals are not
// reset.
beforeEach(() => {
  if (run.gameRunning) ops.gameOver();
  chooseMode("standard");
  Object.assign(progress, { tutorialComplete: true, maxSector: 5, coins: 100, pilotXp: 0 });
  ops.startGame({ sector: 1 });
});

/** Opens checkpoints until one has this event, and accepts it. */
function acceptEvent(id: string): void {
  // Consecutive waves raise the sum in `eventFor` by one each, so as many waves as there are
  // events reach every remainder once.
  const waves = Array.from({ length: EVENTS.length }, (_, i) => i + 1);
  const wave = waves.find((waveIndex) => {
    run.waveIndex = waveIndex;
    ops.showRewardPause("wave", "");
    return checkpointEvent()?.id === id;
  });
  expect(wave).toBeDefined();
  // The click only marks the decision; the effect runs when the rewards are claimed.
  document.querySelector<HTMLElement>('[data-group="expedition"] button')?.click();
  run.selectedRewardLootId = "";
  ops.claimSelectedRewardChoices();
}

test("finishing the Standard campaign pays once and unlocks three modes; Veteran has more meteors", () => {
  // Needs Veteran to be still locked, so no earlier test may finish the Standard campaign.
  expect([chooseMode("veteran"), ops.getWavePlan().regularTarget]).toEqual([false, 17]);
  // A ratio of 0.8 is above the 0.75 that earns the carrier-guardian medal.
  run.carrierIntegrity = 0.8 * run.carrierMaxIntegrity;
  ops.gameOver("All sectors cleared. Final run complete!");
  expect(expedition().unlockedDifficulties).toHaveLength(4);
  const paid = () => [progress.expeditionMedals, progress.pilotXp, progress.expeditionRuns];
  const once = paid();
  ops.gameOver("All sectors cleared. Final run complete!");
  expect(paid()).toEqual(once);
  expect(once[0]).toContain("carrier-guardian");

  expect(chooseMode("veteran")).toBe(true);
  ops.startGame({ sector: 1 });
  // 17 * 1.18 = 20.06 is rounded up to 21, and without a boss the total is 21 + 2.
  expect(ops.getWavePlan()).toEqual({ regularTarget: 21, enemyTarget: 2, boss: false, totalTarget: 23 });
});

test("each event does what its card says", () => {
  run.carrierIntegrity = 1000;
  acceptEvent("repair");
  expect(run.carrierIntegrity).toBeGreaterThanOrEqual(1180);
  // The wave is unchanged and would offer the repair again, but a full carrier gets the next event
  // in the table instead.
  run.carrierIntegrity = run.carrierMaxIntegrity;
  ops.showRewardPause("wave", "");
  expect(checkpointEvent()?.id).toBe("protect");

  // The cost of 90 exceeds the 50 left, so integrity stops at 0, while the coins rise from 100 to
  // 240.
  run.carrierIntegrity = 50;
  acceptEvent("sacrifice");
  expect([run.carrierIntegrity, progress.coins, run.runCoins]).toEqual([0, 240, 140]);

  // The extra roll is used up by the first pick, so the second returns to three.
  acceptEvent("reroute");
  expect([run.activeRoute?.id, ops.pickRunModuleChoices().length, ops.pickRunModuleChoices().length]).toEqual([
    "elite",
    4,
    3,
  ]);

  // The bonus is tied to the key of the following wave, so 100 points stay 100 until that wave
  // starts, then become 125.
  acceptEvent("protect");
  expect(ops.addRunScore(100)).toBe(100);
  run.rewardPause = null;
  startNextWave(clock.now());
  expect(ops.addRunScore(100)).toBe(125);
});

test("modules stack for the rest of the run, and some pairs give an extra bonus", () => {
  // The repeated module is also the active one at the end, whose bonuses are already included, so
  // stacking skips it. The 12 comes from the pair.
  for (const id of ["carrierPatch", "droneBay", "carrierPatch"]) {
    run.selectedRewardLootId = id;
    ops.claimSelectedRewardChoices();
  }
  // Each counts once, including the active one.
  expect(ops.getRunModuleBonuses()).toMatchObject({ carrierWaveRepair: 18 + 12, directCredits: 6 });
  ops.startGame({ sector: 1 });
  expect(ops.getRunModuleBonuses()).not.toHaveProperty("carrierWaveRepair");
});
