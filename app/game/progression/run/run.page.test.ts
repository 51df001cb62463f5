/** A whole run in the browser: waves, breaks, checkpoints and its end. The wave's counters are set by hand. */
import { beforeAll, beforeEach, expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { raiderAt } from "../../../../test/fight";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { rewardPerfectDodge } from "../../combat/flight/perfect-dodge";
import { page } from "../../core/browser/page-elements";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { EnemyRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { LEVELS } from "../../core/tables";
import { getRunSeconds } from "./run-time";
import { awardSectorClearBonus, awardWaveClearBonus } from "./score";
import { startGameFromMenu } from "./start-run";

/**
 * One second in simulation steps, the unit that `advance` counts in.
 */
const SECOND = 60;
const banner = () => document.getElementById("dvWaveBanner");
const isCheckpointOpen = () => !page.rewardOverlay.classList.contains("hidden");
/**
 * Finds a checkpoint card by a part of its text; undefined if that card isn't on offer.
 */
const card = (name: string) =>
  [...page.rewardChoiceArea.querySelectorAll("button")].find((button) => button.textContent?.includes(name));

/**
 * Joins the line breaks and indentation of a template into single spaces, so that texts can be
 * compared as they are read.
 */
const wordsOf = ({ textContent }: Element) => textContent?.replace(/\s+/g, " ").trim();

beforeAll(() => openGame());
// The page is opened only once, so storage, progress and run are reset for each test. Progress
// comes before `startGame`, which reads it: without `tutorialComplete` the run would be a
// training.
beforeEach(() => {
  localStorage.clear();
  Object.assign(progress, { tutorialComplete: true, bestSector: 1, maxSector: 1, coins: 0 });
  ops.startGame();
  // Must follow `startGame`, which schedules the first danger event itself.
  run.nextDangerEventAt = Number.POSITIVE_INFINITY; // a danger event could spawn a raider
});

/** Completes all objectives of the wave. It ends in the next step. */
function completeObjectives(): void {
  // The plan belongs to the current wave, so a test that wants another wave has to set
  // `run.waveIndex` before it calls this.
  const plan = ops.getWavePlan();
  run.waveVirizaAirKills = plan.regularTarget;
  run.waveEnemyKills = plan.enemyTarget + (plan.boss ? 1 : 0);
  // With the spawn count at its target, the spawn director sends no further raiders into the
  // finished wave.
  run.waveEnemySpawned = plan.enemyTarget;
  // A boss wave needs more than the extra kill: the boss gate keeps its own record of defeated
  // bosses by sector.
  const gate = services.VirizaBossGateV38;
  if (gate && plan.boss) gate.defeatedSectors[run.levelIndex] = true;
}

function finishWave(): void {
  completeObjectives();
  advance(1);
}

it("counts down to the next wave, and stops while the menu is open", () => {
  finishWave();
  expect(run.obstacles).toHaveLength(0);
  // Six of the break's ten seconds pass here, which leaves the four on the banner.
  advance(6 * SECOND);
  drawFrames(1);
  expect(banner()?.textContent).toMatch(/WAVE 1 CLEARED\s+Wave 2 starts in 4/);

  // The remaining time is compared, not the timestamp itself, since a pause may move the end of
  // the break along with the clock.
  const left = run.wavePauseUntil - clock.now();
  ops.toggleMenu();
  advance(5 * SECOND);
  ops.toggleMenu();
  expect(run.wavePauseUntil - clock.now()).toBeCloseTo(left);

  // 237 of the remaining 240 steps must not yet start the wave; the last three must. This pins the
  // length of the break to within three steps.
  advance(4 * SECOND - 3);
  expect(run.waveIndex).toBe(1);
  advance(3);
  expect(run.waveIndex).toBe(2);
  expect(services.virizaWaveFlow?.banner()).toBeNull();
});

/** Each starts something timed and returns a function that reads its state. */
it.each<[string, () => () => unknown, isUnchanged?: boolean]>([
  [
    "a rammer's warning",
    () => {
      const rammer = services.virizaTypesV2?.spawn("rammer");
      rammer?.mesh.position.set(9, 4, 0);
      return () => rammer?.__mt?.phase;
    },
  ],
  [
    "an elite's shield",
    () => {
      const elite = services.virizaElites?.spawn("shielded") as EnemyRecord;
      ops.damageEnemy(elite, 1, 0);
      return () => elite.__elite?.shield;
    },
  ],
  [
    "a boss's weak window",
    () => {
      const boss = ops.spawnEnemyShip(clock.now(), true) as EnemyRecord;
      // The boss loses 40 % of its health at once, to open the window that the reader then
      // watches.
      ops.damageEnemy(boss, 0.4 * boss.maxHealth, 0);
      return () => clock.now() < (boss.v32Boss?.weakUntil ?? 0);
    },
  ],
  [
    "an event",
    () => {
      services.virizaEvents?.start("ion");
      return () => services.virizaEvents?.active("ion");
    },
  ],
  [
    "the fire rate boost after a kill",
    () => {
      // The meteor is destroyed as a kill, because it's the kill that starts the boost.
      ops.destroyViriza(ops.spawnObstacle(clock.now()) as VirizaRecord, true);
      return () => ops.getShipAbilityModifiers().fireRateMultiplier;
    },
  ],
  [
    "the cooldown between two paid dodges",
    () => {
      rewardPerfectDodge(clock.now());
      // Reading is itself another attempt at a paid dodge. If the cooldown ran on in the menu, the
      // second attempt would be paid and differ from the first.
      return () => rewardPerfectDodge(clock.now());
    },
  ],
  [
    "all but the emergency dome, which runs out",
    () => {
      progress.maxSector = 51; // unlocks the dome
      services.virizaCarrierDefense?.activateShield();
      // The exception: its end isn't moved by the pause, so a minute in the menu uses it up and
      // the answer changes.
      return () => clock.now() < (services.virizaCarrierDefense?.state.domeUntil ?? 0);
    },
    false,
  ],
])("a menu pause stops all timers: %s", (_, start, isUnchanged = true) => {
  const read = start();
  // Two steps let the effect get going before its state is taken as the reference.
  advance(2);
  const before = read();
  ops.toggleMenu();
  advance(60 * SECOND);
  ops.toggleMenu();
  advance(1);
  // Compared by identity after one more step, so a reader must return a plain value that a single
  // step doesn't change, such as a phase or a yes or no, and not a running time.
  expect(read() === before).toBe(isUnchanged);
});

it("withdraws a raider that can't be reached after 25 s", () => {
  // The enormous health keeps the raider from being shot down, so only the withdrawal can remove
  // it.
  raiderAt(5, 5, "fighter", { health: 1e9 });
  completeObjectives();
  advance(25 * SECOND);
  ops.updateHud();
  expect(page.statusDisplay.textContent).toBe("Defeat all remaining enemies to clear this wave (1 left).");
  expect(run.enemies).toHaveLength(1);
  // 0 means that no break has begun: the last raider still holds up the wave although all
  // objectives are met.
  expect(run.wavePauseUntil).toBe(0);
  advance(3);
  expect(run.enemies).toHaveLength(0);
  expect(run.wavePauseUntil).toBeGreaterThan(clock.now());
});

it("doesn't win the sector in the step in which the carrier is lost", () => {
  run.waveIndex = 3;
  completeObjectives();
  // Puts a meteor at the carrier's height. With one point of integrity left, victory and defeat
  // fall into the same step, and defeat must win: no sector counted and no checkpoint opened.
  ops.spawnObstacle(clock.now())?.mesh.position.setY(0);
  run.carrierIntegrity = 1;
  advance(1);
  expect(run).toMatchObject({ gameRunning: false, levelClears: 0, rewardPause: null });
});

it("replaces a raider that disappeared without a kill, so that the wave doesn't hang", () => {
  const plan = ops.getWavePlan();
  run.waveVirizaAirKills = plan.regularTarget;
  // All raiders count as spawned but none as killed. By its own count the spawn director would
  // never send another, so the replacement must come from elsewhere.
  run.waveEnemySpawned = plan.enemyTarget;
  // Keeps mines away: the time since the last one becomes negative infinity and never exceeds the
  // interval.
  run.lastGroundHazardTime = Number.POSITIVE_INFINITY;
  for (let i = 0; i < 40 * SECOND && run.enemies.length === 0; i++) advance(1);
  expect(run.enemies).toHaveLength(1);
});

it("repairs only once at the checkpoint, and applies the chosen bonus in the boss wave", () => {
  run.waveIndex = 2;
  run.waveHullHit = true;
  progress.coins = 300;
  run.playerHealth = 40;
  finishWave();
  expect(isCheckpointOpen()).toBe(true);
  expect(page.rewardTitle.textContent).toBe("Wave 2 Complete - Boss Bonus");
  page.rewardRepairButton.click();
  // The second click must neither cost nor repair anything: 300 - 140 = 160 coins, not 20.
  page.rewardRepairButton.click();
  expect([progress.coins, run.playerHealth]).toEqual([160, ops.getMaxHealth()]);

  const survived = getRunSeconds();
  // Longer than the ten seconds of a break, to show that the checkpoint waits for the pilot and
  // that the run's length stands still meanwhile.
  advance(12 * SECOND);
  expect(run.waveIndex).toBe(2);
  card("Targeting AI")?.click();
  // Visiting the shop only hides the checkpoint. Leaving the menu brings it back, with the chosen
  // card still selected.
  page.rewardShopButton.click();
  expect(isCheckpointOpen()).toBe(false);
  ops.toggleMenu();
  expect(isCheckpointOpen()).toBe(true);

  page.rewardContinueButton.click();
  drawFrames(1);
  expect(isCheckpointOpen()).toBe(false);
  expect([run.activeWaveModule, getRunSeconds()]).toEqual(["targetingAi", survived]);
  expect(banner()?.textContent).toMatch(/WAVE 2 CLEARED\s+Sector boss wave in 10\s+Bonus active: Targeting AI/);
  // The break starts in full only with Continue, however long the checkpoint was open.
  advance(10 * SECOND + 1);
  expect(run.waveIndex).toBe(3);
});

it("newcomers can leave a checkpoint by keyboard", async () => {
  ops.showRewardPause("wave", "");
  await userEvent.keyboard("{ArrowRight}{ArrowRight}{ArrowRight}{Enter}");
  expect(isCheckpointOpen()).toBe(false);
  ops.showRewardPause("level", "");
  await userEvent.keyboard("{Enter}");
  expect(isCheckpointOpen()).toBe(false);
});

it("a tap that was meant for the fight doesn't press a checkpoint's buttons", async () => {
  ops.showRewardPause("wave", "");
  const { x, y, width, height } = page.rewardContinueButton.getBoundingClientRect();
  // Asks the browser which element would receive a tap at the middle of the Continue button. At
  // first that's the overlay, so the tap presses nothing.
  const hit = () => document.elementFromPoint(x + width / 2, y + height / 2);
  expect(hit()).toBe(page.rewardOverlay);
  // Waits in real time for the opening animations, which `advance` doesn't move. An endless
  // animation inside the overlay would never finish and would hang this test.
  await Promise.all(page.rewardOverlay.getAnimations({ subtree: true }).map((animation) => animation.finished));
  expect(hit()).toBe(page.rewardContinueButton);
});

it("continues with the next sector in its own colours, and the next launch starts there", () => {
  run.waveIndex = 3;
  finishWave();
  expect(page.rewardTitle.textContent).toBe("Orbital Gate Complete");
  // Solar Storm need not be among the cards on offer; then any first card will do.
  const route = card("Solar Storm") ?? page.rewardChoiceArea.querySelector("button");
  route?.click();
  page.rewardContinueButton.click();
  advance(10 * SECOND + 1);
  expect(run).toMatchObject({ levelIndex: 1, waveIndex: 1, levelPauseUntil: 0, levelClears: 1 });
  expect(document.documentElement.style.getPropertyValue("--accent")).toBe("#8c7dff");

  const survived = getRunSeconds();
  expect(ops.gameOver()).toBe(true);
  // Only the first call ends the run. The second finds it over and must not count it again.
  expect(ops.gameOver()).toBe(false);
  advance(60 * SECOND);
  expect(getRunSeconds()).toBe(survived);
  expect(page.statusDisplay.textContent).toMatch(/^Run complete\. You restored \d+ energy and found \d+ coins\.$/);
  startGameFromMenu();
  // Without a requested sector the basic `getRunStart` answers sector 1, so a layer above it has
  // to supply sector 2 here.
  expect(run).toMatchObject({ gameRunning: true, levelIndex: 1, score: 0, activeRoute: { id: "salvage" } });
  expect(page.statusDisplay.textContent).toBe("Campaign map: launched Sector 2.");
});

// First row: 100 · 3 · 1.5 = 450 for a wave without damage and 500 · 3 · (1 + 0.5 · 0.5) = 1875
// for the sector. A hull hit drops the factor 1.5 and leaves 300.
it.each([
  // sector, wave, hull hit; wave bonus, sector bonus with half the carrier
  [3, 2, false, 450, 1875],
  [3, 2, true, 300, 1875],
  [10, 3, false, 1500, 6250],
])("pays sector %i, wave %i, hull hit %s once: %i and %i", (sector, wave, hit, waveBonus, sectorBonus) => {
  Object.assign(run, { levelIndex: sector - 1, waveIndex: wave, waveHullHit: hit });
  run.carrierIntegrity = ops.getCarrierMaxIntegrity() / 2;
  // The repeated call must follow directly, because only the latest payment is remembered: the
  // sector's bonus replaces the wave's entry.
  expect([awardWaveClearBonus(), awardWaveClearBonus()]).toEqual([waveBonus, 0]);
  expect([awardSectorClearBonus(), awardSectorClearBonus()]).toEqual([sectorBonus, 0]);
  expect(run.score).toBe(waveBonus + sectorBonus);
  expect(document.querySelectorAll(".viriza-mega-toast").length).toBeLessThanOrEqual(3);
});

it("reports one total with its three largest sources, and sums up the rest", () => {
  run.levelCoins = 90;
  // With the 90 coins of the fight, the total is 675. The fight is sorted in as the third largest
  // source, and 50 + 30 + 15 = 95 are summed up as "3 more".
  run.levelRewards = [15, 340, 150, 30, 50].map((coins) => ({ name: `Reward of ${coins}`, coins }));
  ops.showRewardPause("level", "");
  // Enough frames for the total to finish counting up, which takes 1.2 seconds.
  drawFrames(90);
  const text = (selector: string) => [...document.querySelectorAll(`.sector-report ${selector}`)].map(wordsOf);
  expect(text(".total dd")).toEqual(["675"]);
  expect(text("li")).toEqual(["+340 Reward of 340", "+150 Reward of 150", "+90 Fight", "+95 3 more"]);
});

it("clears the field behind the menu", () => {
  raiderAt(4, 0);
  ops.spawnObstacle(clock.now());
  ops.gameOver("");
  drawFrames(1);
  expect([run.enemies, run.obstacles, stage.player.visible]).toEqual([[], [], false]);
  ops.startGame();
  expect(stage.player.visible).toBe(true);
});

it("ends the run after the last sector, whose checkpoint sells and offers nothing", () => {
  // One health point and 5000 coins make a repair both needed and affordable, so the button can
  // only be disabled because no sector follows.
  Object.assign(run, { levelIndex: LEVELS.length - 1, waveIndex: 3, playerHealth: 1 });
  Object.assign(progress, { coins: 5000 });
  finishWave();
  expect(page.rewardChoiceArea.querySelector("button")).toBeNull();
  expect(page.rewardRepairButton).toHaveProperty("disabled", true);
  page.rewardContinueButton.click();
  drawFrames(10);
  expect(document.getElementById("cdPanel")?.hidden).toBe(true);
  // The run isn't over at the checkpoint itself. The break runs out first, and starting the next
  // sector then finds none left.
  advance(10 * SECOND + 1);
  expect(run.gameRunning).toBe(false);
  expect(page.statusDisplay.textContent).toBe("All sectors cleared. Final run complete!");
});
