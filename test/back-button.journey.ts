/*
 * These journeys press the browser's Back button on an emulated phone and check the screen after
 * each press. The expected screens are expressions over the game's own flags, evaluated in the
 * page. The page keeps history entries of its own, numbered in `history.state.backEntry`, and the
 * tests count them down to know when the next Back would really leave.
 */
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { openPage } from "./browser.ts";
import { until } from "./until.ts";

const PHONE = { width: 390, height: 844, touch: true, calm: true };
/** Doesn't wait, because the page may be gone afterwards. */
const goBack = (page: Page) => page.evaluate("void setTimeout(() => history.back())");

/**
 * The four screens of a run differ only in `menuOpen` and `rewardPause`, so exactly one of these
 * can be true at a time.
 */
const FLIGHT = "gameRunning && !menuOpen && !rewardPause";
const PAUSE = "gameRunning && menuOpen && !rewardPause";
const CHECKPOINT = "gameRunning && !menuOpen && rewardPause";
const SHOP = "gameRunning && menuOpen && rewardPause";

test("during a run, Back does the same as Escape, and only leaves the page if the pilot agrees", async () => {
  const { page } = await openPage(PHONE);
  const question = page.getByText("Leave the game?");
  /** Presses Back until the page has no more history entries of its own, and checks what is on the screen each time. */
  async function goBackThrough(...screens: string[]): Promise<void> {
    // With five screens the entry must be 4 after the first press and 0 after the last. A state
    // without `backEntry` counts as 0.
    let entry = screens.length;
    for (const screen of screens) {
      await goBack(page);
      entry--;
      await until(page, `(history.state?.backEntry ?? 0) === ${entry} && ${screen}`);
    }
    await question.waitFor();
  }

  await page.locator("#dvLaunch").tap();
  await until(page, FLIGHT);
  await goBackThrough(PAUSE, FLIGHT, PAUSE, FLIGHT, PAUSE);

  // Listens before pressing Back, because the dialog could otherwise open before anyone waits for
  // it.
  const browserQuestion = page.waitForEvent("dialog");
  await goBack(page);
  const dialog = await browserQuestion;
  expect(dialog.type()).toBe("beforeunload");
  await dialog.dismiss();
  await page.getByRole("button", { name: "Cancel" }).tap();
  await page.getByRole("button", { name: "Back to the run" }).tap();

  await page.evaluate("showRewardPause('wave', '')");
  await page.locator("#rewardShopButton").dispatchEvent("click"); // hidden in the first sectors
  await until(page, SHOP);
  // The first press closes the shop. The others leave the checkpoint as it is, but still use up an
  // entry each.
  await goBackThrough(CHECKPOINT, CHECKPOINT, CHECKPOINT, CHECKPOINT, CHECKPOINT);

  await page.getByRole("button", { name: "OK" }).tap();
  await page.waitForURL("about:blank");
});

test("Back closes a dialog of the menu, and leaves the menu itself at once", async () => {
  const { page } = await openPage(PHONE);
  const home = page.url();
  const dialog = page.locator("dialog:modal");

  await page.getByRole("button", { name: "Save my progress" }).tap();
  await dialog.waitFor();
  await goBack(page);
  await dialog.waitFor({ state: "detached" });
  // The address is unchanged, so Back only closed the dialog.
  expect(page.url()).toBe(home);
  await goBack(page);
  await page.waitForURL("about:blank");
});
