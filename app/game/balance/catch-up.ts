/** Help for a pilot who has failed at the present sector. */
import { progress } from "../core/progress";
import { run } from "../core/run";
import { type Assist, assistFor, NO_HELP, safeSectorOf } from "./curves";

declare module "../core/progress" {
  interface ProgressRecord {
    /** Failed attempts by sector, counted from 1. */
    sectorFailures?: Record<string, number>;
  }
}

export function sectorFailures(sector: number): number {
  const failures = progress.sectorFailures?.[safeSectorOf(sector)];
  return typeof failures === "number" ? Math.max(0, failures) : 0; // a stored record may hold anything
}

/** The help that holds now; the training needs none. */
export function currentAssist(): Assist {
  return run.tutorialMode ? NO_HELP : assistFor(sectorFailures(run.levelIndex + 1));
}
