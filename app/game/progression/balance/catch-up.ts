/**
 * Help for a pilot who has failed at the present sector: attempts are counted, and from the second on it gets easier.
 * Only the campaign has it: daily and endless runs are the same for every pilot.
 */

import { speak } from "../../core/browser/spoken";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { type Assist, assistFor, NO_HELP, safeSectorOf } from "./curves";

declare module "../../core/state/progress" {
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
  return run.tutorialMode || run.mode ? NO_HELP : assistFor(sectorFailures(run.levelIndex + 1));
}

/** How much a factor takes off, in whole percent. */
export const percentOff = (factor: number) => Math.round(100 * (1 - factor));

// Afterwards: a run that somebody has saved is none that failed.
on("runEnded", () => {
  const isLost = run.playerHealth <= 0 || run.carrierIntegrity <= 0;
  if (!isLost || run.tutorialMode || run.mode) return;
  const sector = run.levelIndex + 1;
  progress.sectorFailures = { ...progress.sectorFailures, [sector]: sectorFailures(sector) + 1 };
  ops.saveProgress();
});

export function forgetDefeats(): void {
  if (run.mode) return;
  const { [run.levelIndex + 1]: _done, ...others } = progress.sectorFailures ?? {};
  progress.sectorFailures = others;
}

const NOTICE_MS = 6000;

/** The pilot is told that help is on the way, and how much. */
function announceAssist(): void {
  const { level, health, damage } = currentAssist();
  if (level === 0) return;
  const attempts = sectorFailures(run.levelIndex + 1);
  const text =
    `Reinforcements: after ${attempts} attempts, this sector's enemies are ${percentOff(health)}% weaker ` +
    `and you take ${percentOff(damage)}% less damage.`;
  speak(text, NOTICE_MS);
  ops.showBanner({ id: "reinforcements", about: "run", title: `Attempt ${attempts + 1}`, text, ms: NOTICE_MS });
}

on("runStarted", () => {
  announceAssist();
});
on("sectorStarted", announceAssist);
