/**
 * Shows an ad of the portal. The game's sound is paused meanwhile, and an ad that never starts or never ends doesn't
 * block the game.
 */
import { coverPage } from "../../core/browser/dialogs";
import { isPlaying } from "../../core/loop/run-clock";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";
import { type AdType, sdk } from "./sdk";

/** Timeouts for an ad to start. Rewarded ads may take longer. */
const START_TIMEOUT_MS = 5000;
const REWARD_START_TIMEOUT_MS = 12_000;
/** After this long the game goes on, whatever the portal still shows. */
const MAX_AD_MS = 90_000;
/** Some ads never report that they are done. Wait this long for it. */
const DONE_TIMEOUT_MS = 1500;

export interface AdOutcome {
  /** The player has watched the ad to its end. */
  viewed: boolean;
  status: string;
}

let isBusy = false;
/** An ad is showing. */
let isShowing = false;

export const isAdBusy = () => isBusy;

/** Switching tabs, for example, would resume the sound during an ad. This pauses it again. */
function keepSoundPaused(): void {
  const context = stage.audioContext;
  if (isShowing && context?.state === "running") context.suspend();
}

function pauseSound(): void {
  isShowing = true;
  stage.audioContext?.addEventListener("statechange", keepSoundPaused);
  keepSoundPaused();
}

function resumeSound(): void {
  isShowing = false;
  const context = stage.audioContext;
  context?.removeEventListener("statechange", keepSoundPaused);
  if (context?.state === "suspended") context.resume().catch(() => {});
}

/** Shows an ad. `onViewed` is called as soon as the player has watched it to its end, to pay the reward. */
export function runAd(type: AdType, name: string, onViewed = () => {}): Promise<AdOutcome> {
  if (!sdk || isBusy) return Promise.resolve({ viewed: false, status: sdk ? "busy" : "unavailable" });
  const portal = sdk;
  isBusy = true;
  return new Promise((resolve) => {
    let viewed = false;
    let hasStarted = false;
    let hasEnded = false;
    let uncoverPage = () => {};
    function end(status: string): void {
      uncoverPage(); // runs again for an ad that ends after its timeout
      if (hasEnded) return;
      hasEnded = true;
      clearTimeout(startTimer);
      clearTimeout(endTimer);
      isBusy = false;
      if (!hasStarted || status === "timeout") resumeSound();
      resolve({ viewed, status });
    }
    const startTimer = setTimeout(end, type === "reward" ? REWARD_START_TIMEOUT_MS : START_TIMEOUT_MS, "not-started");
    const endTimer = setTimeout(end, MAX_AD_MS, "timeout");
    const ad = {
      type,
      name,
      beforeAd() {
        clearTimeout(startTimer);
        hasStarted = true;
        pauseSound();
        uncoverPage = coverPage();
        if (isPlaying()) ops.toggleMenu(); // the ad started late, during a run: pause it
      },
      afterAd() {
        resumeSound();
        uncoverPage();
        setTimeout(() => end(viewed ? "viewed" : "dismissed"), DONE_TIMEOUT_MS);
      },
      beforeReward: (show: () => void) => show(),
      adDismissed() {},
      adViewed() {
        if (viewed) return;
        viewed = true;
        onViewed();
      },
      adBreakDone: (result?: { breakStatus?: string }) => end(result?.breakStatus || "done"),
    };
    Promise.resolve()
      .then(() => portal.showAd(ad))
      .catch(() => end("error"));
  });
}
