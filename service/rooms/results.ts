/** Saves the outcomes of squad runs: the weekly operation, its reward, and the weekly team leaderboards. */
import { weekId } from "../../app/game/core/values/calendar.ts";
import { type Database, deleteRows } from "../database.ts";
import type { Profiles } from "../profiles.ts";
import type { PilotStats, SquadResult } from "./room.ts";

/** Rows of a leaderboard. */
const ROWS = 10;

export class Results {
  constructor(
    readonly database: Database,
    readonly profiles: Profiles,
  ) {}

  /** Saves a result, pays the weekly reward to those who have earned it by this, and returns their account ids. */
  async save({ mode, weeklyBoss, stats }: SquadResult): Promise<string[]> {
    if (!weeklyBoss) {
      // A pilot who flew alone gets no place on the team leaderboard.
      if (stats.length > 1) await this.#saveTeam(mode, stats);
      return [];
    }
    const isWon = weeklyBoss.hull === 0;
    const rewarded: string[] = [];
    for (const { id, score, sectorsCleared, bossHits } of stats) {
      // Winning is the squad's doing, but each pilot needs a counted hit of their own to complete
      // the operation.
      const completed = isWon && bossHits > 0;
      // Each column keeps its own best, so a row can join the score of one run with the wave of
      // another: 700 and wave 3, followed by 900 and wave 1, gives 900 and wave 3. Once set,
      // `completed` stays set. The week is the boss's, even if the run is saved after that week
      // has ended.
      await this.database.query(
        `insert into weekly_results (week, account, score, wave, completed) values ($1, $2, $3, $4, $5)
          on conflict (week, account) do update set
            score = case when excluded.score > weekly_results.score then excluded.score else weekly_results.score end,
            wave = case when excluded.wave > weekly_results.wave then excluded.wave else weekly_results.wave end,
            completed = case when excluded.completed > 0 then 1 else weekly_results.completed end`,
        [weeklyBoss.weekId, id, score, sectorsCleared + 1, Number(completed)],
      );
      const { coins } = weeklyBoss.reward;
      // A result may be saved more than once, so `completed` alone doesn't put a pilot on the
      // list; `reward` must also report a payment.
      if (completed && (await this.profiles.reward(id, weeklyBoss.weekId, coins))) rewarded.push(id);
    }
    return rewarded;
  }

  async #saveTeam(mode: string, stats: PilotStats[]): Promise<void> {
    const score = stats.reduce((sum, pilot) => sum + pilot.score, 0);
    // Sorting the ids gives a squad the same key in whatever order its pilots joined. `map` has
    // made a new array, so `stats` keeps its order for the names.
    const team = stats
      .map(({ id }) => id)
      .sort()
      .join(" ");
    // Names and score change together, and only for a higher score; a tie leaves the earlier run
    // in place.
    await this.database.query(
      `insert into team_scores (week, mode, team, names, score) values ($1, $2, $3, $4, $5)
        on conflict (week, mode, team) do update set names = excluded.names, score = excluded.score
          where excluded.score > team_scores.score`,
      [weekId(), mode, team, JSON.stringify(stats.map(({ name }) => name)), score],
    );
  }

  /** This week's results in the weekly operation, best first. */
  async weekly(): Promise<object[]> {
    const rows = await this.database.query<{ completed: number }>(
      `select username as name, score, wave, completed from weekly_results join accounts on id = account
        where week = $1 order by score desc limit $2`,
      [weekId(), ROWS],
    );
    return rows.map((row) => ({ ...row, completed: row.completed > 0 }));
  }

  /** This week's teams in a mode, best first. */
  async teams(mode: string): Promise<object[]> {
    const rows = await this.database.query<{ names: string; score: number }>(
      "select names, score from team_scores where week = $1 and mode = $2 order by score desc limit $3",
      [weekId(), mode, ROWS],
    );
    return rows.map(({ names, score }) => ({ names: JSON.parse(names), score }));
  }

  async forgetOldWeeks(): Promise<void> {
    // This relies on the ids of earlier weeks sorting before the current one, as '2020-01-06'
    // does.
    await deleteRows(this.database, "weekly_results", "week, account", "week < $1", weekId());
    await deleteRows(this.database, "team_scores", "week, mode, team", "week < $1", weekId());
  }
}
