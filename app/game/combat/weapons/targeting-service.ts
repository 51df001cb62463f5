/** Target choice under its public name, for the screens and the console. */
import { publish } from "../../core/services";
import { changeShooting, shooting } from "../../core/state/settings";
import { lastShot } from "./last-shot";
import { releaseCharge, startCharge } from "./rail-charge";
import { incomingMap } from "./target-choice";
import { priorityBonus } from "./target-score";

const targeting = {
  version: "1.3.1",
  state: lastShot,
  prefs: shooting,
  incomingMap,
  setAim: (mode: string) => changeShooting({ aim: mode === "manual" ? "manual" : "auto" }),
  priorityBonus,
  startCharge,
  releaseCharge,
};

declare module "../../core/services" {
  interface Services {
    virizaTargetingV2: typeof targeting;
  }
}

publish("virizaTargetingV2", targeting);
