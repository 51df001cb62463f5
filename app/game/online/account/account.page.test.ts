/*
 * Drives sign-in, the play lease and profile uploads through a real game page that is opened once.
 * Most tests replace `window.fetch`: the fake answers the requests under test, and often passes
 * others on to the function it replaced. The page, the signed-in pilot and `progress` carry over
 * from test to test, so tests set the values they need or compare with ones read at their start.
 * `signIn` brings the page to a known state, and `fly` builds on it to start a run under a
 * controlled clock. After each test the clock and the mocks are restored, and then the run is
 * ended.
 */
import { afterEach, beforeAll, expect, test, vi } from "vitest";
import { openGame } from "../../../../test/open-game";
import { askService } from "../../core/browser/ask-service";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { gameplay } from "../../core/state/settings";
import { stopBackgroundMusic } from "../../engine/audio/soundtrack";
import { dispatch } from "../rooms/receive";
import { accountStatus } from "./account-ui";
import { syncIfChanged, syncOnlineProfile } from "./cloud-sync";
import { lease } from "./lease";
import { restoreStoredAccount } from "./restore-sign-in";
import { login, register } from "./sign-in";
import { account } from "./state";
import { storedToken } from "./stored-sign-in";
import { withSyncLock } from "./sync-lock";
import { cancelUploads, retryLater, upload } from "./upload-state";

/**
 * Looked up at each call, because the service may not be published yet when this module is loaded.
 */
const profile = () => services.virizaOnlineProfile as NonNullable<typeof services.virizaOnlineProfile>;
const status = () => document.getElementById("dvLoginStatus")?.textContent;

beforeAll(async () => {
  await openGame(1, { signedIn: false });
  // The callback is dropped, so no frame runs by itself. A test that needs one calls
  // `ops.animate`.
  window.requestAnimationFrame = () => 0; // these tests need no pictures, and drawing is slow
});
// The mocks go first, so that whatever ending the run sends doesn't reach the fake service of the
// finished test.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  ops.gameOver("");
});

/** Signs in only once: a second sign-in would revoke the token while the last test's run is still being ended. */
async function signIn(): Promise<void> {
  if (!profile().authenticated()) await profile().guest();
  // Without this wait, that upload could overlap with the values and the fake `fetch` that the
  // test sets up next.
  await expect.poll(() => upload.inFlight).toBeFalsy(); // the upload of the last test's run
}

// The first test, because nobody has signed in yet.
test("when the network is back, messages about it disappear, and others stay", async () => {
  const isOnline = vi.spyOn(navigator, "onLine", "get");
  vi.spyOn(window, "fetch").mockRejectedValue(new TypeError("Failed to fetch"));
  // Returns the message after the failure and the one after reconnecting. Mocking `onLine` fires
  // no event, so the event is dispatched by hand.
  const messages = async (fail: () => unknown) => {
    isOnline.mockReturnValue(false);
    await fail();
    const before = status();
    isOnline.mockReturnValue(true);
    window.dispatchEvent(new Event("online"));
    return [before, status()];
  };
  expect(await messages(restoreStoredAccount)).toEqual([
    "You are offline. You can sign in once the network is back.",
    "",
  ]);
  expect(await messages(() => profile().guest())).toEqual(["The online server could not be reached.", ""]);
  // This message isn't about the network, so both readings must be the same.
  expect(await messages(() => accountStatus("Please log in again."))).toEqual(Array(2).fill("Please log in again."));
});

test.each([
  ["the network is back", () => window.dispatchEvent(new Event("online"))],
  [
    "the service answers again",
    () => dispatch({ type: "chat-connected", accountId: progress.accountId, name: progress.playerName }),
  ],
])("a failed launch's message about the network disappears when %s", async (_, reconnect) => {
  await signIn();
  vi.spyOn(window, "fetch").mockRejectedValue(new TypeError("Failed to fetch"));
  expect(await ops.startGame()).toBe(false);
  expect(status()).toBe("The online server could not be reached.");
  // `fetch` still fails here and nothing is awaited before the next check, so the message must be
  // replaced without asking the service.
  reconnect();
  expect(status()).toBe(`Connected as ${progress.playerName}.`);
});

const ELSEWHERE = "This pilot is flying on another device or in another window.";

