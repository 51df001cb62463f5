/** Tests online rooms with two pilots: chat, reconnecting after a restart of the service, and the weekly boss. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright";
import { expect, onTestFinished, test } from "vitest";
import { startServer } from "../service/server.ts";
import { openPage, press, SMALL } from "./browser.ts";
import { freePort } from "./free-port.ts";
import { until } from "./until.ts";

const REWARD = 1200;

/**
 * The selector lands inside a double-quoted string in the page, so it must not contain double
 * quotes itself.
 */
const texts = (page: Page, selector: string) =>
  page.evaluate<string[]>(`Array.from(document.querySelectorAll("${selector}"), (row) => row.textContent.trim())`);
const room = (page: Page) => page.evaluate<string>("virizaOnlineCoopV48.getRoom()");

async function sendChat(page: Page, text: string): Promise<void> {
  await page.fill("#virizaGlobalChatInput", text);
  await page.press("#virizaGlobalChatInput", "Enter");
}

test("two pilots chat, rejoin their room after a restart, and beat the weekly boss", async () => {
  const dataDir = mkdtempSync(join(tmpdir(), "kalvion-rooms-"));
  // The port is chosen beforehand and the options are used for both starts, so the open pages find
  // the second server at the old address, with the old data.
  const options = { port: await freePort(), dataDir, bossHull: 80 };
  let server = await startServer(options);
  // Reads `server` only when the test ends, so it closes the instance that was started last.
  onTestFinished(async () => {
    await server.close();
    rmSync(dataDir, { recursive: true, maxRetries: 5 });
  });
  const { address } = server;
  const opened = await Promise.all([openPage({ ...SMALL, address }), openPage({ ...SMALL, address })]);
  const pages = opened.map(({ page }) => page);
  const [ann, ben] = pages as [Page, Page];
  for (const page of pages) {
    await page.evaluate("renderer.render = () => {}"); // without a GPU, drawing the boss's explosion takes a second
    await page.evaluate("progress.tutorialComplete = true; openMenuPage('online')");
  }

  // The text must arrive literally. If it were inserted as HTML, `innerText` would lose the tags
  // and show `&amp;` as a plain `&`.
  await sendChat(ann, "<b>Hi</b> &amp; <img src=x>");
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
  // Checked before the server closes, so that errors from the deliberate outage don't count.
  expect(opened.flatMap(({ errors }) => errors)).toEqual([]);

  await server.close();
  // Both pages must first notice that the room is gone. Otherwise the roster check after the
  // restart could pass on the two rows from before it.
  for (const page of pages) await until(page, "!virizaOnlineCoopV48.getRoom()");
  server = await startServer(options);
  for (const page of pages) await until(page, "document.querySelectorAll('#virizaOnlineRoster li').length === 2");
  for (const page of pages) {
    expect(await room(page)).toBe(code);
    // The roster's order may differ after the restart, so both lists are sorted before they are
    // compared.
    expect((await texts(page, "#virizaOnlineRoster b")).sort()).toEqual(names.sort());
  }

  // Both pilots get ready before the test waits for either page, since the run needs the two of
  // them.
  for (const page of pages) await press(page, "#coopReady");
  for (const page of pages) await until(page, "gameRunning && virizaWeeklyOperationV57.active()");
  for (const page of pages) {
    await page.evaluate(`spawnEnemyShip(performance.now(), true);
      setInterval(() => { playerHealth = 100; }, 50)`); // nobody steers the ship; its guns fire automatically
  }
  for (const page of pages) {
    await until(page, "bossesDestroyed > 0");
    await until(page, `progress.coins >= ${REWARD}`);
    // After the sync the balance must lie from 1200 to below 2400. Some coins earned on top of the
    // reward are fine, but a reward that is paid twice fails.
    await page.evaluate("virizaOnlineProfile.sync()");
    expect(await page.evaluate<number>("progress.coins")).toBeLessThan(2 * REWARD);
  }
});
