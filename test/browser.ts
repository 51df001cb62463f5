/** Opens the built page in a real browser, as a player meets it. */
import { type Browser, chromium, type Page } from "playwright";
import { afterAll, inject, onTestFinished } from "vitest";
import { TEST_BROWSER } from "./chromium-options.ts";
import { rememberGuest, signedIn } from "./signed-in.ts";
import { leaveUndrawn } from "./undrawn.ts";

let browser: Promise<Browser> | undefined;
afterAll(async () => (await browser)?.close());

export interface OpenedPage {
  page: Page;
  /** What the console has told of errors, and what nobody caught. */
  errors: string[];
}

/**
 * Opens the page as a device of its own; it closes by itself at the end of the test.
 * A guest pilot is signed in there, so that runs start, unless it is to be a new device, which finds the sign-in. One
 * that has never seen the game flies at once.
 */
export async function openPage({
  width = 1366,
  height = 768,
  touch = false,
  isNew = false,
  isFirstVisit = false,
  quality = "low", // without a graphics card a finer picture takes a second to draw
  address = inject("address"),
  /** For what needs no smooth picture: five frames a second leave the machine free for the rest. */
  calm = false,
} = {}): Promise<OpenedPage> {
  // Like a player's browser it keeps a page that was left, for Back and Forward.
  browser ??= chromium.launch({ ...TEST_BROWSER, ignoreDefaultArgs: ["--disable-back-forward-cache"] });
  const context = await (await browser).newContext({
    viewport: { width, height },
    deviceScaleFactor: 0.25, // pixels are the graphics card's matter, and there is none
    hasTouch: touch,
    isMobile: touch,
  });
  onTestFinished(() => context.close());
  context.setDefaultTimeout(90_000); // a busy machine draws its first picture late

  const page = await context.newPage();
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(String(error)));
  page.on("console", (message) => {
    if (message.type() === "error") errors.push(`${message.text()} (${message.location().url})`);
  });
  await context.addInitScript(leaveUndrawn); // the self-check in the game's own window is drawn
  const looks = JSON.stringify({ drovanneGraphicsQuality: quality, drovanneQualityDefaultV41: "1" });
  if (calm) {
    await context.addInitScript(
      "{ const draw = requestAnimationFrame; requestAnimationFrame = (frame) => setTimeout(() => draw(frame), 200); }",
    );
  }
  await context.addInitScript(`localStorage.drovanneGraphicsQuality || Object.assign(localStorage, ${looks})`);
  const hasPilot = !isNew && !isFirstVisit;
  if (hasPilot) await rememberGuest(context, address);
  else if (!isFirstVisit) await context.addInitScript("localStorage.virizaFirstVisitDay ??= '1'");
  await page.goto(address);
  if (hasPilot) await signedIn(page);
  else await page.waitForSelector("#dvBoot", { state: "detached" });
  return { page, errors };
}