type Action = "claim" | "heartbeat" | "release";
/** The status that the service responds with, by the second of the run; 0 = no response. */
type Responses = (action: Action, second: number) => number;

/** Starts a run with a clock that the test controls and a service that responds to lease requests as given. */
async function fly(responses: Responses): Promise<string[]> {
  await signIn();
  // `setTimeout` stays real, so code that waits with it still goes on while the lease's clock and
  // its ticks are under control.
  vi.useFakeTimers({ toFake: ["Date", "setInterval", "clearInterval"] });
  const start = Date.now();
  const requests: string[] = [];
  // Taken before the spy is installed. The fake would call itself if it read `window.fetch` later.
  const { fetch } = window;
  vi.spyOn(window, "fetch").mockImplementation(async (url, init) => {
    // The last part of a lease URL is the action, as in "session/claim". Other URLs give undefined
    // and go to the real service.
    const action = /session\/(\w+)$/.exec(String(url))?.[1] as Action | undefined;
    if (!action) return fetch(url, init);
    const second = Math.round((Date.now() - start) / 1000);
    requests.push(`${action} ${second}`);
    const code = responses(action, second);
    if (code === 0) throw new TypeError("Failed to fetch");
    const refusal = code === 401 ? { error: "not-authenticated" } : { error: "game-session-lost", message: ELSEWHERE };
    // The token contains the second, so a lease claimed again at 16 is "lease 16" and differs from
    // the first, "lease 0".
    return new Response(JSON.stringify(code === 200 ? { leaseToken: `lease ${second}` } : refusal), { status: code });
  });
  expect(await ops.startGame()).toBe(true);
  stopBackgroundMusic(); // it sets a timer for every beat
  return requests;
}

/**
 * `from` is included and `to` is not: `silentFrom(16, 43)` leaves seconds 16 to 42 without a
 * response and answers at 43, just before the lease would be given up.
 */
const silentFrom =
  (from: number, to: number): Responses =>
  (_, second) =>
    second >= from && second < to ? 0 : 200;

/**
 * Expected when the service stays silent. A lease claimed at 0 lasts until 45, and a failed
 * renewal ends the run once less than 1.2 s is left, so from 43.8. The tick at 43 may still fail
 * without harm, the one at 44 may not, which is why the rows stop at 43 and 45.
 */
const LEASE_LOST = "Online play authorization was lost.";

/** The last column says why the run has ended. Only an invalid token also ends the sign-in. */
test.each<[string, Responses, number, string?]>([
  ["every renewal succeeds", () => 200, 100],
  ["the service doesn't respond for a while", silentFrom(16, 43), 120],
  ["the service stops responding", silentFrom(16, 999), 43],
  ["the service stops responding until the lease ends", silentFrom(16, 999), 45, LEASE_LOST],
  ["the service has lost the lease", (action, second) => (action === "heartbeat" && second < 20 ? 409 : 200), 120],
  ["another page has claimed it", (action, second) => (action === "claim" && second === 0 ? 200 : 409), 17, ELSEWHERE],
  ["the token has expired", (action) => (action === "heartbeat" ? 401 : 200), 17, "Please log in again to play."],
])("a run when %s", async (_, answers, seconds, reason) => {
  await fly(answers);
  // The async variant lets the promises of one tick settle before the next, so a renewal is
  // finished when the following second begins.
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  expect([run.gameRunning, profile().canPlay()]).toEqual([!reason, !reason]);
  if (!reason) return;
  // Asks the row's own service what a renewal gets. Only the expired token gives 401, and that
  // must also remove the stored token.
  const isSignedOut = answers("heartbeat", 17) === 401;
  expect([profile().authenticated(), storedToken() !== ""]).toEqual([!isSignedOut, !isSignedOut]);
  window.dispatchEvent(new Event("online")); // the reason is still there when the network is back
  // After a sign-out the reason is on the sign-in card, otherwise it is part of the run's outcome.
  expect(isSignedOut ? status() : run.outcome).toContain(reason);
});

