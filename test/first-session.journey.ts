/** Tests a new player's first session: from opening the page to the second run. */
import { setTimeout as sleep } from "node:timers/promises";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { openPage } from "./browser.ts";
import { until } from "./until.ts";

/** An expression that is true if the page contains this text. */
const hasText = (words: string) => `document.body.textContent.includes(${JSON.stringify(words)})`;

/** Keeps ship and carrier alive, so that bad luck can't end the run. */
const INVULNERABLE = "playerHealth = getMaxHealth(); carrierIntegrity = carrierMaxIntegrity";

/**
 * Advances the run, faster than real time, until the condition is true. `eachSecond` runs once per second of play. The
 * ship's guns aim and fire automatically.
 */
async function playUntil(page: Page, condition: string, eachSecond = INVULNERABLE): Promise<void> {
  const stuck = await page.evaluate<string>(`(() => {
    for (let second = 0; second < 600; second++) {
      if (${condition}) return "";
      ${eachSecond};
      advance(60);
    }
    return [levelIndex + 1, waveIndex, getWaveProgressDisplayText(), gameRunning, rewardPause?.type].join(" | ");
  })()`);
  expect(stuck, `ten minutes without ${condition}`).toBe("");
}

test("a new player starts immediately, beats a boss, loses a run, buys an upgrade, and keeps the progress", async () => {
  const { page, errors } = await openPage({ width: 640, height: 360, isFirstVisit: true });
  const press = (name: string) => page.getByRole("button", { name }).first().click();

  await until(page, "gameRunning && !menuOpen");
  await page.locator("#dvCoach[data-step=move]").waitFor();
  await page.keyboard.down("d");
  await until(page, "player.position.x > 1");
  await page.keyboard.press("Space");
  await until(page, "dashInvulnerableUntil > 0");
  await page.keyboard.up("d");

  await playUntil(page, hasText("WAVE 1 CLEARED"));
  await playUntil(page, hasText("Choose your bonus for the boss wave"));
  await page.locator(".reward-choice").nth(1).click();
  await press("Continue");
  for (const text of ["Azure Dreadnought", "Phase 2", "Phase 3", "BOSS DESTROYED", "Orbital Gate Complete"]) {
    await playUntil(page, hasText(text));
  }
  await press("Continue");
  // During the countdown, the HUD still shows the completed wave.
  expect(await page.evaluate("updateHud(), virizaV40WaveSub.textContent")).toMatch(/^Wave 3\/3 · Targets (\d+)\/\1\b/);
  await playUntil(page, "levelIndex === 1 && levelPauseUntil === 0 && enemies.length + obstacles.length > 0");

  await playUntil(page, "!gameRunning", "carrierIntegrity = 1");
  await page.getByText("Carrier destroyed").waitFor();
  const before = await page.evaluate<number>("progress.coins");
  const price = await page.evaluate<number>("getWeaponUpgradeCost(getWeapon())");
  await press("Upgrade");
  const kept = await page.evaluate<number>("progress.coins");
  expect([kept, await page.evaluate("getWeaponLevel(progress.weapon)")]).toEqual([before - price, 2]);
  await sleep(350); // the button ignores clicks at first, so that players don't hit it by accident
  await press("Try again");
  await until(page, "gameRunning && !menuOpen");
  expect(await page.locator("#virizaV40WaveTitle").textContent()).toMatch(/^Sector 2 · /);

  // Each step of the funnel was counted once. A page that is left now reports that this was during the second run.
  expect(await page.evaluate("[...virizaFunnel.sent].sort()")).toEqual(
    "guest guest-autostart login-screen menu ready run-end run-start sector2 visit wave1".split(" "),
  );
  const leaving = page.waitForRequest((request) => request.postData()?.includes('"leave"') ?? false);
  await page.evaluate("dispatchEvent(new Event('pagehide'))");
  expect((await leaving).postDataJSON()).toMatchObject({ stage: "run", sector: 2, runs: 2 });

  await page.evaluate("gameOver('')");
  const coins = await page.evaluate("progress.coins");
  await page.reload();
  await page.locator("#dvLaunch").waitFor();
  expect(await page.evaluate("[progress.coins, getWeaponLevel(progress.weapon)]")).toEqual([coins, 2]);
  const steps = "{ const before = simulationSteps; advance(60); [__virizaGameInitialized, simulationSteps - before]; }";
  expect(await page.evaluate(steps)).toEqual([true, 60]);
  expect(errors).toEqual([]);
});
