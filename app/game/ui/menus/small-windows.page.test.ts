/** In small windows, the main button of each screen is visible at once, and nothing covers it or sticks out. */
import { beforeAll, expect, test } from "vitest";
import { page as browser } from "vitest/browser";
import { startRun } from "../../../../test/fight";
import { acceptTaps, openGame } from "../../../../test/open-game";
import { onWindowResize } from "../../core/browser/viewport";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { showSummary } from "../../online/coop/squad-report";

/**
 * Opens each screen by the selector of its main button. The selector is also the name in the
 * test's title.
 */
const SCREENS = {
  "#dvLaunch": () => ops.openMenu(),
  "#rewardContinueButton": () => {
    startRun(3);
    ops.showRewardPause("wave", "Wave 2 cleared!");
  },
  ".dv-death-retry": () => {
    Object.assign(progress, { coins: 100_000, sectorFailures: { 3: 3 } });
    services.virizaFirstRun?.showScreen("An enemy shot destroyed your ship.", 0);
  },
  "#coopSummary button": () => {
    ops.gameOver();
    const pilot = { name: "CommanderNovaStar7", kills: 1234, damage: 1_234_567, revives: 12 };
    // The four pilots differ only in their ids, so winner and mvp can single out "b".
    const players = ["a", "b", "c", "d"].map((id) => ({ ...pilot, id }));
    showSummary({ type: "run-summary", mode: "race", winner: "b", mvp: "b", teamScore: 9_876_543, players });
  },
};

beforeAll(() => openGame());

/** Buttons with another button on top of their middle. Those that are scrolled out of view don't count. */
function coveredButtons(): string[] {
  // elementsFromPoint lists the topmost element first. That may be an icon or label inside a
  // button, so closest() finds the button it belongs to. A cover that isn't part of a button isn't
  // reported.
  const buttons = [...document.querySelectorAll("button")].filter((button) => {
    const { left, top, width, height } = button.getBoundingClientRect();
    const hits = document.elementsFromPoint(left + width / 2, top + height / 2);
    return hits.includes(button) && hits[0]?.closest("button") !== button && hits[0]?.closest("button");
  });
  // The start of the markup is enough to recognise a button in the failure message.
  return buttons.map(({ outerHTML }) => outerHTML.slice(0, 90));
}

test.each(
  Object.keys(SCREENS).flatMap((button) =>
    [
      [320, 568],
      [360, 640],
      [844, 390],
      [907, 510],
      [1280, 600],
    ].map(([width, height]) => [button, width, height] as [keyof typeof SCREENS, number, number]),
  ),
)("%s is visible at %i × %i", async (button, width, height) => {
  await browser.viewport(width, height);
  // The game has to adopt the new size before the screen is opened and measured.
  onWindowResize();
  SCREENS[button]();
  const box = document.querySelector(button)?.getBoundingClientRect();
  // A missing button gives undefined, which fails here too.
  expect(box?.height).toBeGreaterThan(40);
  expect(box?.bottom).toBeLessThanOrEqual(height);
  acceptTaps();
  expect(coveredButtons()).toEqual([]);
  // Not every screen has to be a modal dialog. Without one, the width counts as 0.
  const dialog = document.querySelector<HTMLDialogElement>("dialog:modal");
  expect(dialog?.scrollWidth ?? 0).toBeLessThanOrEqual(width);
  // All cases share the page opened in beforeAll, and a modal dialog left open would lie over the
  // next screen.
  dialog?.close();
});

// The page is selected in landscape, so its navigation item has to come into view by the rotation
// alone.
test("the selected page stays in view in the navigation when a phone is rotated", async () => {
  await browser.viewport(844, 390);
  ops.openMenu();
  ops.openMenuPage("settings");
  await browser.viewport(390, 844);
  onWindowResize();
  // Allows a fraction of a pixel beyond the width of 390.
  expect(document.querySelector(".dv-nav-item[aria-current=true]")?.getBoundingClientRect().right).toBeLessThan(391);
});

test("the menu's page ends above notices", async () => {
  await browser.viewport(320, 568);
  ops.openMenu();
  ops.showMegaToast("Achievement unlocked: Untouchable\n+150 coins", "achievement", { ms: 60_000 });
  const top = () => document.querySelector(".viriza-mega-toast")?.getBoundingClientRect().top;
  const pageEnd = () => document.querySelector(".dv-content")?.getBoundingClientRect().bottom;
  // Polls until the layout has settled. While there is no notice, its top counts as 0, so the
  // difference isn't positive and the poll goes on.
  await expect.poll(() => (top() ?? 0) - (pageEnd() ?? 0)).toBeGreaterThan(0);
});
