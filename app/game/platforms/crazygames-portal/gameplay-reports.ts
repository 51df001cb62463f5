/** Tells the portal when the pilot plays and when not, how far the campaign is, and when there is something to celebrate. */

import { pageVersion } from "../../core/browser/build-kind";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { LEVELS } from "../../core/tables";
import { afterDefeat } from "./defeat-ads";
import { log, portal, tell } from "./kit";

declare module "../../core/services" {
  interface Services {
    /** Tells the CrazyGames portal, in its build only, that the campaign is won. */
    virizaCrazySdkHappy(): void;
  }
}

const TICK_MS = 250;
const COMPLETION_MS = 5000;
/** Between two bosses that are celebrated. */
const BOSS_GAP_MS = 60_000;

const { state } = portal;

const hasFocus = () => !document.hidden && document.hasFocus();

/** A pause that comes from leaving the page is told when the pilot is back. */
function tellOfPlay(): void {
  if (isPlaying() && !state.adBusy) {
    state.stopWaiting = false;
    if (state.playing) return;
    stopLoading("loadingStop");
    state.playing = true;
    tell((kit) => kit.game.gameplayStart());
    log("gameplayStart");
  } else if (state.playing && hasFocus()) {
    state.playing = false;
    tell((kit) => kit.game.gameplayStop());
    log(state.stopWaiting ? "gameplayStop (after focus)" : "gameplayStop");
    state.stopWaiting = false;
  } else {
    state.stopWaiting = state.playing;
  }
}

function stopLoading(line: string): void {
  if (state.loadingStopped) return;
  state.loadingStopped = true;
  tell((kit) => kit.game.loadingStop());
  log(line);
}

function tellOfRun(): void {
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
    tell((kit) => kit.game.setGameContext(context));
  } else if (state.context) {
    state.context = "";
    tell((kit) => kit.game.clearGameContext());
  }
}

function look(): void {
  tellOfPlay();
  tellOfRun();

  // Under an ad nothing shows.
  if (!state.adBusy) {
    const isDefeatShown = document.querySelector("#dvDeathScreen.show") !== null;
    if (isDefeatShown && !state.deathShown) afterDefeat();
    state.deathShown = isDefeatShown;
  }

  const isMenuReady = !document.getElementById("dvBoot") && document.querySelector("#dvMenu.dv-open");
  if (isMenuReady) stopLoading("loadingStop (menu)");
}

function tellCompletion(percent: number): void {
  if (percent <= state.reportedPct) return;
  state.reportedPct = percent;
  tell((kit) => kit.game.reportGameCompletedPercentage(percent));
  log(`completion ${percent}%`);
}

function followCampaign(): void {
  const share = (progress.bestSector - 1) / LEVELS.length;
  tellCompletion(Math.min(100, Math.max(0, Math.round(100 * share) || 0)));
}

function celebrate(line: string): void {
  tell((kit) => kit.game.happytime());
  log(line);
}

on("enemyDestroyed", ({ isBoss }, ending) => {
  const now = Date.now();
  if (!portal.ready || !isBoss || ending !== "shot" || now - state.lastHappy <= BOSS_GAP_MS) return;
  state.lastHappy = now;
  celebrate("happytime (boss)");
});

export function offerCelebration(): void {
  publish("virizaCrazySdkHappy", () => {
    if (!portal.ready) return;
    celebrate("happytime (campaign complete)");
    tellCompletion(100);
  });
}

export function startReports(): void {
  followCampaign();
  setInterval(followCampaign, COMPLETION_MS);
  look();
  setInterval(look, TICK_MS);
}
