/** The training: a pilot's first run, which goes on as such until its sector is cleared once. */

import { publish } from "../services";
import { progress } from "./progress";
import { run } from "./run";

declare module "../services" {
  interface Services {
    virizaIsTraining(): boolean;
  }
}

/** Whether this run is the training. */
export function isTraining(): boolean {
  return run.tutorialMode && !progress.tutorialComplete;
}

publish("virizaIsTraining", isTraining);