test("the lease is renewed after a third of its length, and survives a frozen page by 90 s", async () => {
  const requests = await fly((action, second) => (action === "heartbeat" && second < 18 ? 0 : 200));
  await vi.advanceTimersByTimeAsync(34_000);
  // A renewal is due when 66% of the 45 s is left, so 15.3 s after the last success, and the first
  // tick after that is at 16. The two failures are repeated each second. The success at 18 makes
  // the next one due at 33.3, so at 34.
  expect(requests).toEqual(["claim 0", "heartbeat 16", "heartbeat 17", "heartbeat 18", "heartbeat 34"]);
  // Moves the clock without running the intervals, as on a frozen page. The lease renewed at 34
  // ends at 79, and 90 s more gives 169: the clock now reads 168, and then 170.
  vi.setSystemTime(Date.now() + 134_000);
  expect(profile().canPlay()).toBe(true);
  vi.setSystemTime(Date.now() + 2000);
  expect(profile().canPlay()).toBe(false);
});

test("a page that is closed during a run releases the lease, and its last frames don't sign the pilot out", async () => {
  const requests = await fly(() => 200);
  window.dispatchEvent(new Event("pagehide"));
  // Runs one frame after the lease is released. It must neither claim a new lease nor treat the
  // missing one as a lost sign-in.
  ops.animate(performance.now());
  expect(requests).toEqual(["claim 0", "release 0"]);
  expect([profile().authenticated(), storedToken()]).toEqual([true, account.token]);
});

test("a paused run survives while the pilot and the service are away", async () => {
  await fly(silentFrom(10, 999));
  ops.toggleMenu();
  // Longer than the lease and its 90 s of grace together. While the run is paused, a renewal
  // without a response doesn't end it, however late it is.
  await vi.advanceTimersByTimeAsync(200_000);
  expect([run.gameRunning, run.menuPauseActive, profile().canPlay()]).toEqual([true, true, true]);
  ops.toggleMenu();
  expect(run.menuPauseActive).toBe(false);
});

test("pressing launch twice starts one run", async () => {
  await signIn();
  const before = progress.totalRunsStarted;
  // The second call finds the first one's lease request and waits for it, so both report success.
  expect(await Promise.all([ops.startGame(), ops.startGame()])).toEqual([true, true]);
  expect(progress.totalRunsStarted).toBe(before + 1);
});

test("a start that waits for a slow service shows the loading screen, and the last request counts", async () => {
  await signIn();
  const { fetch } = window;
  let answer = () => {};
  // The executor runs at once, so `answer` is the real resolver before anything can call it.
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  vi.spyOn(window, "fetch").mockImplementation(async (url, init) => {
    if (String(url).endsWith("claim")) await answered;
    return fetch(url, init);
  });
  // Both requests wait for the same held claim. When it is answered both resolve with true, but
  // the run that starts is the endless one.
  const starts = [ops.startGame({ sector: 1 }), ops.startGame({ mode: "endless" })];
  // `:modal` matches only while the dialog is open as a modal, so null means closed even if the
  // element is still in the page.
  const loadingScreen = () => document.querySelector("#virizaMegaLoading:modal");
  await expect.poll(loadingScreen).toBeTruthy();
  answer();
  expect([...(await Promise.all(starts)), run.mode, loadingScreen()]).toEqual([true, true, "endless", null]);
});

test("a refused start changes nothing and shows the reason once", async () => {
  await signIn();
  const before = progress.totalRunsStarted;
  // 12,001 ms is 12.001 s, which is rounded up to 13, so the player isn't told to try again too
  // early.
  const refusal = { error: "account-already-playing", message: "Ace is flying.", retryAfterMs: 12_001 };
  const { fetch } = window;
  vi.spyOn(window, "fetch").mockImplementation(async (url, init) =>
    String(url).endsWith("claim") ? new Response(JSON.stringify(refusal), { status: 409 }) : fetch(url, init),
  );
  const starts = await Promise.all([ops.startGame(), ops.startGame()]);
  expect([...starts, run.gameRunning, run.menuOpen, progress.totalRunsStarted]).toEqual([
    false,
    false,
    false,
    true,
    before,
  ]);
  expect(status()).toBe("Ace is flying. Try again in about 13 seconds.");
  // The status line already shows the reason, so a toast would be the second time.
  expect(document.querySelector(".viriza-mega-toast.error")).toBeNull();
  expect(lease.token).toBe("");
});

