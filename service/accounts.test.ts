/** The service's API, with two processes that share a database. Requests go to them in turn. */
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from "vitest";
import { DATABASES, type TestDatabase } from "../test/databases.ts";
import { openDatabase } from "./database.ts";
import { startServer } from "./server.ts";

/**
 * The sign-ins that `askY8` can confirm, by access token. A token that isn't in here gives
 * undefined, and the table of refusals below expects a 401 for that.
 */
const y8Pilots = new Map([["good", { id: "7", name: "Nova Y" }]]);
const credentials = (username: string, password = "long enough") => ({ username, password });

/**
 * The fields of several routes in one type. `ask` casts to it without a check, so a field that a
 * route doesn't send is undefined at run time, even if its type says otherwise.
 */
interface Answer {
  status: number;
  error?: string;
  token: string;
  guestKey: string;
  user: { id: string; username: string; guest: boolean };
  profile?: object;
  uploads?: Record<string, number>;
  leaseToken: string;
  leaseMs: number;
}

// The tests of one database share its rows and run in order. A pilot name that one test registers
// stays taken for the later ones, and some of them count on that.
describe.each(DATABASES)("on %s", (_name, createDatabase) => {
  let data: TestDatabase;
  let servers: Awaited<ReturnType<typeof startServer>>[];
  let requests = 0;

  // Both servers get the same `data`, so they know of each other's writes only through the
  // database. It has to exist before this runs. Port 0 lets the system pick a free port for each.
  const start = async () => {
    const options = { port: 0, ...data, askY8: async (token: string) => y8Pilots.get(token) };
    servers = await Promise.all([startServer(options), startServer(options)]);
  };
  // Some tests replace `Date`. Restoring it here works even if such a test fails halfway, so the
  // next one doesn't start with a shifted clock.
  afterEach(() => {
    vi.useRealTimers();
  });
  const close = () => Promise.all(servers.map((server) => server.close()));
  beforeAll(async () => {
    data = await createDatabase();
    await start();
  });
  afterAll(async () => {
    await close();
    await data.remove();
  });

  // Alternates between the servers: 0, 1, 0, 1. A pilot's consecutive requests thus reach
  // different servers, and whatever one of them keeps only in its own memory is missing at the
  // other.
  const next = () => servers[requests++ % servers.length];
  // Splits a route such as "POST auth/login" into method and path. The default for `server` is
  // evaluated on every call, so requests sent in parallel are spread over both servers, too.
  // Without a body, `JSON.stringify` gives undefined, which `fetch` accepts for a GET.
  async function ask(route: string, body?: unknown, token?: string, server = next()): Promise<Answer> {
    const [method, path] = route.split(" ");
    const response = await fetch(`${server?.address}api/${path}`, {
      method,
      headers: token ? { authorization: `Bearer ${token}` } : {},
      body: JSON.stringify(body),
    });
    // Every answer must be JSON, including refusals: otherwise this throws instead of returning
    // the status.
    return { status: response.status, ...((await response.json()) as Omit<Answer, "status">) };
  }

  test("accounts, profiles and guests survive a restart", async () => {
    const ace = await ask("POST auth/register", credentials("Ace Fox!"));
    expect(ace.user).toEqual({ id: expect.any(String), username: "Ace Fox", guest: false });
    const guest = await ask("POST auth/guest", {});
    expect(guest.user).toMatchObject({ username: expect.stringMatching(/^Guest-\d+$/), guest: true });
    const saved = await ask("PUT profile", { profile: { coins: 5 }, revision: 0 }, guest.token);
    expect(saved).toMatchObject({ profile: { coins: 5 }, revision: 1 });

    // New servers start with empty memory. From here on, tokens, the guest key and the profile can
    // only come from the database.
    await close();
    await start();

    expect((await ask("GET auth/me", undefined, ace.token)).user).toEqual(ace.user);
    const back = await ask("POST auth/guest", { guestKey: guest.guestKey });
    expect(back.user).toEqual(guest.user);
    expect(await ask("GET profile", undefined, back.token)).toMatchObject({ profile: { coins: 5 }, revision: 1 });
    expect((await ask("GET auth/me", undefined, guest.token)).status).toBe(401); // a new sign-in revokes the old token

    // Reads the rows past the API and searches their text for secrets in plain form. `Accounts`
    // stores tokens and guest keys only as hashes, so none of these strings may appear.
    const outside = await openDatabase(data);
    const kept = JSON.stringify([
      await outside.query("select * from accounts"),
      await outside.query("select * from profiles"),
    ]);
    await outside.close();
    for (const secret of [ace.token, back.token, guest.guestKey, "long enough"]) expect(kept).not.toContain(secret);
  });

  // The two rows with 409 need the pilot "Ace Fox" from the test above; "Ace-F0x." counts as the
  // same name because it looks alike. "1234567" is one character short of the minimum of 8. An
  // unknown name and a wrong password get the same text, so the answer doesn't tell whether a
  // pilot exists. The password `{ toString: 1 }` can't be converted to a string, and must lead to
  // a refusal and not to an internal error.
  test.each([
    ["auth/register", credentials("a!"), 400, "Choose a pilot name with at least 2 letters or numbers."],
    ["auth/register", credentials("Bold", "1234567"), 400, "Password must contain 8 to 128 characters."],
    ["auth/register", credentials("-- . _"), 400, "Choose a pilot name with at least 2 letters or numbers."],
    ["auth/register", credentials("ace fox"), 409, "This pilot name is taken. Choose another one."],
    ["auth/register", credentials("Ace-F0x."), 409, "This pilot name is taken. Choose another one."],
    ["auth/login", credentials("Ace Fox", "wrong"), 401, "Wrong pilot name or password."],
    ["auth/login", credentials("Nobody"), 401, "Wrong pilot name or password."],
    ["auth/login", credentials("__proto__"), 401, "Wrong pilot name or password."],
    ["auth/login", { username: "Ace Fox", password: { toString: 1 } }, 401, "Wrong pilot name or password."],
    ["auth/guest", { guestKey: "gone" }, 404, "guest-not-found"],
    ["auth/upgrade", credentials("Bold"), 401, "not-authenticated"],
    ["auth/y8", { accessToken: "forged" }, 401, "Y8 did not confirm this sign-in. Please try again."],
    ["session/claim", { sessionId: "a" }, 401, "not-authenticated"],
  ])("%s with %j is refused with %i: %s", async (path, body, status, error) => {
    // `toEqual` compares the whole answer, so a refusal that also reveals a user or a token fails.
    expect(await ask(`POST ${path}`, body)).toEqual({ status, error });
  });

  test("a guest who gets a password or signs in through a portal keeps the account", async () => {
    const guest = await ask("POST auth/guest", {});
    const pilot = await ask("POST auth/upgrade", credentials("Keeper"), guest.token);
    expect(pilot.user).toEqual({ id: guest.user.id, username: "Keeper", guest: false });
    expect((await ask("POST auth/upgrade", credentials("Other"), pilot.token)).error).toContain("Only guest pilots");
    // The upgrade has to clear the guest key. If it stayed, `isGuest` would still be true, and
    // `deleteOldGuests` could delete a pilot who has a password.
    expect((await ask("POST auth/guest", { guestKey: guest.guestKey })).error).toBe("guest-not-found");
    expect((await ask("POST auth/login", credentials("KEEPER"))).user.id).toBe(guest.user.id);

    const other = await ask("POST auth/guest", {});
    // With a guest's token, the Y8 sign-in is added to that guest's account, which takes over the
    // name from Y8. The next request has no token and must find the same account by its Y8 id, so
    // nothing is linked then.
    const linked = await ask("POST auth/y8", { accessToken: "good" }, other.token);
    expect(linked).toMatchObject({ linked: true, user: { id: other.user.id, username: "Nova Y", guest: false } });
    expect(await ask("POST auth/y8", { accessToken: "good" })).toMatchObject({ linked: false, user: linked.user });
  });

  test("a service that can't write reports it, loses nothing, and recovers", async () => {
    const guest = await ask("POST auth/guest", {});
    // Each save builds on the one before: `put(1)` sends revision 0 and creates revision 1,
    // `put(2)` sends revision 1.
    const put = (coins: number) => ask("PUT profile", { profile: { coins }, revision: coins - 1 }, guest.token);
    await put(1);
    const outside = await openDatabase(data);
    // Renaming the table makes saves fail while the servers keep running and the rows survive. The
    // same `put(2)` is accepted after the table is back, which shows that the failed one didn't
    // raise the revision.
    await outside.query("alter table profiles rename to lost");
    const log = vi.spyOn(console, "error").mockImplementation(() => {});
    const error = "The service cannot reach its data right now. Please try again in a minute.";
    expect(await put(2)).toEqual({ status: 503, error });
    log.mockRestore();
    await outside.query("alter table lost rename to profiles");
    await outside.close();
    expect(await put(2)).toMatchObject({ status: 200, revision: 2 });
  });

  test("after ten wrong passwords even the right one is refused", async () => {
    await ask("POST auth/register", credentials("Target"));
    const guess = (password: string) => ask("POST auth/login", credentials("Target", password));
    // Twelve guesses alternate between two servers, so each gets six. If each server counted on
    // its own, neither would reach ten and all twelve would get a 401. Exactly ten shows that the
    // count is shared, and that parallel guesses can't slip past it.
    const tries = await Promise.all(Array.from({ length: 12 }, () => guess("no")));
    expect(tries.filter(({ status }) => status === 401)).toHaveLength(10);
    expect((await guess("long enough")).error).toBe("Too many attempts. Try again in 10 minutes.");
  });

  test("of two uploads based on the same revision, one gets the other as the response", async () => {
    const { token } = await ask("POST auth/guest", {});
    const put = (coins: number) =>
      ask("PUT profile", { profile: { coins }, revision: 0, sessionId: "a", upload: coins }, token);
    const answers = await Promise.all([put(1), put(2)]);
    // Either upload may win. Sorting by status puts the 200 before the 409.
    const [accepted, refused] = answers.sort((a, b) => a.status - b.status);
    expect(accepted).toMatchObject({ status: 200, revision: 1 });
    // The refused page receives the winner's profile, revision and upload numbers, so it can
    // continue from there without another request.
    expect(refused).toEqual({ ...accepted, status: 409, error: "profile-conflict" });
    // Each upload's number equals its coins. If the first save wins, `uploads.a` is 1 and the
    // profile has 1 coin; a mix of both uploads would differ.
    expect(accepted?.profile).toEqual({ coins: accepted?.uploads?.a });
    expect((await ask("PUT profile", { profile: [], revision: 1 }, token)).status).toBe(400);
    expect((await ask("PUT profile", { profile: {}, revision: { toString: 1 } }, token)).status).toBe(409);
  });

  test("only one page at a time can fly", async () => {
    // Only `Date` is replaced. Network requests need the real timers, while leases are made to
    // expire by moving the clock.
    vi.useFakeTimers({ toFake: ["Date"] });
    const { token, guestKey } = await ask("POST auth/guest", {});
    const session = (act: string, sessionId: string, leaseToken = "") =>
      ask(`POST session/${act}`, { sessionId, leaseToken }, token);
    // No profile has revision 9 here, so an upload never succeeds. The error tells how far it
    // came: "game-session-lost" if the lease is refused, "profile-conflict" if only the revision
    // is wrong.
    const upload = (sessionId: string, leaseToken?: string) =>
      ask("PUT profile", { profile: {}, revision: 9, sessionId, leaseToken }, token);

    const { leaseToken, leaseMs } = await session("claim", "a");
    expect(await session("claim", "b")).toMatchObject({ status: 409, error: "account-already-playing" });
    // Signing in again would replace the token and end the run on the first page, so even the
    // right key is refused while the lease lasts.
    const signIn = await ask("POST auth/guest", { guestKey });
    expect(signIn).toMatchObject({ error: "account-already-playing", retryAfterMs: expect.any(Number) });
    expect((await ask("POST auth/upgrade", credentials("Flyer"), token)).error).toBe("Finish or quit your run first.");

    vi.setSystemTime(Date.now() + leaseMs + 1);
    expect(await session("heartbeat", "a", leaseToken)).toEqual({ status: 200 }); // late, but no other page has claimed it
    expect((await session("heartbeat", "a", "forged")).error).toBe("game-session-lost");
    // The late heartbeat has renewed the lease, so the clock must pass its end once more before
    // page "b" can claim it.
    vi.setSystemTime(Date.now() + leaseMs + 1);
    const taken = await session("claim", "b");
    expect((await session("heartbeat", "a", leaseToken)).error).toBe("game-session-lost");
    expect((await upload("a", leaseToken)).error).toBe("game-session-lost");
    expect((await upload("a")).error).toBe("profile-conflict");

    // Page "a" releases with a token that is no longer valid. This must not free the lease of "b",
    // so the next claim still gets a 409.
    await session("release", "a", leaseToken);
    expect((await session("claim", "a")).status).toBe(409);
    await session("release", "b", taken.leaseToken);
    expect((await session("claim", "a")).status).toBe(200);
  });

  test("a guest who doesn't play for a month is deleted with all data, a pilot with a password isn't", async () => {
    const { guestKey, token } = await ask("POST auth/guest", {});
    await ask("PUT profile", { profile: {}, revision: 0 }, token);
    await ask("POST auth/register", credentials("Patient"));
    // 31 days is one more than `GUEST_DAYS`. Only `Date` moves, so the polling below still runs on
    // real timers.
    vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 31 * 86_400_000 });
    await close();
    await start();
    await expect.poll(async () => (await ask("POST auth/guest", { guestKey })).error).toBe("guest-not-found");
    const outside = await openDatabase(data);
    // The table is empty only because the tests above save profiles for guests alone, who are all
    // too old by now. A test that saves one for a pilot with a password would break this.
    expect(await outside.query("select * from profiles")).toEqual([]);
    await outside.close();
    expect((await ask("POST auth/login", credentials("Patient"))).status).toBe(200);
  });
});
