/** Target choice under its public name, for the screens and the console. */
import { publish } from "../core/services";
import { lastShot } from "./last-shot";
import { releaseCharge, startCharge } from "./rail-charge";
import { setAim, shootingPrefs } from "./shooting-prefs";
import { incomingMap } from "./target-choice";
import { priorityBonus } from "./target-score";

/**
 * Gathers target state, preferences and functions from several modules into one published object;
 * `prefs` is the live object, so changes through `setAim` show here at once.
 */
const targeting = {
  version: "1.3.1",
  state: lastShot,
  prefs: shootingPrefs,
  incomingMap,
  setAim,
  priorityBonus,
  startCharge,
  releaseCharge,
};

declare module "../core/services" {
  interface Services {
    /**
     * Taken from the object itself, so the declared type follows its members.
     */
    virizaTargetingV2: typeof targeting;
  }
}

publish("virizaTargetingV2", targeting);