test.each([
  [() => login(" ", "x"), "Enter your pilot username and password."],
  [() => login("Nobody", "long enough"), "Wrong pilot name or password."],
  [() => register("a!", "long enough"), "Choose a pilot name with at least 2 letters or numbers."],
  [() => register("a-", "1234567"), "Password must contain 8 to 128 characters."],
  [() => register("Ace", "long enough", "long enuff"), "Passwords do not match."],
])("%s shows: %s", async (signIn, text) => {
  // `signIn` is the row's function here and hides the helper of that name.
  expect(await signIn()).toBe(false);
  expect(status()).toBe(text);
  // The button is disabled during the attempt and must work again afterwards, or the player
  // couldn't correct the input.
  expect(document.querySelector<HTMLButtonElement>("#dvLoginSubmit")?.disabled).toBe(false);
});

test("the loading screen shows the sign-in, and closes when it fails", async () => {
  const screen = () => document.querySelector("#virizaMegaLoading:modal")?.textContent;
  const signingIn = login("Nobody", "long enough");
  // Checked without awaiting anything, so the screen has to open within the call to `login`
  // itself.
  expect(screen()).toContain("Signing in and loading your pilot profile...");
  expect(await signingIn).toBe(false);
  expect(screen()).toBeUndefined();
});

test.each<[string, () => unknown]>([
  [
    "another tab hangs while it holds the lock",
    () => navigator.locks.request("kalvion-profile", () => new Promise(() => {})).catch(() => {}),
  ],
  [
    "the browser blocks storage and refuses locks",
    () => vi.spyOn(navigator.locks, "request").mockRejectedValue(new DOMException("The request was denied.")),
  ],
])("all syncs that wait for the lock are done, even if %s", async (_, blockLock) => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  blockLock();
  // `setTimeout` passes `tab` on to `done`, so the syncs resolve with 1 and 2. It isn't faked, so
  // each takes 50 real milliseconds.
  const syncs = [1, 2].map((tab) => withSyncLock(() => new Promise((done) => setTimeout(done, 50, tab))));
  // Only intervals follow this clock, so 20 s of waiting for the lock pass almost at once.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await Promise.all(syncs)).toEqual([1, 2]);
});

test("a guest whom the service has deleted keeps the progress", async () => {
  await signIn();
  const { accountId } = progress;
  progress.coins = 77;
  // A key that the service doesn't know has the same effect as a deleted guest: signing in has to
  // create a new account.
  localStorage.setItem("virizaGuestKey", "forgotten");
  expect(await profile().guest()).toBe(true);
  expect(progress.accountId).not.toBe(accountId);
  expect(progress.coins).toBe(77);
  expect(profile().storedGuest().name).toBe(progress.playerName);
});

test("a graphics quality is only synced if the pilot has chosen it", async () => {
  await signIn();
  const { accountId: id, playerName: username } = progress;
  const loadProfile = () => askService<{ profile: typeof progress; revision: number }>("/api/profile", account);
  /** Uploads a quality as another device of this pilot would. */
  const uploadElsewhere = async (quality: object) => {
    // The revision just read goes back with the upload, so the service takes it as a change to its
    // latest profile.
    const { profile, revision } = await loadProfile();
    const body = { profile: { ...profile, ...quality }, revision };
    await askService("/api/profile", { method: "PUT", token: account.token, body });
    await services.virizaOnlineProfile?.hydrate(account.token, { id, username, guest: true });
    return ops.getGraphicsQuality();
  };
  // Changes the profile, so that the sync has something to send.
  progress.coins += 1;
  await syncOnlineProfile();
  expect((await loadProfile()).profile).not.toHaveProperty("graphicsQuality");
  // Without `qualityChosen` the uploaded "high" counts as another device's automatic pick, and
  // this page keeps its own "low".
  expect(await uploadElsewhere({ graphicsQuality: "high" })).toBe("low");
  expect(await uploadElsewhere({ graphicsQuality: "medium", qualityChosen: true })).toBe("medium");
  ops.setGraphicsQuality("low");
  await syncOnlineProfile();
  expect((await loadProfile()).profile.graphicsQuality).toBe("low");
});

