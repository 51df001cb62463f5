/** A run as a pilot meets it, with the wave's counters set by hand. */
import { beforeAll, beforeEach, expect, it } from "vitest";
import { advance, drawFrames, openGame } from "../../../test/open-game";
import { ops } from "../core/operations";
import { page } from "../core/page-elements";
import { progress } from "../core/progress";
import { run } from "../core/run";
import { services } from "../core/services";

beforeAll(() => openGame());
beforeEach(() => {
  progress.tutorialComplete = true;
  ops.startGame();
});

/** All that the wave asks for is done. */
function meetGoals(): void {
  const plan = ops.getWavePlan();
  run.waveVirizaAirKills = plan.regularTarget;
  run.waveEnemyKills = plan.enemyTarget + (plan.boss ? 1 : 0);
  run.waveEnemySpawned = plan.enemyTarget;
}

it("opens the next wave when the countdown is over", () => {
  meetGoals();
  advance(1);
  expect(services.virizaWaveFlow?.banner()).toMatchObject({ kind: "wave", total: 10_000 });
  advance(599);
  expect(run.waveIndex).toBe(1);
  advance(2);
  drawFrames(1);
  expect(run.waveIndex).toBe(2);
  expect(services.virizaWaveFlow?.banner()).toBeNull();
  expect(page.rewardOverlay.classList).toContain("hidden");
});
