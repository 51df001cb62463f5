/*
 * These journeys play short runs in a real page and read the leaderboard from its elements. The
 * first uses the real service and follows one score from the run to the upload, the board and the
 * run summary, then checks that the rank stays with the pilot after an upgrade from guest to
 * account. The second replaces the service's answers to see when the page switches to the old
 * leaderboard.
 */
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { openPage, SMALL } from "./browser.ts";
import { until } from "./until.ts";

/** A higher score than in any other journey, and than in previous attempts of this one. */
const newBest = () => 80_000_000 + Math.floor((Date.now() % 1e10) / 1000);

/**
 * Undefined if no element matches, so a missing element fails the comparison instead of throwing.
 */
const textOf = (page: Page, selector: string) =>
  page.evaluate<string>(`document.querySelector(${JSON.stringify(selector)})?.textContent.trim()`);

/** Plays a run that ends with this score. */
async function fly(page: Page, score: number): Promise<void> {
  await page.evaluate("progress.tutorialComplete = true; startGame()"); // training runs can't be lost
  await until(page, "gameRunning");
  await page.evaluate(`score = ${score}; playerHealth = 0; gameOver("A raider's shot broke your hull.")`);
}

test("a run appears on today's leaderboard immediately, and a guest who creates an account keeps the rank", async () => {
  const { page, errors } = await openPage(SMALL);
  const summaries: object[] = [];
  page.on("request", (request) => {
    // Only collects the summaries; the requests still go to the service.
    if (request.url().endsWith("/api/telemetry")) summaries.push(request.postDataJSON());
  });

  const score = newBest();
  // Starts waiting before the run, and picks the upload by its score, because the page sends other
  // requests too.
  const upload = page.waitForResponse((answer) => answer.request().postDataJSON()?.profile?.runScore === score);
  await fly(page, score);
  await upload;
  await page.evaluate("virizaScoreboardV2.open('day')");
  // Waits for a fresh load, so that the board is complete when it is read.
  await page.evaluate("virizaScoreboardV2.load()");
  // The page shows the score with separators, for example 80,000,123.
  expect(await textOf(page, ".lb-place.gold.me strong")).toBe(score.toLocaleString("en-US"));
  expect(summaries).toMatchObject([{ reason: "hull", score }]);

  const name = `Keeper ${score}`; // a second attempt can't take the first one's name
  await page.evaluate(`virizaOnlineProfile.upgradeGuest('${name}', 'long enough')`);
  await page.evaluate("virizaScoreboardV2.load()");
  expect(await textOf(page, ".lb-place.gold.me .lb-name")).toBe(name);
  expect(await textOf(page, ".lb-own-rank")).toBe("#1");

  await page.evaluate("__virizaA11y.prefs.stats = false");
  await fly(page, 500);
  // With statistics turned off, the second run sends no summary, so there is still just the one
  // from the first run.
  expect(summaries).toHaveLength(1);
  expect(errors).toEqual([]);
});

test("the page falls back to the old leaderboard only if the service doesn't have the new ones", async () => {
  const { page } = await openPage(SMALL);
  // The route reads this at each request, so changing it later changes the next answer.
  let status = 500;
  await page.route("**/api/scoreboard/v2*", (route) => route.fulfill({ status, body: "<h1>Sorry</h1>" }));
  await page.evaluate("virizaMenuV2.open('leaderboard'); virizaScoreboardV2.load('week')");
  const state = () => page.evaluate("[virizaScoreboardV2.state.legacy, virizaScoreboardV2.state.error !== '']");
  await page.evaluate("virizaScoreboardV2.load()");
  // A 500 is shown as an error and leaves the new leaderboards in place.
  expect(await state()).toEqual([false, true]);
  status = 404;
  await page.evaluate("virizaScoreboardV2.load('week')");
  // A 404 means that the service doesn't know them: the page switches over, and the error
  // disappears.
  expect(await state()).toEqual([true, false]);
  expect(await page.evaluate("document.querySelectorAll('.lb-tabs :disabled').length")).toBe(5);
  expect(await textOf(page, ".lb-tabs [aria-pressed=true]")).toBe("Season 1");
});
