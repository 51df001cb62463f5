/** A stranger's first evening: from the first look at the page to the second launch. */
import { setTimeout as sleep } from "node:timers/promises";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { openPage } from "./browser.ts";
import { until } from "./until.ts";

/** Words that the page has put up, however short they stood. */
const told = (words: string) => `document.body.textContent.includes(${JSON.stringify(words)})`;

/** Chance must not end the evening early. */
const UNHURT = "playerHealth = getMaxHealth(); carrierIntegrity = carrierMaxIntegrity";

/** Plays on without waiting until the condition holds, in a given state at every second; the gun aims by itself. */
async function playUntil(page: Page, condition: string, state = UNHURT): Promise<void> {
  const stuck = await page.evaluate<string>(`(() => {
    for (let second = 0; second < 600; second++) {
      if (${condition}) return "";
      ${state};
      advance(60);
    }
    return [levelIndex + 1, waveIndex, getWaveProgressDisplayText(), gameRunning, rewardPause?.type].join(" | ");
  })()`);
  expect(stuck, `ten minutes without ${condition}`).toBe("");
}

test("a stranger flies at once, beats a boss, loses, gets better, and finds it all again", {
  timeout: 300_000,
}, async () => {
  const { page, errors } = await openPage({ width: 640, height: 360, isFirstVisit: true });
  const press = (name: string) => page.getByRole("button", { name }).first().click();

  await until(page, "gameRunning && !menuOpen");
  await page.locator("#dvCoach[data-step=move]").waitFor();
  await page.keyboard.down("d");
  await until(page, "player.position.x > 1");
  await page.keyboard.press("Space");
  await until(page, "dashInvulnerableUntil > 0");
  await page.keyboard.up("d");

  await playUntil(page, told("WAVE 1 CLEARED"));
  await playUntil(page, told("Choose your bonus for the boss wave"));
  await page.locator(".reward-choice").nth(1).click();
  await press("Continue");
  for (const words of ["Azure Dreadnought", "Phase 2", "Phase 3", "BOSS DESTROYED", "Orbital Gate Complete"]) {
    await playUntil(page, told(words));
  }
  await press("Continue");
  // The break still tells of the wave that is done.
  expect(await page.evaluate("updateHud(), virizaV40WaveSub.textContent")).toMatch(/^Wave 3\/3 · Targets (\d+)\/\1\b/);
  await playUntil(page, "levelIndex === 1 && levelPauseUntil === 0 && enemies.length + obstacles.length > 0");

  await playUntil(page, "!gameRunning", "carrierIntegrity = 1");
  await page.getByText("Carrier destroyed").waitFor();
  const before = await page.evaluate<number>("progress.coins");
  const price = await page.evaluate<number>("getWeaponUpgradeCost(getWeapon())");
  await press("Upgrade");
  const kept = await page.evaluate<number>("progress.coins");
  expect([kept, await page.evaluate("getWeaponLevel(progress.weapon)")]).toEqual([before - price, 2]);
  await sleep(350); // who still fights presses nothing there
  await press("Try again");
  await until(page, "gameRunning && !menuOpen");
  expect(await page.locator("#virizaV40WaveTitle").textContent()).toMatch(/^Sector 2 · /);

  // The way in was counted, each step once, and whoever looks away now does so out of the second run.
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
