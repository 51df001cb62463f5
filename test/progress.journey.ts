/*
 * Checks that progress outlives reloads, a broken local save and changes from two tabs. The stages
 * build on each other, with the coins going from 120 to 500 to 370. A stage changes `progress` in
 * a tab, waits where the other tab must notice, then reloads and reads the values back.
 */
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { openPage, SMALL } from "./browser.ts";
import { until } from "./until.ts";

const coins = (page: Page) => page.evaluate<number>("progress.coins");
const started = (page: Page) => until(page, "window.__virizaGameInitialized === true");

async function reload(page: Page): Promise<void> {
  await page.reload();
  await started(page);
}

test("coins survive a reload, a broken save and a second tab", async () => {
  const { page: flying, errors } = await openPage(SMALL);
  await started(flying);
  await flying.evaluate("progress.coins = 120");
  await reload(flying);
  expect(await coins(flying)).toBe(120);

  // A lone `{` is not valid JSON, so this save can't be parsed, yet the 120 coins must return.
  await flying.evaluate("localStorage.removeItem('drovanneOnlineSessionV1'); localStorage.drovanneProgressV1 = '{'");
  await reload(flying);
  expect(await coins(flying)).toBe(120);

  const idle = await flying.context().newPage();
  await idle.goto(flying.url());
  await started(idle);
  await flying.evaluate("progress.coins = 500; progress.bestScore = 900; saveProgress(true)");
  await until(idle, "progress.coins === 500");
  await idle.evaluate("saveProgress(true)");
  await reload(flying);
  expect(await flying.evaluate("[progress.coins, progress.bestScore]")).toEqual([500, 900]);

  // Both tabs make changes before either of them saves.
  await flying.evaluate("progress.coins += 70");
  // Both tabs start from 500: one holds 570 unsaved, the other stores 300. Both changes must
  // count, 500 + 70 - 200 = 370, while keeping just one tab's balance would give 570 or 300.
  await idle.evaluate("progress.coins -= 200; progress.healthLevel = 3; saveProgress(true)");
  await until(flying, "JSON.parse(localStorage.drovanneProgressV1).healthLevel === 3");
  await reload(flying);
  expect(await flying.evaluate("[progress.coins, progress.healthLevel]")).toEqual([370, 3]);
  // The browser logs an error for each upload conflict, but the tabs resolve these.
  expect(errors.filter((error) => !error.includes("409 (Conflict)"))).toEqual([]);
});
