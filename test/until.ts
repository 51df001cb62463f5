/**
 * Waits until a JavaScript expression is true on the page, even if the page reloads meanwhile. `page.waitForFunction`
 * can't do this with an expression, because the page's content security policy forbids `eval`.
 */
import { setTimeout as sleep } from "node:timers/promises";
import type { Page } from "playwright";

const TIMEOUT_MS = 240_000; // on a busy machine the first frame takes long
const INTERVAL_MS = 50;

export async function until(page: Page, condition: string): Promise<void> {
  const end = Date.now() + TIMEOUT_MS;
  while (!(await isTrue(page, condition))) {
    if (Date.now() > end) throw new Error(`Timed out waiting for: ${condition}`);
    await sleep(INTERVAL_MS);
  }
}

async function isTrue(page: Page, condition: string): Promise<boolean> {
  try {
    return await page.evaluate<boolean>(`Boolean(${condition})`);
  } catch (error) {
    if (/context was destroyed|navigat/i.test(String(error))) return false;
    throw error;
  }
}
