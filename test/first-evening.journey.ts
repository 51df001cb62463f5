/** A stranger's first evening: from the first look at the page to the second launch. */
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { openPage } from "./browser.ts";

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

test("a stranger flies, beats a boss, shops, loses, and finds it all again", { timeout: 300_000 }, async () => {
  const { page, errors } = await openPage({ width: 640, height: 360, isNew: true });
  const press = (name: string) => page.getByRole("button", { name }).first().click();
  const coins = () => page.locator("#dvCoins").textContent();

  await press("Play now");
  await page.waitForFunction("gameRunning && !menuOpen");
  await page.keyboard.down("d");
  await page.waitForFunction("player.position.x > 1");
  await page.keyboard.press("Space");
  await page.waitForFunction("dashInvulnerableUntil > 0");
  await page.keyboard.up("d");

  await playUntil(page, told("WAVE 1 CLEARED"));
  await playUntil(page, told("Choose your bonus for the boss wave"));
  await page.locator(".reward-choice").nth(1).click();
  await press("Continue");
  for (const words of ["Azure Dreadnought", "Phase 2", "Phase 3", "BOSS DESTROYED", "Orbital Gate Complete"]) {
    await playUntil(page, told(words));
  }

  await press("Open Shop");
  const before = Number(await coins());
  await page.locator("[data-upgrade-stat=health]").click();
  await page.waitForFunction("progress.healthLevel === 2");
  expect(Number(await coins())).toBe(before - 116);
  await press("Back to the run");
  await press("Continue");
  // The break still tells of the wave that is done.
  expect(await page.evaluate("updateHud(), virizaV40WaveSub.textContent")).toMatch(/^Wave 3\/3 · Targets (\d+)\/\1\b/);
  await playUntil(page, "levelIndex === 1 && levelPauseUntil === 0 && enemies.length + obstacles.length > 0");

  await playUntil(page, told("Run over. The evacuation carrier broke apart."), "carrierIntegrity = 1");
  await page.locator("#dvLaunch").waitFor();
  const kept = await coins();
  await page.reload();
  await page.locator("#dvLaunch").waitFor();
  expect([await coins(), await page.evaluate("progress.healthLevel")]).toEqual([kept, 2]);

  await press("Launch run");
  await page.waitForFunction("gameRunning && !menuOpen");
  expect(await page.locator("#virizaV40WaveTitle").textContent()).toMatch(/^Sector 2 · /);
  expect(errors).toEqual([]);
});
