/** A run through ten sectors by a pilot who chooses at random: it ends without an error, and everything is counted right. */

import { expect, it, vi } from "vitest";
import { startRun } from "../../../../test/fight";
import { advance, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { after, ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { chance } from "../../core/values/random";

/** `VITE_SEED=2 npx vitest …` plays another run. */
const SEED = Number(import.meta.env.VITE_SEED ?? 1);
const SECTORS = 10;
/** Seconds of play after which something must have gone wrong. */
const TOO_LONG = 3600;

it("ends without an error, and counters tell what has happened", async () => {
  const complaints = [vi.spyOn(console, "error"), vi.spyOn(console, "warn")];
  await openGame(SEED);
  // The pilot's own chance, so that the game's stays what it is.
  const dice = chance(SEED);
  const oneOf = <T>(list: readonly T[]) => list[Math.floor(dice() * list.length)] as T;

  /** What the pilot does and sees. */
  const seen = { dashes: 0, salvos: 0, events: 0 };
  const breaks: string[] = [];
  on("breakStarted", () => breaks.push(`${run.levelIndex + 1}:${run.waveIndex}`));
  after("showBanner", "story", (_, { id }) => {
    if (id === "eventBanner") seen.events++;
  });

  // A strong ship, so that waves are short.
  Object.assign(progress, { tutorialComplete: true, maxSector: 51, healthLevel: 40, armorLevel: 40 });
  progress.weaponLevels = { [progress.weapon]: 45 };
  startRun();

  let seconds = 0;
  while (run.levelIndex < SECTORS && run.gameRunning && seconds++ < TOO_LONG) {
    if (run.rewardPause) {
      chooseAtCheckpoint();
      continue;
    }
    const { offer } = services.virizaPerks?.run ?? {};
    if (offer && dice() < 0.3) {
      services.virizaPerks?.choose(oneOf(offer).id);
    }
    keepAlive();
    if (dice() < 0.1 && ops.tryDash(clock.now(), run.playerVelocity)) seen.dashes++;
    if (dice() < 0.2 && services.virizaSalvo?.launch()) seen.salvos++;
    if (dice() < 0.2) ops.activateVirizaShipAbility();
    if (dice() < 0.05) pauseForAWhile();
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

  function pauseForAWhile(): void {
    ops.toggleMenu();
    advance(Math.floor(600 * dice()));
    ops.toggleMenu();
  }

  const { stacks = {}, secondWindUsed } = services.virizaPerks?.run ?? {};
  const picked = Object.values(stacks).reduce((sum, level) => sum + level, secondWindUsed ? 1 : 0);
  expect([run.levelIndex, run.gameRunning]).toEqual([SECTORS, true]);
  expect(breaks).toEqual(Array.from({ length: 3 * SECTORS }, (_, i) => `${Math.floor(i / 3) + 1}:${(i % 3) + 1}`));
  expect(progress.live?.stats).toMatchObject({
    ...seen,
    runs: 1,
    waves: 3 * SECTORS,
    sectors: SECTORS,
    perks: picked,
    missions: services.virizaMissions?.stats.done,
    bosses: run.bossesDestroyed,
    combo: run.bestCombo,
  });
  for (const complaint of complaints) expect(complaint).not.toHaveBeenCalled();
}, 280_000);
