/** Asks the portal for an ad and tells how it ended. No ad holds the game up, whether it never starts or never ends. */
import { setDialogsAside } from "../../core/browser/dialogs";
import { tabStorageGet, tabStorageSet } from "../../core/browser/storage";
import { isPlaying } from "../../core/loop/run-clock";
import { ops } from "../../core/operations";
import { type AdCallbacks, log, portal, tell } from "./kit";
import { muteForAd } from "./portal-sound";

/** "1" or "0" in this tab, once an ad was asked for: whether ads are served here. */
const KNOWN_KEY = "kalvionAds";

/** An ad has so many ms to start, and so many to end. */
const START_MS = 12_000;
const LONGEST_MS = 90_000;

const OFF = ["adsDisabledBasicLaunch", "adblock"];
const ON = ["unfilled", "adCooldown", "started"];

export interface AdResult {
  /** The ad was seen to its end. */
  ok: boolean;
  code: string;
}

const { state } = portal;

/** A reload keeps what this tab has learnt. */
export function recallAds(): void {
  const known = tabStorageGet(KNOWN_KEY);
  if (known !== null) state.adsWork = known === "1";
}

function learn(code: string): void {
  if (OFF.includes(code)) state.adsWork = false;
  if (ON.includes(code)) state.adsWork = true;
  if (state.adsWork !== undefined) tabStorageSet(KNOWN_KEY, state.adsWork ? "1" : "0");
}

export function playAd(type: "midgame" | "rewarded"): Promise<AdResult> {
  if (!portal.ready || state.adBusy) return Promise.resolve({ ok: false, code: "busy" });
  state.adBusy = true;
  return new Promise((resolve) => {
    let isOver = false;
    let bringBack = () => {};
    function end(ok: boolean, code: string): void {
      // Also after one that came too late.
      muteForAd(false);
      bringBack();
      clearTimeout(timer);
      if (isOver) return;
      isOver = true;
      state.adBusy = false;
      log(ok ? `ad ${type} finished` : `ad ${type} error ${code}`);
      resolve({ ok, code });
    }
    let timer = setTimeout(end, START_MS, false, "timeout");
    const callbacks: AdCallbacks = {
      adStarted() {
        clearTimeout(timer);
        timer = setTimeout(end, LONGEST_MS, false, "timeout");
        state.lastAdAt = Date.now();
        muteForAd(true);
        bringBack = setDialogsAside();
        if (isPlaying()) ops.toggleMenu(); // it has come late, and nobody could fly under it
        learn("started");
        log(`ad ${type} started`);
      },
      adFinished: () => end(true, "finished"),
      adError(error) {
        const code = error?.code || "other";
        learn(code);
        end(false, code);
      },
    };
    tell(
      (kit) => kit.ad.requestAd(type, callbacks),
      () => end(false, "other"),
    );
  });
}
