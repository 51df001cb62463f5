/**
 * Reports to the portal whether the player is playing, how far the campaign is, and when there is something to
 * celebrate.
 */

import { pageVersion } from "../../core/browser/build-kind";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { LEVELS } from "../../core/tables";
import { showDefeatAds } from "./defeat-ads";
import { callSdk, log, portal } from "./sdk";

declare module "../../core/services" {
  interface Services {
    /** Reports to the CrazyGames portal that the campaign is won. Only in its build. */
    virizaCrazySdkHappy(): void;
  }
}

const UPDATE_MS = 250;
const COMPLETION_MS = 5000;
/** Minimum time between two bosses that are celebrated. */
const BOSS_GAP_MS = 60_000;

const { state } = portal;

const hasFocus = () => !document.hidden && document.hasFocus();

/**
 * Reports when the player starts and stops playing. A pause because the page has lost the focus is reported once it has
 * the focus again.
 */
function reportPlaying(): void {
  if (isPlaying() && !state.adBusy) {
    state.stopWaiting = false;
    if (state.playing) return;
    stopLoading("loadingStop");
    state.playing = true;
    callSdk((sdk) => sdk.game.gameplayStart());
    log("gameplayStart");
  } else if (state.playing && hasFocus()) {
    state.playing = false;
    callSdk((sdk) => sdk.game.gameplayStop());
    log(state.stopWaiting ? "gameplayStop (after focus)" : "gameplayStop");
    state.stopWaiting = false;
  } else {
    state.stopWaiting = state.playing;
  }
}

function stopLoading(logLine: string): void {
  if (state.loadingStopped) return;
  state.loadingStopped = true;
  callSdk((sdk) => sdk.game.loadingStop());
  log(logLine);
}

function reportRunContext(): void {
  if (run.gameRunning) {
    const context = {
      sector: run.levelIndex + 1,
      wave: run.waveIndex,
      ship: progress.hero,
      weapon: progress.weapon,
      version: pageVersion(),
    };
    const text = JSON.stringify(context);
    if (text === state.context) return;
    state.context = text;
    callSdk((sdk) => sdk.game.setGameContext(context));
  } else if (state.context) {
    state.context = "";
    callSdk((sdk) => sdk.game.clearGameContext());
  }
}

function update(): void {
  reportPlaying();
  reportRunContext();

  // Not during an ad, which covers the screen.
  if (!state.adBusy) {
    const isDefeatShown = document.querySelector("#dvDeathScreen.show") !== null;
    if (isDefeatShown && !state.deathShown) showDefeatAds();
    state.deathShown = isDefeatShown;
  }

  const isMenuReady = !document.getElementById("dvBoot") && document.querySelector("#dvMenu.dv-open");
  if (isMenuReady) stopLoading("loadingStop (menu)");
}

function reportCompletion(percent: number): void {
  if (percent <= state.reportedPct) return;
  state.reportedPct = percent;
  callSdk((sdk) => sdk.game.reportGameCompletedPercentage(percent));
  log(`completion ${percent}%`);
}

function reportCampaignProgress(): void {
  const share = (progress.bestSector - 1) / LEVELS.length;
  reportCompletion(Math.min(100, Math.max(0, Math.round(100 * share) || 0)));
}

function reportHappyTime(logLine: string): void {
  callSdk((sdk) => sdk.game.happytime());
  log(logLine);
}

on("enemyDestroyed", ({ isBoss }, ending) => {
  const now = Date.now();
  if (!portal.ready || !isBoss || ending !== "shot" || now - state.lastHappy <= BOSS_GAP_MS) return;
  state.lastHappy = now;
  reportHappyTime("happytime (boss)");
});

export function publishHappyTime(): void {
  publish("virizaCrazySdkHappy", () => {
    if (!portal.ready) return;
    reportHappyTime("happytime (campaign complete)");
    reportCompletion(100);
  });
}

export function startReports(): void {
  reportCampaignProgress();
  setInterval(reportCampaignProgress, COMPLETION_MS);
  update();
  setInterval(update, UPDATE_MS);
}
