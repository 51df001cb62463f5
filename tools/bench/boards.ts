/** Measures how long the service takes to return a leaderboard with 100,000 pilots. */
import { openDatabase } from "../../service/database.ts";

const PILOTS = 100_000;
const TIMES = 21;
const BOARDS = ["all", "week", "day", "sector", "endless", "challenge", "classic"];

/** Adds copies of a pilot with scores below and above the pilot's own. */
async function addPilots(dataDir: string, pilot: string): Promise<void> {
  const { query, close } = await openDatabase({ dataDir });
  const numbers = `with recursive numbers (n) as (select 1 union all select n + 1 from numbers where n < ${PILOTS})`;
  await query(`${numbers} insert into accounts (id, username, token_at, seen_at)
    select 'bench-' || (n * 7919 % 1000003), 'Bench ' || n, 0, 0 from numbers`);
  const same = "revision, week, day, endless_week, challenge_day, shown, uploads, profile";
  const copy = `${numbers} insert into profiles (account, season_score, deepest_sector, week_score, day_score,
      endless_waves, endless_score, challenge_score, classic_score, ${same})
    select 'bench-' || (n * 7919 % 1000003), n, 1 + n % 51, n, n, n % 200, n, n, n, ${same} from numbers, profiles
    where account = $1`;
  await query(copy, [pilot]);
  await close();
}

/** The median response time of the slowest board in ms, for a pilot in the middle of the ranking. */
export async function boardTime(address: string, dataDir: string): Promise<number> {
  const ask = async (path: string, token = "", method = "GET", body?: object) => {
    const headers = { authorization: `Bearer ${token}` };
    const answer = await fetch(`${address}api/${path}`, { method, headers, body: body && JSON.stringify(body) });
    return answer.json();
  };
  const { token, user } = await ask("auth/guest", "", "POST", {});
  const now = new Date();
  const day = now.toISOString().slice(0, 10);
  now.setUTCDate(now.getUTCDate() - ((now.getUTCDay() + 6) % 7));
  const middle = PILOTS / 2;
  const profile = {
    ...{ runId: 1, runScore: middle, runSector: 3, bestScore: middle, bestSector: 25, classicBestScore: middle },
    ...{ dailyChalId: day, dailyChalScore: middle },
    ...{ endlessWeekId: now.toISOString().slice(0, 10), endlessWeekWaves: 100, endlessWeekScore: middle },
  };
  await ask("profile", token, "PUT", { profile, revision: 0 });
  await addPilots(dataDir, user.id);

  let slowest = 0;
  for (const board of BOARDS) {
    const times = [];
    for (let time = 0; time < TIMES; time++) {
      const start = performance.now();
      const { total, me } = await ask(`scoreboard/v2?period=${board}`, token);
      times.push(performance.now() - start);
      if (total <= PILOTS || !(me?.rank > 100)) throw new Error(`The board "${board}" lacks pilots.`);
    }
    slowest = Math.max(slowest, times.sort((a, b) => a - b)[TIMES >> 1] ?? 0);
  }
  return slowest;
}
