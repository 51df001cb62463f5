/*
 * Sends reports over HTTP to a real server and reads the resulting table through a second
 * connection to the same database, so the route, the checks and the SQL are tested together. The
 * suite repeats for each entry of `DATABASES`. Then two pilots sign up, and their tokens show
 * which of them counts as an owner.
 */
import { describe, expect, onTestFinished, test } from "vitest";
import { DATABASES } from "../test/databases.ts";
import { openDatabase } from "./database.ts";
import { startServer } from "./server.ts";

const summary = {
  platform: "web",
  mode: "campaign",
  reason: "hull",
  weapon: "pulse",
  endSector: 3,
  durationS: 90,
  fpsMedian: 60,
};

describe.each(DATABASES)("on %s", (_name, createDatabase) => {
  test("runs are counted anonymously, invalid reports are ignored, and only the owner's devices are recognized", async () => {
    const data = await createDatabase();
    const server = await startServer({ port: 0, ...data, owners: "Boss, Other" });
    const outside = await openDatabase(data);
    onTestFinished(async () => {
      await outside.close();
      await server.close();
      await data.remove();
    });
    const post = async (path: string, body: object, token = "") => {
      const headers = { authorization: `Bearer ${token}` };
      // Parsing works for telemetry too: its handler returns nothing, which the router sends as
      // `{}`.
      return (
        await fetch(`${server.address}api/${path}`, { method: "POST", headers, body: JSON.stringify(body) })
      ).json();
    };
    // The first two are valid, and their differing `iid` must not split the row. Each of the
    // others breaks one check; "9" fails because it is a string.
    const pieces = [
      { iid: "a" },
      { durationS: 10, iid: "b" },
      { weapon: "none" },
      { endSector: 52 },
      { durationS: "9" },
    ];
    for (const piece of pieces) await post("telemetry", { ...summary, ...piece });
    const day = new Date().toISOString().slice(0, 10);
    const { endSector: sector, durationS, fpsMedian, ...kind } = summary;
    // Two runs give 90 + 10 = 100 seconds and 60 + 60 = 120 frames. `toEqual` ignores fields that
    // are undefined, which hides `_metadata`.
    expect((await outside.query("select * from run_counts")).map((row) => ({ ...row, _metadata: undefined }))).toEqual([
      { ...kind, day, sector, runs: 2, seconds: 100, frames: 120 },
    ]);

    const signUp = (username: string) => post("auth/register", { username, password: "long enough" });
    const answers = [];
    for (const name of ["boss", "Pilot"])
      answers.push(await post("stats/device", { iid: "a" }, (await signUp(name)).token));
    expect(answers).toEqual([{ owner: true }, { owner: false }]);
  });
});
