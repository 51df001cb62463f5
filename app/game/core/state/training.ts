import { publish } from "../services";
import { progress } from "./progress";
import { run } from "./run";

declare module "../services" {
  interface Services {
    virizaIsTraining(): boolean;
  }
}

/** Whether this is the training run: a new pilot's first runs, until they clear its sector. */
export function isTraining(): boolean {
  return run.tutorialMode && !progress.tutorialComplete;
}

publish("virizaIsTraining", isTraining);
