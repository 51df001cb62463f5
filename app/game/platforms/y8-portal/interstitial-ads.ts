/**
 * Ads between parts of the game: before a run starts, and after a cleared sector. The portal limits how many of them
 * are shown.
 */

import { page } from "../../core/browser/page-elements";
import { wrap } from "../../core/operations";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { isAdBusy, runAd } from "./ads";
import { countRun, isCheckpointPaid } from "./rewards";
import { sdk } from "./sdk";

/** Minimum time between two ads before runs. */
const LAUNCH_GAP_MS = 30_000;

let lastRequestAt = Number.NEGATIVE_INFINITY;

const canFly = () => services.virizaOnlineProfile?.canPlay() ?? true;

wrap("startGame", "interstitial-ads", (next) => (request) => {
  const launch = () => {
    countRun();
    return next(request);
  };
  const now = performance.now();
  const isDue = now - lastRequestAt >= LAUNCH_GAP_MS;
  if (!sdk || !canFly() || !isDue || isAdBusy() || run.gameRunning) return launch();
  lastRequestAt = now;
  services.VirizaLoadingScreen?.show("Launching your run...");
  return runAd("start", "launch-run").then(() => {
    services.VirizaLoadingScreen?.hide();
    return canFly() && launch(); // the pilot may have been signed out during the ad
  });
});

let isLeaving = false;

wrap("continueRewardPause", "y8-portal", (next) => () => {
  if (isLeaving) return;
  if (!sdk || isAdBusy() || run.rewardPause?.type !== "level" || isCheckpointPaid()) {
    next();
    return;
  }
  isLeaving = true;
  page.rewardContinueButton.toggleAttribute("disabled", true);
  runAd("next", "sector-cleared").then(() => {
    isLeaving = false;
    page.rewardContinueButton.toggleAttribute("disabled", false);
    next();
  });
});
