/** Opens the built page in a real browser, as a player meets it. */
import { type Browser, chromium, type Page } from "playwright";
import { afterAll, inject, onTestFinished } from "vitest";
import { CHROMIUM_OPTIONS } from "./chromium-options.ts";

let browser: Promise<Browser> | undefined;
afterAll(async () => (await browser)?.close());

export interface OpenedPage {
  page: Page;
  /** What the console has told of errors, and what nobody caught. */
  errors: string[];
}

/** Opens the page as a new device; it closes by itself at the end of the test. */
export async function openPage({ width = 1366, height = 768, touch = false } = {}): Promise<OpenedPage> {
  browser ??= chromium.launch(CHROMIUM_OPTIONS);
  const context = await (await browser).newContext({ viewport: { width, height }, hasTouch: touch, isMobile: touch });
  onTestFinished(() => context.close());

  const page = await context.newPage();
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(String(error)));
  page.on("console", (message) => {
    if (message.type() === "error") errors.push(`${message.text()} (${message.location().url})`);
  });
  await page.goto(inject("address"));
  return { page, errors };
}
