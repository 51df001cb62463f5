/**
 * Waits until an expression holds on the page, also through a reload. `page.waitForFunction` cannot: it runs the text
 * again and again from within the page, whose content policy forbids that.
 */
import { setTimeout as sleep } from "node:timers/promises";
import type { Page } from "playwright";

const PATIENCE_MS = 90_000;
const GAP_MS = 50;

export async function until(page: Page, condition: string): Promise<void> {
  const end = Date.now() + PATIENCE_MS;
  while (!(await holds(page, condition))) {
    if (Date.now() > end) throw new Error(`The page never came to this: ${condition}`);
    await sleep(GAP_MS);
  }
}

async function holds(page: Page, condition: string): Promise<boolean> {
  try {
    return await page.evaluate<boolean>(`Boolean(${condition})`);
  } catch (error) {
    if (/context was destroyed|navigat/i.test(String(error))) return false;
    throw error;
  }
}
