/** Daily and weekly rewards, and the goals for new pilots, on fixed dates. */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";
import { openGame } from "../../../../test/open-game";
import { topDialog } from "../../core/browser/dialogs";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getWeaponLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";

// Plays through the rewards in one opened game, mostly by clicking the buttons a pilot would click
// and then comparing coins, levels and page text. All tests share `progress` and `run`, so each
// one starts from the fields reset in `beforeEach` and sets whatever else it needs. The date is
// moved by hand, and the menus are drawn again wherever the page has to notice a change.
beforeAll(() => openGame());

/**
 * Noon UTC keeps the same calendar date in most time zones: it is 04:00 at UTC-8 and 21:00 at
 * UTC+9.
 */
const setDay = (day: string) => vi.setSystemTime(new Date(`${day}T12:00:00Z`));
/**
 * Looked up at each call, because the game isn't open yet when this line runs.
 */
const rewards = () => services.virizaRewards as NonNullable<typeof services.virizaRewards>;
/** Searches the open dialog, or the current menu page. */
const buttonOf = (text: string) =>
  [...(topDialog() ?? document).querySelectorAll<HTMLButtonElement>("dialog button, .dv-page.active button")].find(
    (button) => button.textContent?.trim() === text,
  );

beforeEach(() => {
  // Timers stay real. With a faked `setTimeout`, the one-second wait in the calendar test would
  // never end.
  vi.useFakeTimers({ toFake: ["Date"] });
  // A Monday, so the weekly missions have their full 7 days left.
  setDay("2025-01-06");
  Object.assign(progress, { coins: 0, live: undefined, paidOnce: undefined, tutorialComplete: true, maxSector: 1 });
  ops.openMenu();
  ops.openMenuPage("play");
});
afterEach(() => {
  // `buttonOf` looks in an open dialog first, so one left over would hide the page's buttons from
  // the next test.
  topDialog()?.close();
  vi.useRealTimers();
});

it("opens the calendar once a day, and pays each day only once", async () => {
  await expect.poll(() => topDialog()?.id).toBe("rwLogin");
  buttonOf("Claim")?.click();
  expect(document.getElementById("rwTitle")?.textContent).toBe("+100 coins!");
  // The second claim runs before the coins are read, so this also shows that it added nothing to
  // the 100.
  expect([rewards().claimLogin(), progress.coins]).toEqual([0, 100]);
  buttonOf("Close")?.click();
  setDay("2025-01-07");
  ops.renderMenus();
  await expect.poll(() => topDialog()?.id).toBe("rwLogin");
  buttonOf("Later")?.click();
  ops.renderMenus();
  // A dialog that must not appear can't be polled for, so the test gives it a real second to show
  // up.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  expect([topDialog(), rewards().loginInfo().day]).toEqual([undefined, 2]);
});

it("pays weekly missions and their bonus once, and resets them on Monday", () => {
  for (const { stat, target } of rewards().weekMissions()) services.virizaLive?.count(stat, target);
  // Repeated ids must return 0. The other claims add up to 250 + 350 + 950 = 1550, the whole
  // balance, so no coins arrive outside the returned amounts.
  const paid = ["runs", "waves", "runs", "bosses", "bosses"].map((id) => rewards().claimMission(id));
  expect([paid, progress.coins]).toEqual([[250, 350, 0, 950, 0], 1550]);
  expect(document.getElementById("wkCard")?.textContent).toMatch(/Bonus collected!\s+New missions in 7 days\./);
  setDay("2025-01-13");
  expect(
    rewards()
      .weekMissions()
      .some(({ cur, claimed }) => cur > 0 || claimed),
  ).toBe(false);
});

it("pays the daily and the weekly goal once each, with a notice", () => {
  setDay("2025-01-05"); // 180 seconds, and 500 points of repair
  Object.assign(progress, { completedDailyChallenges: [], completedWeeklyChallenges: [], pilotXp: 0 });
  ops.startGame();
  const { coins, pilotXp } = progress;
  // Moving the start back by 180,000 ms stands for 180 seconds of play. Both goals are thus met
  // before the first enemy falls, and the further kills would reveal a second payment.
  Object.assign(run, { carrierIntegrityRepaired: 500, runStartTime: run.runStartTime - 180_000 });
  for (let i = 0; i < 3; i++) {
    ops.spawnEnemyShip(clock.now(), false, "fighter");
    ops.destroyEnemy(run.enemies[0] as EnemyRecord, false);
  }
  // Subtracting the run's own coins leaves the two rewards, 200 + 850 = 1050.
  expect([progress.coins - coins - run.runCoins, progress.pilotXp - pilotXp]).toEqual([1050, 850]);
  expect(progress.completedDailyChallenges).toEqual(["2025-01-05:survivor_shift"]);
  expect(progress.completedWeeklyChallenges).toEqual(["2025-W0:weekly_carrier"]);
  const notices = document.getElementById("virizaMegaToastWrap")?.textContent;
  expect(notices).toContain("Daily challenge complete: Survivor Shift. Reward: 200 coins.");
  expect(notices).toContain("Weekly challenge complete: Carrier Guardian Week. Reward: 850 coins.");
  // `beforeEach` doesn't reset this, and the next test needs the menu outside a run.
  run.gameRunning = false;
});

it("offers the next upgrade to new pilots", () => {
  const level = getWeaponLevel(progress.weapon);
  expect(buttonOf("Soon")?.disabled).toBe(true);
  progress.coins = 5000;
  ops.renderMenus();
  buttonOf("Upgrade")?.click();
  expect(getWeaponLevel(progress.weapon)).toBe(level + 1);
  // With the weapon at level 45, the same button buys hull instead. The coins left from the first
  // purchase must cover it.
  Object.assign(progress, { weaponLevels: { [progress.weapon]: 45 }, healthLevel: 1 });
  ops.renderMenus();
  buttonOf("Upgrade")?.click();
  expect(progress.healthLevel).toBe(2);
  progress.maxSector = 6;
  ops.renderMenus();
  expect(document.getElementById("rgCard")).toBeNull();
});
