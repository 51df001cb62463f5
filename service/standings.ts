/** What a pilot's place on the boards depends on: columns of the profile's row, written in the same statement. */

import { pilotLevelFor } from "../app/game/core/state/pilot-level.ts";
import { WAVES_PER_LEVEL } from "../app/game/core/tables/constants.ts";
import { LEVELS } from "../app/game/core/tables/sectors.data.ts";
import { dayId, weekId } from "../app/game/core/values/calendar.ts";
import { fieldsOf, numberOf, Refusal, textOf } from "./router.ts";

/** A thousand points a second, for a day and a night. */
export const MOST_POINTS = 100_000_000;
const LAST_SECTOR = LEVELS.length;

/** By field of the profile: more than this no run can reach. */
const LIMITS = {
  bestScore: MOST_POINTS,
  bestSector: LAST_SECTOR,
  bestWave: WAVES_PER_LEVEL,
  maxSector: LAST_SECTOR,
  runScore: MOST_POINTS,
  runSector: LAST_SECTOR,
  runWave: WAVES_PER_LEVEL,
  dailyChalScore: MOST_POINTS,
  dailyChalSector: LAST_SECTOR,
  endlessWeekScore: MOST_POINTS,
  endlessWeekSector: LAST_SECTOR,
  endlessWeekWaves: 50_000, // a week of countdowns
  classicBestScore: MOST_POINTS,
  classicBestSector: LAST_SECTOR,
  classicBestWave: WAVES_PER_LEVEL,
  bestCombo: 1_000_000,
  pilotXp: 1_000_000_000,
};

/** A run as a board shows it. Sectors and waves count from 1; on the endless board the waves are those cleared. */
interface RankedRun {
  score: number;
  sector: number;
  wave: number;
  /** The daily challenge's boss was beaten. */
  cleared?: boolean;
}

const NO_RUN: RankedRun = { score: 0, sector: 0, wave: 0 };

/** What the boards show of a pilot beside the name. */
export interface Shown {
  hero: string;
  weapon: string;
  title: string;
  combo: number;
  pilotLevel: number;
  /** ms since the epoch, on the service's clock. */
  lastSeen: number;
  /** The run that the profile told of last. */
  lastRun: string;
  runs: {
    all: RankedRun;
    week: RankedRun;
    day: RankedRun;
    endless: RankedRun;
    challenge: RankedRun;
    classic: RankedRun;
  };
}

/** The columns. Days and weeks are named by their first date; an empty one, or a 0 for the deepest sector, has no place. */
export interface Standing {
  season_score: number;
  deepest_sector: number;
  week: string;
  week_score: number;
  day: string;
  day_score: number;
  endless_week: string;
  endless_waves: number;
  endless_score: number;
  challenge_day: string;
  challenge_score: number;
  classic_score: number;
  /** `Shown` as JSON; empty beside a profile that is older than the boards. */
  shown: string;
}

/** Refuses a profile with numbers that no run can reach. `before` is what stood beside the pilot's last one. */
export function standingOf(profile: object, before: Standing | undefined, now: number): Standing {
  const fields = fieldsOf(profile);
  const figure = (name: keyof typeof LIMITS) => {
    const value = Math.floor(numberOf(fields[name]));
    if (value > LIMITS[name])
      throw new Refusal(400, "Your progress was not saved: it has numbers that no run can reach.");
    return Math.max(0, value);
  };
  const word = (name: string) => textOf(fields[name]).slice(0, 40);

  const run: RankedRun = { score: figure("runScore"), sector: figure("runSector"), wave: figure("runWave") };
  const lastRun = `${numberOf(fields.runId)} ${run.score}`;
  const shownBefore = before?.shown ? (JSON.parse(before.shown) as Shown) : undefined;
  const present = lastRun === shownBefore?.lastRun ? NO_RUN : run;
  /** The best run of a day or a week. One that was told of before counts for the time when that was. */
  const bestOf = (period: "day" | "week", id: string): RankedRun => {
    const best = shownBefore && before?.[period] === id ? shownBefore.runs[period] : NO_RUN;
    return present.score > best.score ? present : best;
  };
  const [day, week] = [dayId(now), weekId(now)];
  const runs: Shown["runs"] = {
    all: { score: figure("bestScore"), sector: figure("bestSector"), wave: figure("bestWave") },
    week: bestOf("week", week),
    day: bestOf("day", day),
    endless: {
      score: figure("endlessWeekScore"),
      sector: figure("endlessWeekSector"),
      wave: figure("endlessWeekWaves"),
    },
    challenge: {
      score: figure("dailyChalScore"),
      sector: figure("dailyChalSector"),
      wave: 0,
      cleared: fields.dailyChalCleared === true,
    },
    classic: {
      score: figure("classicBestScore"),
      sector: figure("classicBestSector"),
      wave: figure("classicBestWave"),
    },
  };
  const shown: Shown = {
    hero: word("hero"),
    weapon: word("weapon"),
    title: word("title"),
    combo: figure("bestCombo"),
    pilotLevel: pilotLevelFor(figure("pilotXp")),
    lastSeen: now,
    lastRun,
    runs,
  };
  // Who has no score in something has no place there.
  const placed = (run: RankedRun, period: string) => (run.score > 0 ? period : "");
  return {
    season_score: runs.all.score,
    deepest_sector: runs.all.score > 0 ? Math.max(1, runs.all.sector, figure("maxSector")) : 0,
    week: placed(runs.week, week),
    week_score: runs.week.score,
    day: placed(runs.day, day),
    day_score: runs.day.score,
    endless_week: placed(runs.endless, word("endlessWeekId")),
    endless_waves: runs.endless.wave,
    endless_score: runs.endless.score,
    challenge_day: placed(runs.challenge, word("dailyChalId")),
    challenge_score: runs.challenge.score,
    classic_score: runs.classic.score,
    shown: JSON.stringify(shown),
  };
}
