/** The game proves itself: in a page that nobody sees, as a guest, with one line for the result and an exit code. */
import { readFileSync } from "node:fs";
import { setTimeout as sleep } from "node:timers/promises";
import type { ConsoleLine, ShellWindow } from "./host.ts";
import { faultsOf, type Report, type ViewportReport } from "./pass-rule.ts";
import { CHECKED_SIZES } from "./window-size.ts";

/**
 * The device has been here before: a newcomer would fly at once, and the sign-in could not be looked at. The page that waits
 * for the game has no storage.
 */
export const KNOWN_DEVICE = 'if (location.protocol === "http:") localStorage.virizaFirstVisitDay ??= "1";';

const SETTLE_MS = 1800;
/** Without a graphics card the game takes its time to start. */
const PATIENCE_MS = 90_000;
const LAYOUT_MS = 140;

const CHECKS = readFileSync(new URL("page-checks.js", import.meta.url), "utf8");

export function printConsole({ level, source, line, text }: ConsoleLine): void {
  console.log(`VIRIZA_RENDERER_LOG ${level} ${source}:${line} ${text}`);
}

/** Checks the page of a window and answers with the exit code: 0 only if all has passed. It waits so many ms for the game. */
export async function selfCheck(window: ShellWindow, patience = PATIENCE_MS): Promise<number> {
  try {
    await window.loaded;
  } catch (error) {
    console.error(`VIRIZA_SMOKE_LOAD_ERROR ${(error as Error).message}`);
    return 1;
  }
  try {
    await sleep(SETTLE_MS);
    await waitForStart(window, patience);
    await window.run(CHECKS);
    const report = await window.run<Report>("pageChecks.run()");
    await measureSizes(window, report);
    console.log(`VIRIZA_SMOKE_RESULT ${JSON.stringify(report)}`);
    const faults = faultsOf(report);
    if (faults.length > 0) console.error(`Not passed: ${faults.join(", ")}`);
    return faults.length > 0 ? 1 : 0;
  } catch (error) {
    console.error(`VIRIZA_SMOKE_ERROR ${error}`);
    return 1;
  }
}

/** Whoever never starts is checked all the same, and fails. */
async function waitForStart(window: ShellWindow, patience: number): Promise<void> {
  const end = Date.now() + patience;
  const hasStarted = "Boolean(window.__virizaGameInitialized) && !document.getElementById('dvBoot')";
  while (Date.now() < end && !(await window.run(hasStarted))) await sleep(200);
}

async function measureSizes(window: ShellWindow, report: Report): Promise<void> {
  report.presentationViewports = [];
  report.controlsViewports = [];
  try {
    for (const size of CHECKED_SIZES) {
      await window.measureAs(size);
      await sleep(LAYOUT_MS);
      report.presentationViewports.push(await window.run<ViewportReport>("pageChecks.presentation()"));
      report.controlsViewports.push(await window.run<ViewportReport>("pageChecks.controls()"));
    }
  } finally {
    await window.measureAs(null).catch(() => {});
  }
}
