/** Two pilots who have the game open: what one does reaches the other, also through a restart of the service. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright";
import { expect, onTestFinished, test } from "vitest";
import { startServer } from "../service/server.ts";
import { openPage } from "./browser.ts";
import { freePort } from "./free-port.ts";
import { until } from "./until.ts";

const SMALL = { width: 640, height: 360, calm: true };
const REWARD = 1200;

/** A click without waiting for an even picture, which a calm page never shows. */
const press = (page: Page, selector: string) => page.click(selector, { force: true });
const texts = (page: Page, selector: string) =>
  page.evaluate<string[]>(`Array.from(document.querySelectorAll("${selector}"), (row) => row.textContent.trim())`);
const room = (page: Page) => page.evaluate<string>("virizaOnlineCoopV48.getRoom()");

async function say(page: Page, text: string): Promise<void> {
  await page.fill("#virizaGlobalChatInput", text);
  await page.press("#virizaGlobalChatInput", "Enter");
}

test("two pilots chat, find their room again after a restart, and beat the weekly boss", {
  timeout: 300_000,
}, async () => {
  const dataDir = mkdtempSync(join(tmpdir(), "kalvion-rooms-"));
  const options = { port: await freePort(), dataDir, bossHull: 80 };
  let server = await startServer(options);
  onTestFinished(async () => {
    await server.close();
    rmSync(dataDir, { recursive: true, maxRetries: 5 });
  });
  const { address } = server;
  const opened = await Promise.all([openPage({ ...SMALL, address }), openPage({ ...SMALL, address })]);
  const pages = opened.map(({ page }) => page);
  const [ann, ben] = pages as [Page, Page];
  for (const page of pages) {
    await page.evaluate("renderer.render = () => {}"); // drawn without a graphics card, a boss's end takes a second
    await page.evaluate("progress.tutorialComplete = true; openMenuPage('online')");
  }

  await say(ann, "<b>Hi</b> &amp; <img src=x>");
  await until(ben, "virizaGlobalChatMessages.innerText.includes('<b>Hi</b> &amp; <img src=x>')");
  const lines = (from: number, to: number) =>
    `for (let n = ${from}; n <= ${to}; n++) virizaOnlineCoopV48.send({ type: "chat", text: "Line " + n })`;
  await ann.evaluate(lines(2, 26));
  await until(ben, "virizaGlobalChatMessages.innerText.includes('Line 26')");
  await ben.evaluate(lines(27, 51));
  for (const page of pages) {
    await until(page, "virizaGlobalChatMessages.innerText.includes('Line 51')");
    const shown = await texts(page, "#virizaGlobalChatMessages li");
    expect([shown.length, shown[0]]).toEqual([50, expect.stringContaining("Line 2")]);
  }

  await ann.selectOption("#virizaOnlineMode", "weekly");
  await press(ann, "#coopPrivate");
  await until(ann, "virizaOnlineCoopV48.getRoom()");
  const code = await room(ann);
  await ben.fill("#coopCode", code);
  await press(ben, "#coopJoin");
  for (const page of pages) await until(page, "document.querySelectorAll('#virizaOnlineRoster li').length === 2");
  const names = await texts(ann, "#virizaOnlineRoster b");
  expect(opened.flatMap(({ errors }) => errors)).toEqual([]);

  await server.close();
  for (const page of pages) await until(page, "!virizaOnlineCoopV48.getRoom()");
  server = await startServer(options);
  const restartedAt = Date.now();
  for (const page of pages) await until(page, "document.querySelectorAll('#virizaOnlineRoster li').length === 2");
  expect(Date.now() - restartedAt).toBeLessThan(10_000);
  for (const page of pages) {
    expect(await room(page)).toBe(code);
    expect((await texts(page, "#virizaOnlineRoster b")).sort()).toEqual(names.sort());
  }

  for (const page of pages) await press(page, "#coopReady");
  for (const page of pages) await until(page, "gameRunning && virizaWeeklyOperationV57.active()");
  const falls = pages.map((page) =>
    page.evaluate<number>(`new Promise((fallen) => {
      spawnEnemyShip(performance.now(), true);
      const look = setInterval(() => {
        playerHealth = 100; // the guns fire by themselves, and nobody steers
        if (bossesDestroyed === 0) return;
        clearInterval(look);
        fallen(Date.now());
      }, 50);
    })`),
  );
  const [first, second] = (await Promise.all(falls)) as [number, number];
  expect(Math.abs(first - second)).toBeLessThan(1000);
  for (const page of pages) {
    await until(page, `progress.coins >= ${REWARD}`);
    await page.evaluate("virizaOnlineProfile.sync()");
    expect(await page.evaluate<number>("progress.coins")).toBeLessThan(2 * REWARD);
  }
});
