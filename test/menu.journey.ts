import type { Locator, Page } from "playwright";
import { expect, test } from "vitest";
import { WEAPONS } from "../app/game/core/tables/weapons.data.ts";
import { openPage } from "./browser.ts";

/** Finds text and controls that are cut off or outside the window. */
function cutOff(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const found: string[] = [];
    for (const element of document.querySelectorAll<HTMLElement>("button, input, h2, h3, b, p, dt, dd, em")) {
      if (!element.checkVisibility() || element.closest(".sr-only, .dv-list, .dv-nav, .cm-view, .cm-header")) continue;
      const { left, right, width } = element.getBoundingClientRect();
      const { overflow, textOverflow } = getComputedStyle(element);
      const hides = overflow !== "visible" && textOverflow !== "ellipsis";
      const isCut = hides && element.scrollWidth > element.clientWidth + 1;
      if (width > 0 && (left < -1 || right > innerWidth + 1 || isCut)) found.push(element.outerHTML.slice(0, 90));
    }
    return found;
  });
}

/** Finds controls that are too small for touch, under 44 px. For switches, the whole label counts. */
function tooSmall(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const controls = [...document.querySelectorAll<HTMLElement>("button, input, select")].filter((element) => {
      const isSwitch = element.matches("[type=checkbox]");
      const { width, height } = ((isSwitch && element.closest("label")) || element).getBoundingClientRect();
      return element.checkVisibility() && Math.min(width, height) < 43.5;
    });
    return controls.map((element) => element.outerHTML.slice(0, 90));
  });
}

/** Part of each pilot's name, because a retry can't register the name of the previous attempt again. */
let attempts = 0;

test.each([
  [1366, 768, false],
  [390, 844, true],
  [844, 390, true],
])("at %i × %i a pilot can sign up, shop, play and pause, and the progress is kept", async (width, height, touch) => {
  const pilot = `Commander ${++attempts}`;
  const { page, errors } = await openPage({ width, height, touch, isNew: true });
  const touchOrClick = (button: Locator) => (touch ? button.tap() : button.click());
  const press = (name: string) => touchOrClick(page.getByRole("button", { name }).first());
  const upgrade = (stat: string) => touchOrClick(page.locator(`[data-upgrade-stat="${stat}"]`));
  const coins = () => page.locator("#dvCoins").textContent();

  await press("Create one");
  await page.getByLabel("Pilot name").fill(pilot);
  await page.getByLabel("Password", { exact: true }).fill("nine lives");
  await page.getByLabel("Confirm password").fill("nine lives");
  await press("Create account");
  await page.locator("#dvLaunch").waitFor();

  await page.evaluate(
    'Object.assign(progress, { coins: 1000000, tutorialComplete: true, maxSector: 5, live: { ach: { "sector-5": 1 } } }); virizaMenuV2.sync()',
  );
  await press("Later"); // closes the login calendar, which opens automatically
  for (const name of ["Campaign map", "Hangar", "Weapons", "Missions", "Settings", "Shop"]) {
    await press(name);
    expect(await cutOff(page), name).toEqual([]);
    if (touch) expect(await tooSmall(page), name).toEqual([]);
    // Each gun shows a price, a level or "Equipped".
    if (name === "Weapons") expect(await page.locator(".dv-list-item em:visible").count()).toBe(WEAPONS.length);
  }
  const owned = await page.evaluate<number>("progress.coins"); // includes rewards for achievements
  await upgrade("health");
  expect(await coins()).toBe((owned - 116).toLocaleString("en-US"));

  await press("Play");
  expect(await cutOff(page)).toEqual([]);
  if (touch) await press("Launch run");
  else await page.evaluate("document.activeElement.blur()").then(() => page.keyboard.press("Enter"));
  await press("Pause and open command deck");
  expect(await page.evaluate("[gameRunning, menuPauseActive]")).toEqual([true, true]);
  await press("Back to the run");
  expect(await page.evaluate("VirizaPresentationV106.measureViewport().errors")).toEqual([]);

  // After rotating the phone and back, the page has its old size.
  if (touch) {
    for (const size of [
      { width: height, height: width },
      { width, height },
    ]) {
      await page.setViewportSize(size);
      await page.waitForFunction(
        (wanted) => document.querySelector(".game-canvas")?.clientWidth === wanted,
        size.width,
      );
    }
    expect(await page.evaluate("visualViewport.scale")).toBe(1);
  }

  await page.evaluate("showRewardPause('level', 'Sector done.')");
  await press("Open Shop");
  await upgrade("armor");
  await press("Back to the run");
  expect(await cutOff(page)).toEqual([]);
  await press("Continue");

  await page.reload();
  await page.locator("#dvLaunch").waitFor();
  expect(await page.evaluate("[progress.playerName, progress.healthLevel, progress.armorLevel]")).toEqual([
    pilot,
    2,
    2,
  ]);
  expect(errors).toEqual([]);
});
