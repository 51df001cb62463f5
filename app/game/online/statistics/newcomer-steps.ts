/** Watches a newcomer go through the menu, the sign-in and the first runs, and reports each step. */

import { on } from "../../core/moments";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { isTracked, newcomer, reportStep, sent } from "./first-visit";

const MAIN_STEPS = ["menu", "run-start", "wave1", "run-end", "sector2"];

/**
 * Checks which steps have been reached. Once the main steps are reported, only the run is followed, for the report of
 * leaving.
 */
function checkSteps(): void {
  if (!isTracked()) return;
  if (!MAIN_STEPS.every((step) => sent.has(step))) followMenus();
  followRun();
}

function followMenus(): void {
  const menu = document.getElementById("dvMenu");
  if (menu?.classList.contains("dv-open")) {
    newcomer.menuMs ||= Math.round(performance.now());
    reportStep("menu");
    if (menu.dataset.mode === "login") reportStep("login-screen");
  }
  if (newcomer.menuMs && !newcomer.readyMs && !services.virizaBootScreen?.visible()) {
    newcomer.readyMs = Math.round(performance.now());
    reportStep("ready");
  }
  const account = services.virizaOnlineProfile;
  if (account?.authenticated()) reportStep(account.isGuest() ? "guest" : "signin");
}

function followRun(): void {
  const isFlying = run.gameRunning;
  if (isFlying && !newcomer.isFlying) newcomer.runs++;
  newcomer.isFlying = isFlying;
  if (isFlying) {
    newcomer.maxWave = Math.max(newcomer.maxWave, run.waveIndex);
    newcomer.maxSector = Math.max(newcomer.maxSector, run.levelIndex + 1);
    reportStep("run-start");
    if (run.waveIndex >= 2 || run.levelIndex >= 1) reportStep("wave1");
    if (run.levelIndex >= 1) reportStep("sector2");
  } else if (sent.has("run-start")) {
    reportStep("run-end");
  }
}

for (const moment of ["menusDrawn", "bootEnded", "runStarted", "wavePrepared", "runEnded", "menuClosed"] as const) {
  on(moment, checkSteps);
}
on("ready", () => window.addEventListener("viriza-account-changed", checkSteps));