test("a setting from another device applies here at once", async () => {
  await signIn();
  progress.coins += 1;
  // Makes this profile the one that page and service agree on. The later merge can then tell that
  // the setting has changed only on the service.
  await syncOnlineProfile();
  const { profile, revision } = await askService<{ profile: { syncData: object }; revision: number }>(
    "/api/profile",
    account,
  );
  const syncData = { ...profile.syncData, drovanneV32Settings: { damageNumbers: false } };
  const body = { profile: { ...profile, syncData }, revision };
  await askService("/api/profile", { method: "PUT", token: account.token, body });
  // The local change makes this page upload with a revision that is now out of date, which leads
  // to the merge.
  progress.coins += 1;
  await syncOnlineProfile();
  // Checks the setting in use, not the stored section, because storing it alone wouldn't affect
  // the running game.
  expect(gameplay.damageNumbers).toBe(false);
});

test("a conflict resets the retry delay", async () => {
  await signIn();
  // Lengthens the delay for the next retry. Cancelling drops the timer but not that longer delay.
  retryLater(() => {});
  cancelUploads();
  const { profile, revision } = await askService<{ profile: object; revision: number }>("/api/profile", account);
  // Sends the same content back, just to move the service's revision past the one this page knows.
  // The next sync then meets a conflict.
  await askService("/api/profile", { method: "PUT", token: account.token, body: { profile, revision } });
  progress.coins += 1;
  await syncOnlineProfile();
  const wait = vi.spyOn(window, "setTimeout");
  retryLater(() => {});
  cancelUploads();
  // 5000 ms is the first delay. A longer one would mean that the conflict hadn't reset it.
  expect(wait).toHaveBeenLastCalledWith(expect.anything(), 5000);
});

test("a refused profile isn't sent again before it has changed, and logging out asks before deleting it", async () => {
  await signIn();
  progress.coins = 4321;
  // Builds a new response for each call, because a response's body can be read only once.
  const fetch = vi
    .spyOn(window, "fetch")
    .mockImplementation(async () => new Response('{"error":"body-too-large"}', { status: 413 }));
  await expect(syncOnlineProfile()).rejects.toThrow();
  expect(document.body.textContent).toContain("It is only saved on this device.");
  // Forgets the calls so far but keeps the 413 answer, so the next check counts only new requests.
  fetch.mockClear();
  syncIfChanged();
  expect(fetch).not.toHaveBeenCalled();

  // Not awaited yet: the logout waits for the player's answer, which is given below by the button
  // with the empty value, the one that cancels.
  const loggingOut = profile().logout();
  await expect.poll(() => document.querySelector("dialog.question")?.textContent).toContain("Log out without it?");
  document.querySelector<HTMLElement>('dialog.question [value=""]')?.click();
  await loggingOut;
  expect([profile().authenticated(), progress.coins]).toEqual([true, 4321]);

  // One coin more makes the profile differ from the refused one, so the next check sends it, with
  // 4322 coins.
  progress.coins += 1;
  fetch.mockRestore();
  syncIfChanged();
  expect(await upload.inFlight).toMatchObject({ coins: 4322 });
});

test.each([
  ["nothing", 200, {}],
  ["no profile", 200, { profile: null, revision: 9 }],
  ["a profile without coins", 200, { profile: {}, revision: 9 }],
  ["a conflict with nothing", 409, { error: "profile-conflict" }],
  ["a conflict with an empty profile", 409, { error: "profile-conflict", profile: {}, revision: 9 }],
])("an upload with %s as the response changes nothing here", async (_, status, answer) => {
  await signIn();
  progress.coins = 300;
  const { fetch } = window;
  // Only uploads get the faulty answer. Other requests, such as loading the profile, still reach
  // the service.
  vi.spyOn(window, "fetch").mockImplementation(async (url, init) =>
    init?.method === "PUT" ? new Response(JSON.stringify(answer), { status }) : fetch(url, init),
  );
  await expect(syncOnlineProfile()).rejects.toThrow("invalid response");
  vi.restoreAllMocks();
  expect(progress.coins).toBe(300);
  // The failed upload must not count as agreed on. If it did, this sync would find no change and
  // resolve with false.
  expect(await syncOnlineProfile()).toMatchObject({ coins: 300 });
});
