/** Measures how long the service takes to read a leaderboard with 100,000 pilots. */
import { Accounts } from "../../service/accounts.ts";
import { type BoardId, Boards } from "../../service/boards.ts";
import { openDatabase } from "../../service/database.ts";
import { Profiles } from "../../service/profiles.ts";

const PILOTS = 100_000;
/**
 * Odd, so the sorted times have one middle element.
 */
const TIMES = 21;
const BOARDS: BoardId[] = ["all", "week", "day", "sector", "endless", "challenge", "classic"];

/** The median time of the slowest board in ms, for a pilot in the middle of the ranking. */
export async function boardTime(dataDir: string): Promise<number> {
  const database = await openDatabase({ dataDir });
  const { user } = await new Accounts(database).signUp({ guest_key: "bench" });
  const now = new Date();
  // Taken before the next line, which moves `now` itself back to Monday.
  const day = now.toISOString().slice(0, 10);
  // Sunday is day 0, so adding 6 modulo 7 counts the days since Monday: Wednesday gives (3 + 6) %
  // 7 = 2, Sunday gives 6.
  now.setUTCDate(now.getUTCDate() - ((now.getUTCDay() + 6) % 7));
  const middle = PILOTS / 2;
  const profile = {
    ...{ runId: 1, runScore: middle, runSector: 3, bestScore: middle, bestSector: 25, classicBestScore: middle },
    ...{ dailyChalId: day, dailyChalScore: middle },
    ...{ endlessWeekId: now.toISOString().slice(0, 10), endlessWeekWaves: 100, endlessWeekScore: middle },
  };
  await new Profiles(database).save(user.id, profile, 0, { sessionId: "", number: 0 });

  // Adds copies of the pilot with scores below and above.
  const numbers = `with recursive numbers (n) as (select 1 union all select n + 1 from numbers where n < ${PILOTS})`;
  // The modulus is a prime above PILOTS, so ids stay unique but don't follow the scores: n = 1
  // gives 7919, n = 127 gives 5710.
  await database.query(`${numbers} insert into accounts (id, username, token_at, seen_at)
    select 'bench-' || (n * 7919 % 1000003), 'Bench ' || n, 0, 0 from numbers`);
  const same = "revision, week, day, endless_week, challenge_day, shown, uploads, profile";
  // The `where` leaves one profile to join, so each number yields one row. The columns in `same`
  // are copied from it, which keeps the copies in the pilot's own day and weeks.
  await database.query(
    `${numbers} insert into profiles (account, season_score, deepest_sector, week_score, day_score,
        endless_waves, endless_score, challenge_score, classic_score, ${same})
      select 'bench-' || (n * 7919 % 1000003), n, 1 + n % 51, n, n, n % 200, n, n, n, ${same} from numbers, profiles
      where account = $1`,
    [user.id],
  );

  const boards = new Boards(database, () => new Set(), 0); // 0: without a cache
  let slowest = 0;
  for (const board of BOARDS) {
    const times = [];
    for (let time = 0; time < TIMES; time++) {
      const start = performance.now();
      const { total, me } = await boards.read(board, user.id);
      times.push(performance.now() - start);
      // The copies and the pilot make 100,001, so a smaller total means that rows are missing from
      // the board and its time would be too good.
      if (total <= PILOTS || !(me && me.rank > 100)) throw new Error(`The board "${board}" lacks pilots.`);
    }
    // With 21 times, index 21 >> 1 = 10 is the median, so a single slow read doesn't count.
    slowest = Math.max(slowest, times.sort((a, b) => a - b)[TIMES >> 1] ?? 0);
  }
  await database.close();
  return slowest;
}
