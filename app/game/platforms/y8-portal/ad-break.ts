/** Asks the portal for an ad and tells how it ended. The sound waits meanwhile, and no ad holds the game up. */
import { setDialogsAside } from "../../core/browser/dialogs";
import { isPlaying } from "../../core/loop/run-clock";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";
import { type AdType, sdk } from "./kit";

/** An ad has so many ms to start; one that is asked for may take longer. */
const START_MS = 5000;
const REWARD_START_MS = 12_000;
/** The game goes on after so many ms, whatever is still on the screen. */
const LONGEST_MS = 90_000;
/** Some breaks never say that they are done. */
const DONE_MS = 1500;

export interface AdOutcome {
  /** The ad was seen to its end. */
  viewed: boolean;
  status: string;
}

let isBusy = false;
/** An ad is on the screen. */
let isOn = false;

export const isAdUnderWay = () => isBusy;

/** Whatever wakes the sound while an ad is on, such as a look at another tab, puts it to sleep again. */
function holdSilence(): void {
  const context = stage.audioContext;
  if (isOn && context?.state === "running") context.suspend();
}

function pauseSound(): void {
  isOn = true;
  stage.audioContext?.addEventListener("statechange", holdSilence);
  holdSilence();
}

function resumeSound(): void {
  isOn = false;
  const context = stage.audioContext;
  context?.removeEventListener("statechange", holdSilence);
  if (context?.state === "suspended") context.resume().catch(() => {});
}

/** `onViewed` pays for the ad, at the moment that it was seen to its end. */
export function runAd(type: AdType, name: string, onViewed = () => {}): Promise<AdOutcome> {
  if (!sdk || isBusy) return Promise.resolve({ viewed: false, status: sdk ? "busy" : "unavailable" });
  const kit = sdk;
  isBusy = true;
  return new Promise((resolve) => {
    let viewed = false;
    let hasStarted = false;
    let isOver = false;
    let bringBack = () => {};
    function end(status: string): void {
      bringBack(); // also after one that came too late
      if (isOver) return;
      isOver = true;
      clearTimeout(startTimer);
      clearTimeout(endTimer);
      isBusy = false;
      if (!hasStarted || status === "timeout") resumeSound();
      resolve({ viewed, status });
    }
    const startTimer = setTimeout(end, type === "reward" ? REWARD_START_MS : START_MS, "not-started");
    const endTimer = setTimeout(end, LONGEST_MS, "timeout");
    const ad = {
      type,
      name,
      beforeAd() {
        clearTimeout(startTimer);
        hasStarted = true;
        pauseSound();
        bringBack = setDialogsAside();
        if (isPlaying()) ops.toggleMenu(); // it has come late, and nobody could fly under it
      },
      afterAd() {
        resumeSound();
        bringBack();
        setTimeout(() => end(viewed ? "viewed" : "dismissed"), DONE_MS);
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
      .then(() => kit.showAd(ad))
      .catch(() => end("error"));
  });
}
