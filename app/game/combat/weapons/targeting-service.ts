/** Publishes the targeting functions for the controls, the UI and the console. */
import { publish } from "../../core/services";
import { changeShooting, shooting } from "../../core/state/settings";
import { priorityBonus } from "../threats/target-score";
import { releaseCharge, startCharge } from "./charged-shot";
import { gunState } from "./gun-state";
import { incomingMap } from "./target-choice";

/**
 * `incomingMap` hands out one shared map that the next call clears and refills, so callers should
 * read it at once and not keep it.
 */
const targeting = {
  version: "1.3.1",
  state: gunState,
  prefs: shooting,
  incomingMap,
  // Anything but the exact word "manual" selects "auto", so an unknown mode never reaches the
  // settings.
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
