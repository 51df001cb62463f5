/** Measures how smoothly the game runs for somebody who opens it for the first time, on a machine without a GPU. */
import type { Browser } from "playwright";
import { until } from "../../test/until.ts";

/** From the moment when the first run is visible. */
const SECONDS = 10;

/** Collects the time between frames from the end of the loading screen on. */
const RECORD = `{
  firstFrames = [];
  let last = 0;
  const record = (now) => {
    const isVisible = window.gameRunning && !document.querySelector("#dvBoot:not(.done)");
    if (last) firstFrames.push(now - last);
    if (isVisible) last = now;
    requestAnimationFrame(record);
  };
  requestAnimationFrame(record);
}`;

/** The longest time between two frames, in ms. */
export async function newcomersLongestFrame(browser: Browser, address: string): Promise<number> {
  const context = await browser.newContext({ viewport: { width: 1280, height: 720 } });
  try {
    await context.addInitScript(RECORD);
    const page = await context.newPage();
    await page.goto(address);
    await until(page, `firstFrames.reduce((sum, ms) => sum + ms, 0) > ${SECONDS * 1000}`);
    return await page.evaluate<number>("Math.max(...firstFrames)");
  } finally {
    await context.close();
  }
}
