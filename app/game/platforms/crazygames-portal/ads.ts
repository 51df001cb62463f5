/** Shows an ad of the portal. An ad that never starts or never ends doesn't block the game. */
import { coverPage } from "../../core/browser/dialogs";
import { tabStorageGet, tabStorageSet } from "../../core/browser/storage";
import { isPlaying } from "../../core/loop/run-clock";
import { ops } from "../../core/operations";
import { muteForAd } from "./portal-sound";
import { type AdCallbacks, callSdk, log, portal } from "./sdk";

/** Stored for this tab: "1" if there are ads here, "0" if not. */
const KNOWN_KEY = "kalvionAds";

/** Timeouts for an ad to start and to end, in ms. */
const START_TIMEOUT_MS = 12_000;
const MAX_AD_MS = 90_000;

const CODES_WITHOUT_ADS = ["adsDisabledBasicLaunch", "adblock"];
const CODES_WITH_ADS = ["unfilled", "adCooldown", "started"];

interface AdResult {
  /** The player has watched the ad to its end. */
  ok: boolean;
  code: string;
}

const { state } = portal;

/** Restores what this tab already knew before a reload. */
export function restoreAdAvailability(): void {
  const stored = tabStorageGet(KNOWN_KEY);
  if (stored !== null) state.adsWork = stored === "1";
}

function noteAdAvailability(code: string): void {
  if (CODES_WITHOUT_ADS.includes(code)) state.adsWork = false;
  if (CODES_WITH_ADS.includes(code)) state.adsWork = true;
  if (state.adsWork !== undefined) tabStorageSet(KNOWN_KEY, state.adsWork ? "1" : "0");
}

/** Shows an ad. `onWatched` is called when the player has watched it to its end, even if that is after its timeout. */
export function playAd(type: "midgame" | "rewarded", onWatched = () => {}): Promise<AdResult> {
  if (!portal.ready || state.adBusy) return Promise.resolve({ ok: false, code: "busy" });
  state.adBusy = true;
  return new Promise((resolve) => {
    let hasEnded = false;
    let uncoverPage = () => {};
    function end(ok: boolean, code: string): void {
      // Runs again for an ad that ends after its timeout.
      muteForAd(false);
      uncoverPage();
      clearTimeout(timer);
      if (hasEnded) return;
      hasEnded = true;
      state.adBusy = false;
      log(ok ? `ad ${type} finished` : `ad ${type} error ${code}`);
      resolve({ ok, code });
    }
    let timer = setTimeout(end, START_TIMEOUT_MS, false, "timeout");
    const callbacks: AdCallbacks = {
      adStarted() {
        clearTimeout(timer);
        timer = setTimeout(end, MAX_AD_MS, false, "timeout");
        state.lastAdAt = Date.now();
        muteForAd(true);
        uncoverPage = coverPage();
        if (isPlaying()) ops.toggleMenu(); // the ad started late, during a run: pause it
        noteAdAvailability("started");
        log(`ad ${type} started`);
      },
      adFinished() {
        end(true, "finished");
        onWatched();
      },
      adError(error) {
        const code = error?.code || "other";
        noteAdAvailability(code);
        end(false, code);
      },
    };
    callSdk(
      (sdk) => sdk.ad.requestAd(type, callbacks),
      () => end(false, "other"),
    );
  });
}
