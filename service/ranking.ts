/**
 * Reads from an uploaded profile what the leaderboards need. It is stored in columns of the table `profiles`: those
 * that boards are sorted by, and `shown`, a JSON text with everything that is only displayed.
 */

import { pilotLevelFor } from "../app/game/core/state/pilot-level.ts";
import { WAVES_PER_LEVEL } from "../app/game/core/tables/constants.ts";
import { LEVELS } from "../app/game/core/tables/sectors.data.ts";
import { HERO_IDS } from "../app/game/core/tables/ships.data.ts";
import { WEAPON_IDS } from "../app/game/core/tables/weapons.data.ts";
import { dayId, weekId } from "../app/game/core/values/calendar.ts";
import { TITLES } from "../app/game/progression/pilot/achievements.data.ts";
import { fieldsOf, numberOf, Refusal } from "./router.ts";

/** No run reaches more: that would be a thousand points a second for 27 hours. */
export const MAX_POINTS = 100_000_000;
const LAST_SECTOR = LEVELS.length;
const TITLE_IDS = Object.keys(TITLES);

/** The highest value that is possible in each field of a profile. */
const MAX_VALUES = {
  bestScore: MAX_POINTS,
  bestSector: LAST_SECTOR,
  bestWave: WAVES_PER_LEVEL,
  maxSector: LAST_SECTOR,
  runScore: MAX_POINTS,
  runSector: LAST_SECTOR,
  runWave: WAVES_PER_LEVEL,
  dailyChalScore: MAX_POINTS,
  dailyChalSector: LAST_SECTOR,
  endlessWeekScore: MAX_POINTS,
  endlessWeekSector: LAST_SECTOR,
  endlessWeekWaves: 50_000, // a week of countdowns
  classicBestScore: MAX_POINTS,
  classicBestSector: LAST_SECTOR,
  classicBestWave: WAVES_PER_LEVEL,
  bestCombo: 1_000_000,
  pilotXp: 1_000_000_000,
};

/**
 * A run as a board shows it. Sectors and waves count from 1; on the endless board, `wave` is the number of cleared
 * waves.
 */
interface RankedRun {
  score: number;
  sector: number;
  wave: number;
  /** The daily challenge's boss was beaten. */
  cleared?: boolean;
}

const NO_RUN: RankedRun = { score: 0, sector: 0, wave: 0 };

/** What the boards display about a pilot, apart from the name. A new column of the Leaderboard page goes here. */
export interface PilotSummary {
  hero: string;
  weapon: string;
  title: string;
  combo: number;
  pilotLevel: number;
  /** ms since the epoch, by the service's clock. */
  lastSeen: number;
  /** Identifies the last run in the profile, so that each run counts only once. */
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

/**
 * The columns that the boards are sorted by. Days and weeks are named by their first date. Pilots with an empty date,
 * or with 0 as the deepest sector, aren't ranked.
 */
export interface RankingColumns {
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
  /** `PilotSummary` as JSON. Empty if the profile was last uploaded before there were boards. */
  shown: string;
}

/**
 * Computes the columns for a profile. Throws if it has impossible numbers. `before`: the columns of the pilot's last
 * profile.
 */
export function computeRanking(
  profile: object,
  before: Pick<RankingColumns, "week" | "day" | "shown"> | undefined,
  now: number,
): RankingColumns {
  const fields = fieldsOf(profile);
  const readNumber = (name: keyof typeof MAX_VALUES) => {
    const value = Math.floor(numberOf(fields[name]));
    if (value > MAX_VALUES[name])
      throw new Refusal(400, "Your progress was not saved: it has numbers that no run can reach.");
    return Math.max(0, value);
  };
  /** Everybody sees these ids, so they must be the game's own. */
  const readId = (name: string, known: readonly string[]) => known.find((id) => id === fields[name]) ?? "";

  const run: RankedRun = {
    score: readNumber("runScore"),
    sector: readNumber("runSector"),
    wave: readNumber("runWave"),
  };
  const lastRun = `${numberOf(fields.runId)} ${run.score}`;
  const summaryBefore = before?.shown ? (JSON.parse(before.shown) as PilotSummary) : undefined;
  const present = lastRun === summaryBefore?.lastRun ? NO_RUN : run;
  /**
   * The best run of the current day or week. A run that was already in the last profile has counted for the day when it
   * was first uploaded.
   */
  const bestOf = (period: "day" | "week", id: string): RankedRun => {
    const best = summaryBefore && before?.[period] === id ? summaryBefore.runs[period] : NO_RUN;
    return present.score > best.score ? present : best;
  };
  const [day, week] = [dayId(now), weekId(now)];
  const runs: PilotSummary["runs"] = {
    all: { score: readNumber("bestScore"), sector: readNumber("bestSector"), wave: readNumber("bestWave") },
    week: bestOf("week", week),
    day: bestOf("day", day),
    endless: {
      score: readNumber("endlessWeekScore"),
      sector: readNumber("endlessWeekSector"),
      wave: readNumber("endlessWeekWaves"),
    },
    challenge: {
      score: readNumber("dailyChalScore"),
      sector: readNumber("dailyChalSector"),
      wave: 0,
      cleared: fields.dailyChalCleared === true,
    },
    classic: {
      score: readNumber("classicBestScore"),
      sector: readNumber("classicBestSector"),
      wave: readNumber("classicBestWave"),
    },
  };
  const summary: PilotSummary = {
    hero: readId("hero", HERO_IDS),
    weapon: readId("weapon", WEAPON_IDS),
    title: readId("title", TITLE_IDS),
    combo: readNumber("bestCombo"),
    pilotLevel: pilotLevelFor(readNumber("pilotXp")),
    lastSeen: now,
    lastRun,
    runs,
  };
  // Pilots without a score aren't ranked.
  const rankedPeriod = (run: RankedRun, period: string) => (run.score > 0 ? period : "");
  return {
    season_score: runs.all.score,
    deepest_sector: runs.all.score > 0 ? Math.max(1, runs.all.sector, readNumber("maxSector")) : 0,
    week: rankedPeriod(runs.week, week),
    week_score: runs.week.score,
    day: rankedPeriod(runs.day, day),
    day_score: runs.day.score,
    endless_week: rankedPeriod(runs.endless, readId("endlessWeekId", [week])),
    endless_waves: runs.endless.wave,
    endless_score: runs.endless.score,
    challenge_day: rankedPeriod(runs.challenge, readId("dailyChalId", [day])),
    challenge_score: runs.challenge.score,
    classic_score: runs.classic.score,
    shown: JSON.stringify(summary),
  };
}
