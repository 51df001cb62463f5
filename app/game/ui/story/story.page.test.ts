/** The story during a run: when the radio says its lines, the final boss, and the ending. */

import { beforeAll, beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { bossNameOf } from "../../combat/bosses/signature-bosses";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { changeStoryPrefs } from "../../core/state/settings";
import { stage } from "../../core/state/stage";
import { BOSS_DOWN_LINES, BOSS_LINES, SECTOR_LINES } from "../../core/tables";
import { sectorPreview } from "../../progression/campaign/sector-preview";
import { applyLevel, startNextLevel } from "../../progression/run/sector";

// The game is opened once for the whole file, so the tests share its page and state.
beforeAll(() => openGame());
beforeEach(() => {
  // The first test clears this flag and the third switches the radio off, so both are set again
  // before each test.
  progress.tutorialComplete = true;
  changeStoryPrefs({ radio: true });
});

/**
 * Without the story service the history counts as empty.
 */
const said = () => services.virizaStory?.history() ?? [];
/** As in the radio's history. */
const entryOf = (line?: readonly string[]) => line?.join(": ");
/** Advances frames without simulation steps until the condition is true, at most 30 seconds. */
function passTimeUntil(condition: () => boolean): void {
  // The condition is checked before each 100 ms, so no time passes if it already holds. Reaching
  // the limit raises no error; the expectations after the call have to notice it.
  for (let i = 0; i < 300 && !condition(); i++) {
    clock.skip(100);
    emit("frame", clock.now(), 6);
  }
}
function passSeconds(seconds: number): void {
  // The end is measured on the game's clock: 4 seconds take 40 turns of the loop. Anything above
  // 30 seconds would be cut short by the limit.
  const end = clock.now() + 1000 * seconds;
  passTimeUntil(() => clock.now() >= end);
}

test("the first sector's line waits for the tutorial, even through pauses and countdowns", async () => {
  await page.viewport(1366, 768);
  // Must come before `startGame`, so that the run begins with the tutorial.
  progress.tutorialComplete = false;
  await ops.startGame();
  passSeconds(4);
  ops.toggleMenu();
  // The skipped 100 seconds are ten times the longest time of a step. The card must still be up
  // afterwards, because time in the menu doesn't count.
  clock.skip(100_000);
  ops.toggleMenu();
  passSeconds(1);
  expect([ops.isCoachSpeaking(), said()]).toEqual([true, []]);
  // The countdown of 3.5 seconds outlasts the 3 seconds that pass next. The card is hidden
  // meanwhile, yet the radio must stay silent: it waits for the end of the tutorial, not just for
  // a hidden card.
  run.wavePauseUntil = clock.now() + 3500;
  passSeconds(3);
  expect([ops.isCoachSpeaking(), said()]).toEqual([false, []]);
  run.wavePauseUntil = 0;

  // Skipping ends the tutorial, which lets the line through. The comparison with the whole history
  // also shows that nothing else was said before it.
  services.virizaOnboarding?.skip();
  passTimeUntil(() => said().length > 0);
  expect(said()).toEqual([entryOf(SECTOR_LINES[1])]);
  expect(document.querySelector("#dvRadio")?.checkVisibility()).toBe(true);
});

test.each([
  ["during the countdown", 1366, 768],
  ["on small screens when the next sector starts", 960, 540],
])("the line about a dead boss comes after the checkpoint, %s", async (_, width, height) => {
  await page.viewport(width, height);
  await ops.startGame({ sector: 5 });
  // The high counts spare the test from shooting the wave's meteors and enemies one by one.
  Object.assign(run, { waveIndex: 3, waveVirizaAirKills: 999, waveEnemyKills: 999, waveEnemySpawned: 999 });
  // The cast asserts that a ship was spawned, as the call can also return nothing.
  ops.destroyEnemy(ops.spawnEnemyShip(clock.now(), true) as EnemyRecord);
  passSeconds(4); // it breaks apart
  advance(1);
  clock.skip(20_000);
  ops.continueRewardPause();
  passSeconds(1);
  // One check serves both rows: one second after the checkpoint, the line must have been said at a
  // width of 1366, but not yet at 960.
  expect(said().at(-1) === entryOf(BOSS_DOWN_LINES[5])).toBe(width > 1000);
  clock.skip(9000);
  advance(1);
  const lines = [BOSS_DOWN_LINES[5], SECTOR_LINES[6]].map(entryOf);
  // Waits for the later of the two lines, so that the last two entries then prove the order on
  // both screen sizes.
  passTimeUntil(() => said().at(-1) === lines[1]);
  expect(said().slice(-2)).toEqual(lines);
});

test("the radio can be switched off", async () => {
  changeStoryPrefs({ radio: false });
  const before = said();
  await ops.startGame({ sector: 2 });
  ops.spawnEnemyShip(clock.now());
  // A fifth of the carrier's integrity, together with the new sector and the enemy ship, gives the
  // radio several occasions to speak.
  run.carrierIntegrity = 0.2 * run.carrierMaxIntegrity;
  ops.updateHud();
  passSeconds(8);
  expect([said(), services.virizaStory?.queue(), services.virizaStory?.busy()]).toEqual([before, [], false]);
});

test("the final boss has its own name only in the campaign, and the ending follows", async () => {
  const names = [];
  // The empty mode is the campaign. The order matters, as `names` is compared by position below.
  for (const mode of ["endless", ""] as const) {
    await ops.startGame({ mode });
    // Levels count from 0 here, so 50 is sector 51, whose boss line is expected below.
    applyLevel(50, true);
    names.push(ops.spawnEnemyShip(clock.now(), true)?.bossProfile?.name);
  }
  expect(names).toEqual([expect.not.stringMatching("The Sower"), "The Sower"]);
  expect([bossNameOf(51, "endless"), sectorPreview(51).boss]).toEqual(names); // also in the previews
  drawFrames(2);
  expect(document.querySelector(".stage-banner.visible")?.textContent).toMatch(/Final boss\s*The Sower/);
  expect(services.virizaStory?.queue().map(({ who, text }) => `${who}: ${text}`)).toContain(entryOf(BOSS_LINES[51]));

  // No sector follows this one, so the call leads to the ending.
  startNextLevel(clock.now());
  const ending = () => document.querySelector("#dvEnding[open]");
  await expect.poll(ending).not.toBeNull();
  // Six presses, one for each line of the ending, alternate between the two keys. The final page
  // must not appear before the last of them.
  for (let line = 0; line < 6; line++) {
    expect(ending()?.querySelector(".en-final")).toBeNull();
    await userEvent.keyboard(line % 2 ? "{Enter}" : "{ArrowRight}");
  }
  expect(document.activeElement).toBe(ending()?.querySelector(".en-final .en-go"));
  await new Promise((resolve) => setTimeout(resolve, 750)); // until it accepts clicks
  await userEvent.keyboard(" "); // one press too many
  // The extra press must neither close the ending nor start a new run.
  expect([ending() === null, run.gameRunning]).toEqual([false, false]);

  const isSectorSkyShown = () => stage.panoramaSky?.visible;
  expect(isSectorSkyShown()).toBe(false); // the planet has its own
  ending()?.querySelector<HTMLElement>(".en-close")?.click();
  await expect.poll(isSectorSkyShown).toBe(true);
});
