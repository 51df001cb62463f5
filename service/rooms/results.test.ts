import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { DATABASES, type TestDatabase } from "../../test/databases.ts";
import { Accounts } from "../accounts.ts";
import { type Database, openDatabase } from "../database.ts";
import { Profiles } from "../profiles.ts";
import { Results } from "./results.ts";
import type { Tally } from "./room.ts";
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
      await profiles.put(user.id, { ...record, gameProgress: record }, 0, { sessionId: "", number: 0 });
    }
  }, 120_000);
  afterAll(async () => {
    await database.close();
    await data.remove();
  });

  const tally = (name: string, score: number, more: Partial<Tally> = {}): Tally => ({
    ...{ id: pilots[name] ?? "", name, score, kills: 0, damage: 0, revives: 0, sectors: 0, hits: 0 },
    ...more,
  });

  test("a team is ranked by its best run of the week, in each mode", async () => {
    const fly = (mode: "coop" | "race", ...tallies: Tally[]) => results.keep({ mode, tallies });
    await fly("coop", tally("Ann", 100), tally("Ben", 200));
    await fly("coop", tally("Ben", 300), tally("Ann", 250));
    await fly("coop", tally("Ann", 90), tally("Ben", 10));
    await fly("coop", tally("Eve", 400), tally("Ben", 1));
    await fly("coop", tally("Eve", 9000));
    await fly("race", tally("Eve", 5), tally("Ann", 5));
    expect(await results.teams("coop")).toEqual([
      { names: ["Ben", "Ann"], score: 550 },
      { names: ["Eve", "Ben"], score: 401 },
    ]);
    expect(await results.teams("race")).toHaveLength(1);
  });

  test("the weekly reward comes once, to those who have hit the boss, whatever their pages upload meanwhile", async () => {
    const operation = { ...weeklyOperation(Date.now()), hull: 3, fullHull: 8000, fallenAt: 0 };
    const squad = [tally("Ann", 700, { sectors: 2, hits: 9 }), tally("Ben", 900, { hits: 1 }), tally("Eve", 1)];
    expect(await results.keep({ mode: "coop", operation, tallies: squad })).toEqual([]);
    const won = { mode: "coop", operation: { ...operation, hull: 0 }, tallies: squad } as const;
    const page = { sessionId: "page", number: 1 };
    const upload = profiles.put(pilots.Ben ?? "", { coins: 15 }, 1, page).catch(() => {});
    const rewards = await Promise.all([results.keep(won), results.keep(won), upload]);
    expect(rewards.slice(0, 2).flat().sort()).toEqual([pilots.Ann, pilots.Ben].sort());

    const { coins } = operation.reward;
    const record = { coins: 10 + coins, expeditionMedals: ["survivor", "deep-orbit"] };
    expect(await profiles.get(pilots.Ann ?? "")).toMatchObject({
      profile: { ...record, gameProgress: record },
      revision: 2,
    });
    expect([10 + coins, 15 + coins]).toContain((await profiles.get(pilots.Ben ?? "")).profile?.["coins" as never]);
    expect(await results.weekly()).toEqual([
      { name: "Ben", score: 900, wave: 1, completed: true },
      { name: "Ann", score: 700, wave: 3, completed: true },
      { name: "Eve", score: 1, wave: 1, completed: false },
    ]);
  });
});
