/** A bot that chooses at random plays ten sectors: no error is logged, and the lifetime counters are right. */

import { expect, it, vi } from "vitest";
import { startRun } from "../../../../test/fight";
import { advance, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { after, ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { seededRandom } from "../../core/values/random";

/** `VITE_SEED=2 npx vitest …` plays a different run. */
const SEED = Number(import.meta.env.VITE_SEED ?? 1);
const SECTORS = 10;
/** Gives up after this many seconds of play: the run must have got stuck. */
const TIMEOUT = 3600;

it("plays ten sectors without an error, and counts everything right", async () => {
  const consoleSpies = [vi.spyOn(console, "error"), vi.spyOn(console, "warn")];
  await openGame(SEED);
  // The bot has a random generator of its own, so that it doesn't change the game's sequence.
  const dice = seededRandom(SEED);
  const oneOf = <T>(list: readonly T[]) => list[Math.floor(dice() * list.length)] as T;

  /** Counted here, to compare with the game's own counters. */
  const counted = { dashes: 0, salvos: 0, events: 0 };
  const breaks: string[] = [];
  on("breakStarted", () => breaks.push(`${run.levelIndex + 1}:${run.waveIndex}`));
  after("showBanner", "story", (_, { id }) => {
    if (id === "eventBanner") counted.events++;
  });

  // A strong ship makes the waves short.
  Object.assign(progress, { tutorialComplete: true, maxSector: 51, healthLevel: 40, armorLevel: 40 });
  progress.weaponLevels = { [progress.weapon]: 45 };
  startRun();

  let seconds = 0;
  while (run.levelIndex < SECTORS && run.gameRunning && seconds++ < TIMEOUT) {
    if (run.rewardPause) {
      chooseAtCheckpoint();
      continue;
    }
    const { offer } = services.virizaPerks?.run ?? {};
    if (offer && dice() < 0.3) {
      services.virizaPerks?.choose(oneOf(offer).id);
    }
    keepAlive();
    if (dice() < 0.1 && ops.tryDash(clock.now(), run.playerVelocity)) counted.dashes++;
    if (dice() < 0.2 && services.virizaSalvo?.launch()) counted.salvos++;
    if (dice() < 0.2) ops.activateVirizaShipAbility();
    if (dice() < 0.05) pause();
    advance(60);
  }

  function chooseAtCheckpoint(): void {
    if (run.rewardLootChoices.length > 0) run.selectedRewardLootId = oneOf(run.rewardLootChoices).id;
    if (run.nextRouteChoices.length > 0) run.selectedRouteId = oneOf(run.nextRouteChoices).id;
    ops.continueRewardPause();
  }

  function keepAlive(): void {
    run.carrierIntegrity = run.carrierMaxIntegrity;
    run.playerHealth = ops.getMaxHealth();
  }

  function pause(): void {
    ops.toggleMenu();
    advance(Math.floor(600 * dice()));
    ops.toggleMenu();
  }

  const { stacks = {}, secondWindUsed } = services.virizaPerks?.run ?? {};
  const picked = Object.values(stacks).reduce((sum, level) => sum + level, secondWindUsed ? 1 : 0);
  expect([run.levelIndex, run.gameRunning]).toEqual([SECTORS, true]);
  expect(breaks).toEqual(Array.from({ length: 3 * SECTORS }, (_, i) => `${Math.floor(i / 3) + 1}:${(i % 3) + 1}`));
  expect(progress.live?.stats).toMatchObject({
    ...counted,
    runs: 1,
    waves: 3 * SECTORS,
    sectors: SECTORS,
    perks: picked,
    missions: services.virizaMissions?.stats.done,
    bosses: run.bossesDestroyed,
    combo: run.bestCombo,
  });
  for (const spy of consoleSpies) expect(spy).not.toHaveBeenCalled();
});
