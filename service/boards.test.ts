/*
 * Checks the leaderboards against real databases, from a saved profile to the rows, places and
 * gaps that a reader gets. The `save` helper uploads a profile through `Profiles`, and `read`
 * shortens the answer of `Boards` to one array that is easy to compare. The tests of one database
 * share its pilots and rows, so they set different dates to keep their daily and weekly results
 * apart. Only the date is faked.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { DATABASES, type TestDatabase } from "../test/databases.ts";
import { Accounts } from "./accounts.ts";
import { type BoardId, Boards } from "./boards.ts";
import { type Database, openDatabase } from "./database.ts";
import { Profiles } from "./profiles.ts";

const at = (time: string) => vi.setSystemTime(new Date(time));

describe.each(DATABASES)("on %s", (_name, createDatabase) => {
  let data: TestDatabase;
  let database: Database;
  let profiles: Profiles;
  let boards: Boards;
  const ids = new Map<string, string>();

  // Runs with the real clock, since the date is faked only around each test.
  beforeAll(async () => {
    data = await createDatabase();
    database = await openDatabase(data);
    profiles = new Profiles(database);
    // The set is built anew at each call, because Ace's id exists only after the first save. An
    // age of 0 keeps no board, so a read shows the saves just before it.
    boards = new Boards(database, () => new Set([ids.get("Ace") ?? ""]), 0);
  });
  // Timers stay real, so that anything waiting on one during a database call still goes on.
  beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"] }));
  afterEach(() => void vi.useRealTimers());
  afterAll(async () => {
    await database.close();
    await data.remove();
  });

  /** Saves fields of a pilot's profile. Creates the pilot if the name is new. */
  async function save(name: string, fields: object): Promise<void> {
    const id = ids.get(name) ?? (await new Accounts(database).signUp({ username: name })).user.id;
    ids.set(name, id);
    const { profile, revision } = await profiles.get(id);
    // The new fields are laid over the stored profile, so an earlier run is uploaded again with
    // each later save. The revision just read is passed along with it.
    await profiles.save(id, { ...JSON.parse(profile?.text ?? "{}"), ...fields }, revision, {
      sessionId: "",
      number: 0,
    });
  }
  const run = (runId: number, runScore: number) => ({ runId, runScore, runSector: 2, runWave: 3 });
  const read = async (board: BoardId, name = "") => {
    const { players, total, me } = await boards.read(board, ids.get(name));
    // Holds the rows as text, the number of ranked pilots, then the rank of the named pilot and
    // the one to overtake. The last two are undefined without a name or a ranking.
    return [players.map((row) => `${row.name} ${row.score}`).join(", "), total, me?.rank, me?.next];
  };

  test("each board has its own order, and daily and weekly ones reset", async () => {
    at("2026-10-16T23:59:00Z"); // a Friday
    // A week goes by the date of its Monday.
    const friday = { dailyChalId: "2026-10-16", endlessWeekId: "2026-10-12" };
    await save("Ace", {
      ...run(4, 700),
      bestScore: 900,
      bestSector: 3,
      ...friday,
      dailyChalScore: 50,
      classicBestScore: 9,
    });
    await save("Bo", {
      ...run(1, 800),
      bestScore: 800,
      maxSector: 51,
      ...friday,
      endlessWeekWaves: 7,
      endlessWeekScore: 70,
    });
    await save("Cy", {
      ...friday,
      endlessWeekWaves: 7,
      endlessWeekScore: 80,
      dailyChalScore: 60,
      dailyChalCleared: true,
    });

    // With a single sorting column the gap is what it takes to pass: 900 - 800 + 1 = 101.
    expect(await read("all", "Bo")).toEqual(["Ace 900, Bo 800", 2, 2, { name: "Ace", rank: 1, gap: 101 }]);
    // Sectors decide before scores, so Bo leads with 800 points. With two columns nothing is added
    // to the gap: 51 - 3 = 48.
    expect(await read("sector", "Ace")).toEqual(["Bo 800, Ace 900", 2, 2, { name: "Bo", rank: 1, gap: 48 }]);
    expect(await read("day", "Bo")).toEqual(["Bo 800, Ace 700", 2, 1, undefined]);
    // Both have 7 waves, so the gap is 0 and the score decides.
    expect(await read("endless", "Bo")).toEqual(["Cy 80, Bo 70", 2, 2, { name: "Cy", rank: 1, gap: 0 }]);
    // Bo has the day's id but no challenge score, and so gets no place.
    expect(await read("challenge", "Bo")).toEqual(["Cy 60, Ace 50", 2, undefined, undefined]);
    expect(await read("classic")).toEqual(["Ace 9", 1, undefined, undefined]);
    const { players, resetsAt } = await boards.read("challenge");
    expect(resetsAt).toBe(Date.parse("2026-10-17"));
    expect(players.map(({ cleared, status }) => [cleared, status])).toEqual([
      [true, "offline"],
      [false, "online"],
    ]);

    at("2026-10-17T00:00:00Z");
    await save("Ace", { coins: 5 }); // the run was yesterday
    await save("Bo", run(2, 300));
    expect(await read("day")).toEqual(["Bo 300", 1, undefined, undefined]);
    expect(await read("week")).toEqual(["Bo 800, Ace 700", 2, undefined, undefined]);
    expect((await read("challenge"))[1]).toBe(0);
    // A worse run on the same day must not replace the 300.
    await save("Bo", run(3, 200));
    await save("Ace", run(5, 900));
    expect(await read("day")).toEqual(["Ace 900, Bo 300", 2, undefined, undefined]);
    expect((await boards.read("week")).resetsAt).toBe(Date.parse("2026-10-19"));

    at("2026-10-19T00:00:00Z");
    expect((await read("week"))[1]).toBe(0);
    expect((await read("endless"))[1]).toBe(0);
  });

  test("boards show the game's own ids, and no results of days to come", async () => {
    at("2026-10-24T12:00:00Z");
    await save("Fay", {
      ...run(1, 5),
      ...{ hero: "spark", weapon: "Visit my site", title: "constructor" },
      ...{ dailyChalId: "2026-10-25", dailyChalScore: 9, endlessWeekId: "2026-10-26", endlessWeekScore: 9 },
    });
    // Unknown ids come back empty. "constructor" is a name that every plain object inherits, so a
    // careless lookup would find it.
    expect((await boards.read("day")).players).toMatchObject([{ hero: "spark", weapon: "", title: "" }]);
    // The clock moves into the week, and then the day, that the upload named too early. Its
    // results must not turn up then either.
    at("2026-10-26T12:00:00Z");
    expect((await read("endless"))[1]).toBe(0);
    at("2026-10-25T12:00:00Z");
    expect((await read("challenge"))[1]).toBe(0);
  });

  test("a board has a hundred rows, and pilots below get their own place, even with equal scores", async () => {
    at("2026-11-02T12:00:00Z");
    for (let index = 0; index < 104; index++) await save(`Equal ${index}`, run(1, 500));
    const { players } = await boards.read("day");
    expect(players).toHaveLength(100);
    // Equal scores are sorted by account id, so a second query returns the same order.
    expect((await boards.read("day")).players).toEqual(players);
    const below = [...ids.keys()].filter((name) => /^Equal/.test(name) && !players.some((row) => row.name === name));
    const places = await Promise.all(below.map(async (name) => (await boards.read("day", ids.get(name))).me));
    expect(places.map((me) => me?.rank).sort()).toEqual([101, 102, 103, 104]);
    const first = places.find((me) => me?.rank === 101);
    // Places 100 and 101 have equal scores, so one point is missing: 500 - 500 + 1.
    expect(first?.next).toEqual({ name: players[99]?.name, rank: 100, gap: 1 });
  });

  test("pilots see their own result at once, even if the board was read a moment ago", async () => {
    at("2026-12-01T12:00:00Z");
    const remembering = new Boards(database, () => new Set(), 60_000);
    await save("First", run(1, 500));
    await save("Second", run(1, 400));
    // Fills the kept board with Second at 400. The next read must replace that row with the fresh
    // one and sort again, not list the pilot twice.
    await remembering.read("day");
    await save("Second", run(2, 900));
    const { players, me } = await remembering.read("day", ids.get("Second"));
    expect([...players, me].map((row) => `${row?.rank} ${row?.name}`)).toEqual(["1 Second", "2 First", "1 Second"]);
  });

  test("a profile from before there were boards is ranked after its next upload", async () => {
    const { user } = await new Accounts(database).signUp({ username: "Old" });
    ids.set("Old", user.id);
    // Goes around `Profiles.save`, so nothing is written to the ranking columns.
    await database.query("insert into profiles (account, revision, uploads, profile) values ($1, 1, '{}', '{}')", [
      user.id,
    ]);
    // Converting such an object to a number or text throws, because its `toString` is not a
    // function. The save must still succeed, and the reward below then counts from zero coins.
    await save("Old", { classicBestScore: 20, coins: { toString: 1 }, bestScore: { toString: 1 } });
    expect((await read("classic", "Old")).slice(2)).toEqual([1, undefined]);
    expect(await profiles.reward(user.id, "2026-11-02", 5)).toBe(true);
    expect(JSON.parse((await profiles.get(user.id)).profile?.text ?? "")).toMatchObject({ coins: 5 });
  });

  // The first test saves a sector of 51, so 52 is just past the limit. Numbers written as text are
  // refused too.
  test.each([{ bestScore: 1e12 }, { bestSector: 52 }, { endlessWeekWaves: Number.MAX_VALUE }, { runScore: "9e99" }])(
    "a profile with %j is refused",
    async (fields) => {
      await expect(save("Cheat", fields)).rejects.toThrow(
        "Your progress was not saved: it has numbers that no run can reach.",
      );
    },
  );
});
