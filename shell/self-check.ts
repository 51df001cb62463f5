/**
 * The game's self-check: plays as a guest in a hidden window and prints the result as one line. The exit code says
 * whether it has passed.
 */
import { readFileSync } from "node:fs";
import { setTimeout as sleep } from "node:timers/promises";
import { failedChecks, type Report, type ViewportReport } from "./self-check-rules.ts";
import type { ConsoleLine, ShellWindow } from "./shell-window.ts";
import { CHECKED_SIZES } from "./window-size.ts";

/**
 * Makes the device look like a returning visitor's: a newcomer would be signed in at once, and the sign-in card
 * couldn't be checked. The first page, which has no storage, skips this.
 */
export const KNOWN_DEVICE = 'if (location.protocol === "http:") localStorage.virizaFirstVisitDay ??= "1";';

/** Makes the page use the window's own service, even if the build names a public one. */
export const OWN_SERVICE = `document.addEventListener("readystatechange", () => {
  const field = '<input id="virizaOnlineServer" type="hidden" />';
  document.body.insertAdjacentHTML("beforeend", field);
  document.getElementById("virizaOnlineServer").value = location.origin;
}, { once: true });`;

const SETTLE_MS = 1800;
/** The game starts slowly without a graphics card. */
const START_TIMEOUT_MS = 90_000;
const LAYOUT_MS = 140;

const CHECKS = readFileSync(new URL("page-checks.js", import.meta.url), "utf8");

export function printConsole({ level, source, line, text }: ConsoleLine): void {
  console.log(`VIRIZA_RENDERER_LOG ${level} ${source}:${line} ${text}`);
}

/**
 * Checks the page in a window. Returns the exit code: 0 only if everything has passed. Waits up to `timeoutMs` for the
 * game to start.
 */
export async function selfCheck(window: ShellWindow, timeoutMs = START_TIMEOUT_MS): Promise<number> {
  try {
    await window.loaded;
  } catch (error) {
    console.error(`VIRIZA_SMOKE_LOAD_ERROR ${(error as Error).message}`);
    return 1;
  }
  try {
    await sleep(SETTLE_MS);
    await waitForStart(window, timeoutMs);
    await window.run(CHECKS);
    const report = await window.run<Report>("pageChecks.run()");
    await checkLayouts(window, report);
    console.log(`VIRIZA_SMOKE_RESULT ${JSON.stringify(report)}`);
    const failed = failedChecks(report);
    if (failed.length > 0) console.error(`Not passed: ${failed.join(", ")}`);
    return failed.length > 0 ? 1 : 0;
  } catch (error) {
    console.error(`VIRIZA_SMOKE_ERROR ${error}`);
    return 1;
  }
}

/** Waits for the game to start. After the timeout the checks run anyway, and fail. */
async function waitForStart(window: ShellWindow, timeoutMs: number): Promise<void> {
  const end = Date.now() + timeoutMs;
  const hasStarted = "Boolean(window.__virizaGameInitialized) && !document.getElementById('dvBoot')";
  while (Date.now() < end && !(await window.run(hasStarted))) await sleep(200);
}

async function checkLayouts(window: ShellWindow, report: Report): Promise<void> {
  report.presentationViewports = [];
  report.controlsViewports = [];
  try {
    for (const size of CHECKED_SIZES) {
      await window.emulateSize(size);
      await sleep(LAYOUT_MS);
      report.presentationViewports.push(await window.run<ViewportReport>("pageChecks.presentation()"));
      report.controlsViewports.push(await window.run<ViewportReport>("pageChecks.controls()"));
    }
  } finally {
    await window.emulateSize(null).catch(() => {});
  }
}
