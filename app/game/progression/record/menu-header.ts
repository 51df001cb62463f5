/** The pilot's key figures, as texts at the top of the menu. */

import { define, ops } from "../../core/operations";
import { getPilotLevel, getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { reachedSector } from "../../core/state/unlocks";
import { formatScore, LEVELS } from "../../core/tables";
import { getDailyChallenge, getWeeklyChallenge } from "../../core/values/calendar";

/** In each text, " | " separates the main line from the smaller one below it. */
interface MenuHeader {
  /** The deepest sector reached, and the pilot's level. */
  sector: string;
  bestScore: string;
  loadout: string;
  /** The challenges of the day and of the week. */
  goals: string;
}

declare module "../../core/operations" {
  interface Operations {
    getMenuHeader(): MenuHeader;
  }
}

/** The route of this run or, between runs, of the next one. */
export const currentRoute = () => (run.gameRunning ? run.activeRoute : ops.getRunStart().route);

define("getMenuHeader", () => {
  const daily = getDailyChallenge();
  const weekly = getWeeklyChallenge();
  const route = currentRoute();
  return {
    sector: `Sector ${reachedSector()} of ${LEVELS.length} | Pilot level ${getPilotLevel()}`,
    bestScore: formatScore(progress.bestScore),
    loadout: getWeapon().name + (route ? ` | ${route.name}` : ""),
    goals: `${daily.name} +${daily.reward} | ${weekly.name} +${weekly.reward}`,
  };
});
