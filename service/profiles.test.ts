/*
 * Saves profiles of several sizes to a database in a temporary folder, while a replaced
 * `freeReserve` reports the share of space that the test sets. Each successful save passes its
 * revision on to the next.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { Accounts } from "./accounts.ts";
import { openDatabase } from "./database.ts";
import { Profiles } from "./profiles.ts";

test("the less disk space is left, the smaller a profile must be to grow", async () => {
  const dataDir = mkdtempSync(join(tmpdir(), "kalvion-full-"));
  const database = await openDatabase({ dataDir });
  onTestFinished(async () => {
    await database.close();
    rmSync(dataDir, { recursive: true });
  });
  const { user } = await new Accounts(database).signUp({});
  let free = 1;
  const profiles = new Profiles({ ...database, freeReserve: async () => free });
  let revision = 0;
  const save = async (size: number) => {
    const profile = { text: "x".repeat(size) };
    ({ revision } = await profiles.save(user.id, profile, revision, { sessionId: "", number: 0 }));
  };
  await save(100_000);
  // The limit falls to about 26,214 characters. The same size as the stored one still passes, one
  // more doesn't; 20,001 grows, but stays below the limit.
  free = 0.1;
  await save(100_000);
  await expect(save(100_001)).rejects.toMatchObject({ status: 413 });
  await save(20_000);
  await save(20_001);
});
