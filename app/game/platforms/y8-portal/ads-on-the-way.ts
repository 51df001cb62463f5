/** Ads on the way: before a run begins, and when a cleared sector is left. The portal decides how many of them it shows. */

import { page } from "../../core/browser/page-elements";
import { wrap } from "../../core/operations";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { isAdUnderWay, runAd } from "./ad-break";
import { sdk } from "./kit";
import { isCheckpointPaid, noteLaunch } from "./rewards";

/** Between two launches that ask for an ad. */
const LAUNCH_GAP_MS = 30_000;

let askedAt = Number.NEGATIVE_INFINITY;

const mayFly = () => services.virizaOnlineProfile?.canPlay() ?? true;

wrap("startGame", "ads-on-the-way", (next) => (request) => {
  const launch = () => {
    noteLaunch();
    return next(request);
  };
  const now = performance.now();
  const isDue = now - askedAt >= LAUNCH_GAP_MS;
  if (!sdk || !mayFly() || !isDue || isAdUnderWay() || run.gameRunning) return launch();
  askedAt = now;
  services.VirizaLoadingScreen?.show("Launching your run...");
  return runAd("start", "launch-run").then(() => {
    services.VirizaLoadingScreen?.hide();
    return mayFly() && launch(); // whoever has been signed out under the ad starts nothing
  });
});

let isLeaving = false;

wrap("continueRewardPause", "y8-portal", (next) => () => {
  if (isLeaving) return;
  if (!sdk || isAdUnderWay() || run.rewardPause?.type !== "level" || isCheckpointPaid()) {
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
