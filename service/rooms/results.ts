/** What squads leave behind: the week's results, the teams' board, and the weekly reward. */
import { weekId } from "../../app/game/core/values/calendar.ts";
import type { Database } from "../database.ts";
import type { Profiles } from "../profiles.ts";
import type { Result, Tally } from "./room.ts";

/** Rows that a board shows. */
const ROWS = 10;

export class Results {
  constructor(
    readonly database: Database,
    readonly profiles: Profiles,
  ) {}

  /** Writes a result down. Gives the accounts that have earned this week's reward by it. */
  async keep({ mode, operation, tallies }: Result): Promise<string[]> {
    if (!operation) {
      if (tallies.length > 1) await this.#keepTeam(mode, tallies);
      return [];
    }
    const isWon = operation.hull === 0;
    const rewarded: string[] = [];
    for (const { id, score, sectors, hits } of tallies) {
      const completed = isWon && hits > 0;
      await this.database.query(
        `insert into weekly_results (week, account, score, wave, completed) values ($1, $2, $3, $4, $5)
          on conflict (week, account) do update set
            score = case when excluded.score > weekly_results.score then excluded.score else weekly_results.score end,
            wave = case when excluded.wave > weekly_results.wave then excluded.wave else weekly_results.wave end,
            completed = case when excluded.completed > 0 then 1 else weekly_results.completed end`,
        [operation.weekId, id, score, sectors + 1, Number(completed)],
      );
      const { coins } = operation.reward;
      if (completed && (await this.profiles.reward(id, operation.weekId, coins))) rewarded.push(id);
    }
    return rewarded;
  }

  async #keepTeam(mode: string, tallies: Tally[]): Promise<void> {
    const score = tallies.reduce((sum, tally) => sum + tally.score, 0);
    const team = tallies
      .map(({ id }) => id)
      .sort()
      .join(" ");
    await this.database.query(
      `insert into team_scores (week, mode, team, names, score) values ($1, $2, $3, $4, $5)
        on conflict (week, mode, team) do update set names = excluded.names, score = excluded.score
          where excluded.score > team_scores.score`,
      [weekId(), mode, team, JSON.stringify(tallies.map(({ name }) => name)), score],
    );
  }

  /** The week's operation, the best first. */
  async weekly(): Promise<object[]> {
    const rows = await this.database.query<{ completed: number }>(
      `select username as name, score, wave, completed from weekly_results join accounts on id = account
        where week = $1 order by score desc limit $2`,
      [weekId(), ROWS],
    );
    return rows.map((row) => ({ ...row, completed: row.completed > 0 }));
  }

  /** This week's teams in a mode, the best first. */
  async teams(mode: string): Promise<object[]> {
    const rows = await this.database.query<{ names: string; score: number }>(
      "select names, score from team_scores where week = $1 and mode = $2 order by score desc limit $3",
      [weekId(), mode, ROWS],
    );
    return rows.map(({ names, score }) => ({ names: JSON.parse(names), score }));
  }

  /** Last week's boards are shown no more. */
  async forgetOldWeeks(): Promise<void> {
    for (const table of ["weekly_results", "team_scores"]) {
      await this.database.query(`delete from ${table} where week < $1`, [weekId()]);
    }
  }
}
