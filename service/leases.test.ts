/** How long sign-ins and play leases last. */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { DATABASES, type TestDatabase } from "../test/databases.ts";
import { Accounts } from "./accounts.ts";
import { type Database, openDatabase } from "./database.ts";
import { Leases } from "./leases.ts";

const HOUR_MS = 3_600_000;
/**
 * Only these calls move the faked clock, so a lease ends exactly when a test expects it. A
 * negative value turns the clock back.
 */
const wait = (ms: number) => vi.setSystemTime(Date.now() + ms);

describe.each(DATABASES)("on %s", (_name, createDatabase) => {
  let data: TestDatabase;
  let database: Database;
  let accounts: Accounts;
  let leases: Leases;
  // Pilots with an open socket. A lease that they claim or renew lasts 240 seconds, that of others
  // 45.
  const online = new Set<string>();

  beforeAll(async () => {
    data = await createDatabase();
    database = await openDatabase(data);
    accounts = new Accounts(database);
    leases = new Leases(database, (id) => online.has(id));
  });
  // Only the date is faked, because the database needs real timers and events to answer.
  beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"] }));
  afterEach(() => void vi.useRealTimers());
  afterAll(async () => {
    await database.close();
    await data.remove();
  });

  /** Signs up a guest. `claim` and `launch` ask for a lease, and return its token or why it was refused. */
  async function newPilot() {
    const { token, user } = await accounts.signUp({ guest_key: crypto.randomUUID() });
    const claim = async (page: string, takesOver = false) =>
      leases.claim(await accounts.byToken(token), page, takesOver).then(
        ({ leaseToken }) => leaseToken,
        ({ message }) => message as string,
      );
    return { ...user, token, claim, launch: (page: string) => claim(page, true) };
  }
  const REFUSED = "account-already-playing";

  test("a page with a bad connection keeps its run, and a closed page is soon replaced", async () => {
    const { id, claim } = await newPilot();
    online.add(id);
    const lease = await claim("a");
    wait(150_000);
    expect(await claim("b")).toBe(REFUSED);
    await leases.renew({ id }, "a", lease);
    // The lease belongs to page "a", so the closed socket of "b" must not shorten it.
    await leases.socketClosed(id, "b");
    wait(15_000);
    expect(await claim("b")).toBe(REFUSED);
    // Now the lease ends in 15 seconds: "b" is still refused at once, but not after the wait,
    // since a lease that ends at this very moment no longer counts.
    await leases.socketClosed(id, "a");
    expect(await claim("b")).toBe(REFUSED);
    wait(15_000);
    expect(await claim("b")).not.toBe(REFUSED);
    await expect(leases.renew({ id }, "a", lease)).rejects.toThrow("game-session-lost");
  });

  test("the latest launch takes the lease, and the page that had it can't take it back by itself", async () => {
    const { id, claim, launch } = await newPilot();
    const first = await launch("a");
    const second = await launch("b");
    await expect(leases.renew({ id }, "a", first)).rejects.toThrow("game-session-lost");
    expect(await claim("a")).toBe(REFUSED);
    // The first token is out of date, so this must leave the lease of "b" alone. Otherwise the
    // renewal below would fail.
    await leases.release({ id }, "a", first);
    await leases.renew({ id }, "b", second);
    await launch("a");
    expect(await claim("b")).toBe(REFUSED);
  });

  test("after a crash of page and service, the pilot flies again within 25 seconds", async () => {
    const { id, claim } = await newPilot();
    online.add(id);
    await claim("a");
    // A second object plays the restarted service. It cuts the lease from 240 seconds to 25.
    await new Leases(database, () => false).forgetSockets();
    wait(25_000);
    expect(await claim("b")).not.toBe(REFUSED);
  });

  test("a clock that was once an hour ahead locks nobody out", async () => {
    const { claim } = await newPilot();
    wait(HOUR_MS);
    // Once the clock is back, this lease ends in 3645 seconds. That is more than the 240 that one
    // can last, so it doesn't count.
    await claim("a");
    wait(-HOUR_MS);
    expect(await claim("b")).not.toBe(REFUSED);
  });

  test("a guest who plays every day stays signed in", async () => {
    const { id, token } = await newPilot();
    for (let day = 0; day < 31; day++) {
      // 31 steps of 24.5 hours are over 31 days, with a request after each.
      wait(24.5 * HOUR_MS);
      expect((await accounts.byToken(token)).id).toBe(id);
    }
    wait(8 * 24 * HOUR_MS);
    await expect(accounts.byToken(token)).rejects.toThrow("not-authenticated");
  });
});
