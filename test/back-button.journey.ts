import { expect, test } from "vitest";
import { openPage } from "./browser.ts";
import { until } from "./until.ts";

test("Back pauses and resumes a run, and leaves the page when pressed twice", async () => {
  const { page } = await openPage({ width: 390, height: 844, touch: true, calm: true });
  const home = page.url();
  const goBack = () => page.evaluate("void setTimeout(() => history.back())");
  const isPaused = (paused: boolean) => until(page, `gameRunning && menuOpen === ${paused}`);

  await page.locator("#dvLaunch").tap();
  await isPaused(false);
  await goBack();
  await isPaused(true);
  await page.locator("#dvLaunch").tap();
  await isPaused(false);

  await page.evaluate("showRewardPause('wave', '')");
  await goBack();
  await isPaused(true);
  await page.getByRole("button", { name: "Back to the run" }).tap();
  await page.locator("#rewardContinueButton").tap();

  await page.locator("#menuButton").tap();
  await isPaused(true);
  await goBack();
  await isPaused(false);
  await goBack(); // without a touch in between
  await isPaused(true);
  expect(page.url()).toBe(home);

  await goBack();
  await page.waitForURL("about:blank");
});

test("Back closes a dialog of the menu, and leaves the menu itself at once", async () => {
  const { page } = await openPage({ width: 390, height: 844, touch: true, calm: true });
  const home = page.url();
  const goBack = () => page.evaluate("void setTimeout(() => history.back())");
  const dialog = page.locator("dialog:modal");

  await page.getByRole("button", { name: "Save my progress" }).tap();
  await dialog.waitFor();
  await goBack();
  await dialog.waitFor({ state: "detached" });
  expect(page.url()).toBe(home);
  await goBack();
  await page.waitForURL("about:blank");
});
