/*
 * Runs `Results` against each of the test databases, together with real accounts and profiles. The
 * three pilots are created once per database and the tests share its rows, so their order matters:
 * the last one needs the results that the others have saved. Between them they cover the ranking
 * of teams, the weekly reward under simultaneous saves, and the removal of old weeks.
 */
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { DATABASES, type TestDatabase } from "../../test/databases.ts";
import { Accounts } from "../accounts.ts";
import { type Database, openDatabase } from "../database.ts";
import { Profiles } from "../profiles.ts";
import { Results } from "./results.ts";
import type { PilotStats } from "./room.ts";
import { weeklyOperation } from "./weekly.ts";

describe.each(DATABASES)("on %s", (_name, createDatabase) => {
  let data: TestDatabase;
  let database: Database;
  let profiles: Profiles;
  let results: Results;
  /** Ids by name. */
  const pilots: Record<string, string> = {};

  beforeAll(async () => {
    data = await createDatabase();
    database = await openDatabase(data);
    profiles = new Profiles(database);
    results = new Results(database, profiles);
    for (const username of ["Ann", "Ben", "Eve"]) {
      const { user } = await new Accounts(database).signUp({ username });
      pilots[username] = user.id;
      const record = { coins: 10, expeditionMedals: ["survivor"] };
      // The record is stored twice, at the top level and as `gameProgress`, because the reward has
      // to reach both copies. This save expects revision 0 and leaves the profile at 1, which the
      // upload below builds on.
      await profiles.save(user.id, { ...record, gameProgress: record }, 0, { sessionId: "", number: 0 });
    }
  });
  afterAll(async () => {
    await database.close();
    await data.remove();
  });

  const stats = (name: string, score: number, more: Partial<PilotStats> = {}): PilotStats => ({
    ...{ id: pilots[name] ?? "", name, score, kills: 0, damage: 0, revives: 0, sectorsCleared: 0, bossHits: 0 },
    ...more,
  });

  test("a team is ranked by its best run of the week in each mode", async () => {
    const fly = (mode: "coop" | "race", ...squad: PilotStats[]) => results.save({ mode, stats: squad });
    await fly("coop", stats("Ann", 100), stats("Ben", 200));
    await fly("coop", stats("Ben", 300), stats("Ann", 250));
    await fly("coop", stats("Ann", 90), stats("Ben", 10));
    await fly("coop", stats("Eve", 400), stats("Ben", 1));
    await fly("coop", stats("Eve", 9000));
    await fly("race", stats("Eve", 5), stats("Ann", 5));
    // The second run replaces the first, 550 against 300, although its pilots come in another
    // order, and the names follow that better run. The third, with 100, changes nothing. Eve's
    // 9000 is missing because a lone pilot isn't a team.
    expect(await results.teams("coop")).toEqual([
      { names: ["Ben", "Ann"], score: 550 },
      { names: ["Eve", "Ben"], score: 401 },
    ]);
    expect(await results.teams("race")).toHaveLength(1);
  });

  test("the weekly reward is paid once to everybody who hit the boss, even if their pages upload a profile meanwhile", async () => {
    const weeklyBoss = { ...weeklyOperation(Date.now()), hull: 3, maxHull: 8000, destroyedAt: 0 };
    const squad = [
      stats("Ann", 700, { sectorsCleared: 2, bossHits: 9 }),
      stats("Ben", 900, { bossHits: 1 }),
      stats("Eve", 1),
    ];
    // The boss still has hull left, so this stores the scores but pays nobody.
    expect(await results.save({ mode: "coop", weeklyBoss, stats: squad })).toEqual([]);
    const won = { mode: "coop", weeklyBoss: { ...weeklyBoss, hull: 0 }, stats: squad } as const;
    const page = { sessionId: "page", number: 1 };
    // A reward may raise Ben's revision first, and then this upload can be refused. Either outcome
    // is fine here, so the error is swallowed.
    const upload = profiles.save(pilots.Ben ?? "", { coins: 15 }, 1, page).catch(() => {});
    const rewards = await Promise.all([results.save(won), results.save(won), upload]);
    // Either of the two saves may pay either pilot, so only their joined and sorted lists are
    // certain. An id that was paid twice would appear twice.
    expect(rewards.slice(0, 2).flat().sort()).toEqual([pilots.Ann, pilots.Ben].sort());

    const { coins } = weeklyBoss.reward;
    const record = { coins: 10 + coins, expeditionMedals: ["survivor", "deep-orbit"] };
    const { profile, revision } = await profiles.get(pilots.Ann ?? "");
    expect([JSON.parse(profile?.text ?? ""), revision]).toEqual([{ ...record, gameProgress: record }, 2]);
    const ben = (await profiles.get(pilots.Ben ?? "")).profile;
    // The first amount is right if the upload was refused, the second if it was stored. In both
    // cases the reward must be there exactly once.
    expect([10 + coins, 15 + coins]).toContain(JSON.parse(ben?.text ?? "").coins);
    // The wave is one more than the cleared sectors, so Ann's 2 become 3. Eve never hit the boss
    // and hasn't completed the operation, though her squad won.
    expect(await results.weekly()).toEqual([
      { name: "Ben", score: 900, wave: 1, completed: true },
      { name: "Ann", score: 700, wave: 3, completed: true },
      { name: "Eve", score: 1, wave: 1, completed: false },
    ]);
  });

  test("only this week's results are kept", async () => {
    const weeks = () =>
      database.query<{ week: string }>("select week from weekly_results union all select week from team_scores");
    const before = await weeks();
    await database.query("insert into weekly_results values ('2020-01-06', $1, 5, 1, 0)", [pilots.Ann ?? ""]);
    await database.query("insert into team_scores values ('2020-01-06', 'coop', 'a b', '[]', 5)");
    await results.forgetOldWeeks();
    expect(before).not.toHaveLength(0);
    // Equal counts mean that just the two rows from 2020 are gone.
    expect(await weeks()).toHaveLength(before.length);
  });
});
