/**
 * Makes a sector easier after the pilot has failed at it twice. Only in the campaign: daily and endless runs are the
 * same for every pilot.
 */

import { speak } from "../../core/browser/speak";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { type Assist, assistFor, NO_HELP, safeSectorOf } from "./curves";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Failed attempts by sector. Sectors count from 1. */
    sectorFailures?: Record<string, number>;
  }
}

export function sectorFailures(sector: number): number {
  const failures = progress.sectorFailures?.[safeSectorOf(sector)];
  return typeof failures === "number" ? Math.max(0, failures) : 0; // the stored record may be damaged
}

/** The help for a sector, by default the current one. Training, daily and endless runs get none. */
export function currentAssist(sector = run.levelIndex + 1): Assist {
  return run.tutorialMode || run.mode ? NO_HELP : assistFor(sectorFailures(sector));
}

/** By how many percent a factor below 1 reduces a value: 0.85 gives 15. */
export const percentOff = (factor: number) => Math.round(100 * (1 - factor));

// At the actual end: a run that was rescued has not failed.
on("runEnded", () => {
  const isLost = run.playerHealth <= 0 || run.carrierIntegrity <= 0;
  if (!isLost || run.tutorialMode || run.mode) return;
  const sector = run.levelIndex + 1;
  progress.sectorFailures = { ...progress.sectorFailures, [sector]: sectorFailures(sector) + 1 };
  ops.saveProgress();
});

export function clearSectorFailures(): void {
  if (run.mode) return;
  const { [run.levelIndex + 1]: _done, ...others } = progress.sectorFailures ?? {};
  progress.sectorFailures = others;
}

const NOTICE_MS = 6000;

/** Tells the pilot how much easier the sector has become. */
function showAssistNotice(): void {
  const { level, health, damage } = currentAssist();
  if (level === 0) return;
  const attempts = sectorFailures(run.levelIndex + 1);
  const text =
    `Reinforcements: after ${attempts} attempts, this sector's enemies are ${percentOff(health)}% weaker ` +
    `and you take ${percentOff(damage)}% less damage.`;
  speak(text, NOTICE_MS);
  ops.showBanner({ id: "reinforcements", about: "run", title: `Attempt ${attempts + 1}`, text, ms: NOTICE_MS });
}

on("runStarted", showAssistNotice, { order: "last" });
on("sectorStarted", showAssistNotice);
