/** The pilot at a glance: the texts that the menus show of the record. */

import { define } from "../../core/operations";
import { getPilotLevel, getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { reachedSector } from "../../core/state/unlocks";
import { formatScore, LEVELS } from "../../core/tables";
import { getDailyChallenge, getWeeklyChallenge } from "../../core/values/calendar";

/** A bar between spaces parts a main text from what stands under it. */
export interface MenuHeader {
  /** The deepest sector, and the pilot's level. */
  sector: string;
  bestScore: string;
  loadout: string;
  /** Today's challenge and this week's. */
  goals: string;
}

declare module "../../core/operations" {
  interface Operations {
    /** What the command deck shows of the pilot's record. */
    getMenuHeader(): MenuHeader;
  }
}

define("getMenuHeader", () => {
  const daily = getDailyChallenge();
  const weekly = getWeeklyChallenge();
  const route = run.activeRoute ? ` | ${run.activeRoute.name}` : "";
  return {
    sector: `Sector ${reachedSector()} of ${LEVELS.length} | Pilot level ${getPilotLevel()}`,
    bestScore: formatScore(progress.bestScore),
    loadout: `${getWeapon().name}${route}`,
    goals: `${daily.name} +${daily.reward} | ${weekly.name} +${weekly.reward}`,
  };
});
