/** Opens the built page in a real browser, for journeys. */
import { type Browser, chromium, type Page } from "playwright";
import { afterAll, inject, onTestFinished } from "vitest";
import { TEST_BROWSER } from "./chromium-options.ts";
import { signInGuest, waitForSignIn } from "./sign-in.ts";
import { skipDrawing } from "./skip-drawing.ts";

let browser: Promise<Browser> | undefined;
afterAll(async () => (await browser)?.close());

/** For journeys that don't look at the page: few pixels, and few frames per second. */
export const SMALL = { width: 640, height: 360, calm: true };

export interface OpenedPage {
  page: Page;
  /** Console errors and uncaught exceptions. */
  errors: string[];
}

/**
 * Opens the page on a new device; it is closed at the end of the test. By default a guest pilot is signed in, so that
 * runs can start. With `isNew` the device shows the sign-in screen. With `isFirstVisit` it has never seen the game,
 * which then starts a run immediately.
 */
export async function openPage({
  width = 1366,
  height = 768,
  touch = false,
  isNew = false,
  isFirstVisit = false,
  quality = "low", // without a GPU, a frame in higher quality takes a second
  address = inject("address"),
  /** Limits the page to five frames per second, to save CPU time. */
  calm = false,
} = {}): Promise<OpenedPage> {
  // Playwright disables the back-forward cache by default, but players' browsers use it.
  browser ??= chromium.launch({ ...TEST_BROWSER, ignoreDefaultArgs: ["--disable-back-forward-cache"] });
  const context = await (await browser).newContext({
    viewport: { width, height },
    deviceScaleFactor: 0.25, // fewer pixels, because there is no GPU
    hasTouch: touch,
    isMobile: touch,
  });
  onTestFinished(() => context.close());
  context.setDefaultTimeout(240_000); // on a busy machine the first frame takes long

  const page = await context.newPage();
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(String(error)));
  page.on("console", (message) => {
    if (message.text().includes("status of 503")) return; // on a busy machine, the service refuses leaderboards
    if (message.type() === "error") errors.push(`${message.text()} (${message.location().url})`);
  });
  await context.addInitScript(skipDrawing); // self-check.journey.ts tests the game with drawing
  const looks = JSON.stringify({ drovanneGraphicsQuality: quality, drovanneQualityDefaultV41: "1" });
  if (calm) {
    await context.addInitScript(
      "{ const draw = requestAnimationFrame; requestAnimationFrame = (frame) => setTimeout(() => draw(frame), 200); }",
    );
  }
  await context.addInitScript(`localStorage.drovanneGraphicsQuality || Object.assign(localStorage, ${looks})`);
  const hasPilot = !isNew && !isFirstVisit;
  if (hasPilot) await signInGuest(context, address);
  else if (!isFirstVisit) await context.addInitScript("localStorage.virizaFirstVisitDay ??= '1'");
  await page.goto(address);
  if (hasPilot) await waitForSignIn(page);
  else await page.waitForSelector("#dvBoot", { state: "detached" });
  return { page, errors };
}

/** Clicks without waiting for the element to be stable, which takes too long at five frames per second. */
export const press = (page: Page, selector: string) => page.click(selector, { force: true });
