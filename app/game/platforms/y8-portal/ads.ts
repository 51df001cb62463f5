/**
 * Shows an ad of the portal. The game's sound is paused meanwhile, and an ad that never starts or never ends doesn't
 * block the game.
 */
import { coverPage } from "../../core/browser/dialogs";
import { isPlaying } from "../../core/loop/run-clock";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";
import { resumeAudio } from "../../engine/audio/context";
import { type AdType, sdk } from "./sdk";

/** Timeouts for an ad to start. Rewarded ads may take longer. */
const START_TIMEOUT_MS = 5000;
const REWARD_START_TIMEOUT_MS = 12_000;
/** After this long the game goes on, whatever the portal still shows. */
const MAX_AD_MS = 90_000;
/** Some ads never report that they are done. This long after its end, an ad counts as done. */
const DONE_TIMEOUT_MS = 1500;

export interface AdOutcome {
  /** The player has watched the ad to its end. */
  viewed: boolean;
  status: string;
}

let isBusy = false;

export const isAdBusy = () => isBusy;

/** Switching tabs, for example, would resume the sound during an ad. This pauses it again. */
function keepSoundPaused(): void {
  const context = stage.audioContext;
  if (context?.state === "running") context.suspend();
}

/** Pauses the sound and the controls for an ad. Returns a function that resumes them. Only its first call counts. */
function pauseForAd(): () => void {
  stage.audioContext?.addEventListener("statechange", keepSoundPaused);
  keepSoundPaused();
  const uncoverPage = coverPage();
  let isOver = false;
  return () => {
    if (isOver) return;
    isOver = true;
    stage.audioContext?.removeEventListener("statechange", keepSoundPaused);
    resumeAudio();
    uncoverPage();
  };
}

/** Shows an ad. `onViewed` is called as soon as the player has watched it to its end, to pay the reward. */
export function runAd(type: AdType, name: string, onViewed = () => {}): Promise<AdOutcome> {
  if (!sdk || isBusy) return Promise.resolve({ viewed: false, status: sdk ? "busy" : "unavailable" });
  const portal = sdk;
  isBusy = true;
  return new Promise((resolve) => {
    let viewed = false;
    let hasEnded = false;
    let resumeGame = () => {};
    function end(status: string): void {
      // Runs again for an ad that started after its timeout.
      clearTimeout(timer);
      resumeGame();
      if (hasEnded) return;
      hasEnded = true;
      isBusy = false;
      resolve({ viewed, status });
    }
    let timer = setTimeout(end, type === "reward" ? REWARD_START_TIMEOUT_MS : START_TIMEOUT_MS, "not-started");
    const ad = {
      type,
      name,
      beforeAd() {
        clearTimeout(timer);
        timer = setTimeout(end, MAX_AD_MS, "timeout");
        resumeGame = pauseForAd();
        if (isPlaying()) ops.toggleMenu(); // the ad started late, during a run: pause it
      },
      afterAd() {
        resumeGame();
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
