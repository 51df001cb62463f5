import { afterEach, beforeAll, expect, test, vi } from "vitest";
import { openGame } from "../../../../test/open-game";
import { askService } from "../../core/browser/ask-service";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { gameplay } from "../../core/state/settings";
import { stopBackgroundMusic } from "../../engine/audio/soundtrack";
import { syncOnlineProfile } from "./cloud-sync";
import { inTurn } from "./last-agreed";
import { login, register } from "./sign-in";
import { account, lease } from "./state";
import { storedToken } from "./stored-sign-in";
import { cancelUploads, retryLater, upload } from "./upload-state";

const profile = () => services.virizaOnlineProfile as NonNullable<typeof services.virizaOnlineProfile>;
const status = () => document.getElementById("dvLoginStatus")?.textContent;

beforeAll(async () => {
  await openGame(1, { signedIn: false });
  window.requestAnimationFrame = () => 0; // nothing here is seen, and pictures take time
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  ops.gameOver("");
});

/** A second sign-in would end the token with which the last test's run is still being wound up. */
const signIn = async () => profile().authenticated() || (await profile().guest());

type Act = "claim" | "heartbeat" | "release";
/** What the service answers, by the second of the run; 0 = nothing comes. */
type Answers = (act: Act, second: number) => number;

/** Starts a run under a clock that the test moves, with a service that answers about leases as told. */
async function fly(answers: Answers): Promise<string[]> {
  await signIn();
  vi.useFakeTimers({ toFake: ["Date", "setInterval", "clearInterval"] });
  const start = Date.now();
  const asked: string[] = [];
  const { fetch } = window;
  vi.spyOn(window, "fetch").mockImplementation(async (url, init) => {
    const act = /session\/(\w+)$/.exec(String(url))?.[1] as Act | undefined;
    if (!act) return fetch(url, init);
    const second = Math.round((Date.now() - start) / 1000);
    asked.push(`${act} ${second}`);
    const code = answers(act, second);
    if (code === 0) throw new TypeError("Failed to fetch");
    const refusal = { error: code === 401 ? "not-authenticated" : "game-session-lost" };
    return new Response(JSON.stringify(code === 200 ? { leaseToken: `lease ${second}` } : refusal), { status: code });
  });
  expect(await ops.startGame()).toBe(true);
  stopBackgroundMusic(); // it has a timer for every beat
  return asked;
}

const silentFrom =
  (from: number, to: number): Answers =>
  (_, second) =>
    second >= from && second < to ? 0 : 200;

test.each<[string, Answers, number, boolean]>([
  ["every renewal is heard", () => 200, 100, true],
  ["the service is silent for a while", silentFrom(16, 43), 120, true],
  ["the service stays silent", silentFrom(16, 999), 43, true],
  ["the service stays silent to the end of the lease", silentFrom(16, 999), 45, false],
  ["the service has lost the lease", (act, second) => (act === "heartbeat" && second < 20 ? 409 : 200), 120, true],
  ["another device has taken it", (act, second) => (act === "claim" && second === 0 ? 200 : 409), 17, false],
  ["the token has ended", (act) => (act === "heartbeat" ? 401 : 200), 17, false],
])("a run when %s", async (_, answers, seconds, goesOn) => {
  await fly(answers);
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  expect([run.gameRunning, profile().canPlay()]).toEqual([goesOn, goesOn]);
  if (!goesOn) expect(status()).toBe("Online play authorization was lost. Please log in again to play.");
});

test("the lease is renewed from a third of its length on, and outlives a stall by 90 s", async () => {
  const asked = await fly((act, second) => (act === "heartbeat" && second < 18 ? 0 : 200));
  await vi.advanceTimersByTimeAsync(34_000);
  expect(asked).toEqual(["claim 0", "heartbeat 16", "heartbeat 17", "heartbeat 18", "heartbeat 34"]);
  vi.setSystemTime(Date.now() + 134_000);
  expect(profile().canPlay()).toBe(true);
  vi.setSystemTime(Date.now() + 2000);
  expect(profile().canPlay()).toBe(false);
});

test("a page that closes in the middle of a run gives the lease back, and its last frames sign nobody out", async () => {
  const asked = await fly(() => 200);
  window.dispatchEvent(new Event("pagehide"));
  ops.animate(performance.now());
  expect(asked).toEqual(["claim 0", "release 0"]);
  expect([profile().authenticated(), storedToken()]).toEqual([true, account.token]);
});

test("a paused run waits for the pilot and for the service", async () => {
  await fly(silentFrom(10, 999));
  ops.toggleMenu();
  await vi.advanceTimersByTimeAsync(200_000);
  expect([run.gameRunning, run.menuPauseActive, profile().canPlay()]).toEqual([true, true, true]);
  ops.toggleMenu();
  expect(run.menuPauseActive).toBe(false);
});

test("pressing launch twice starts one run", async () => {
  await signIn();
  const before = progress.totalRunsStarted;
  expect(await Promise.all([ops.startGame(), ops.startGame()])).toEqual([true, true]);
  expect(progress.totalRunsStarted).toBe(before + 1);
});

test("a launch that waits for a slow service is seen to wait, and the last wish counts", async () => {
  await signIn();
  const { fetch } = window;
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  vi.spyOn(window, "fetch").mockImplementation(async (url, init) => {
    if (String(url).endsWith("claim")) await answered;
    return fetch(url, init);
  });
  const starts = [ops.startGame({ sector: 1 }), ops.startGame({ mode: "endless" })];
  const cover = () => document.querySelector("#virizaMegaLoading:modal");
  await vi.waitUntil(cover);
  answer();
  expect([...(await Promise.all(starts)), run.mode, cover()]).toEqual([true, true, "endless", null]);
});

test("a refused start changes nothing and says why, once", async () => {
  await signIn();
  const before = progress.totalRunsStarted;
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
  expect(document.querySelector(".viriza-mega-toast.error")).toBeNull();
  expect(lease.token).toBe("");
});

test.each([
  [() => login(" ", "x"), "Enter your pilot username and password."],
  [() => login("Nobody", "long enough"), "Wrong pilot name or password."],
  [() => register("a!", "long enough"), "Choose a pilot name with at least 2 letters or numbers."],
  [() => register("a-", "1234567"), "Password must contain 8 to 128 characters."],
  [() => register("Ace", "long enough", "long enuff"), "Passwords do not match."],
])("%s tells: %s", async (signIn, text) => {
  expect(await signIn()).toBe(false);
  expect(status()).toBe(text);
  expect(document.querySelector<HTMLButtonElement>("#dvLoginSubmit")?.disabled).toBe(false);
});

test("the loading screen says what goes on, and leaves with a sign-in that fails", async () => {
  const screen = () => document.querySelector("#virizaMegaLoading:modal")?.textContent;
  const signingIn = login("Nobody", "long enough");
  expect(screen()).toContain("Signing in and loading your pilot profile...");
  expect(await signingIn).toBe(false);
  expect(screen()).toBeUndefined();
});

test.each<[string, () => unknown]>([
  ["a tab hangs in it", () => navigator.locks.request("kalvion-profile", () => new Promise(() => {})).catch(() => {})],
  [
    "the browser keeps nothing and refuses it",
    () => vi.spyOn(navigator.locks, "request").mockRejectedValue(new DOMException("The request was denied.")),
  ],
])("all who wait for their turn get it, also when %s", async (_, hinder) => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  hinder();
  const works = [1, 2].map((tab) => inTurn(() => new Promise((done) => setTimeout(done, 50, tab))));
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await Promise.all(works)).toEqual([1, 2]);
});

test("a guest whom the service has forgotten keeps what was reached", async () => {
  await signIn();
  const { accountId } = progress;
  progress.coins = 77;
  localStorage.setItem("virizaGuestKey", "forgotten");
  expect(await profile().guest()).toBe(true);
  expect(progress.accountId).not.toBe(accountId);
  expect(progress.coins).toBe(77);
  expect(profile().storedGuest().name).toBe(progress.playerName);
});

test("a quality travels only when a pilot has picked it", async () => {
  await signIn();
  const { accountId: id, playerName: username } = progress;
  const there = () => askService<{ profile: typeof progress; revision: number }>("/api/profile", account);
  /** Another device of this pilot uploads its quality. */
  const arrives = async (quality: object) => {
    const { profile, revision } = await there();
    const body = { profile: { ...profile, ...quality }, revision };
    await askService("/api/profile", { method: "PUT", token: account.token, body });
    await services.virizaOnlineProfile?.hydrate(account.token, { id, username, guest: true });
    return ops.getGraphicsQuality();
  };
  progress.coins += 1;
  await syncOnlineProfile();
  expect((await there()).profile).not.toHaveProperty("graphicsQuality");
  expect(await arrives({ graphicsQuality: "high" })).toBe("low");
  expect(await arrives({ graphicsQuality: "medium", qualityChosen: true })).toBe("medium");
  ops.setGraphicsQuality("low");
  await syncOnlineProfile();
  expect((await there()).profile.graphicsQuality).toBe("low");
});

test("what the pilot sets on another device holds here at once", async () => {
  await signIn();
  progress.coins += 1;
  await syncOnlineProfile();
  const { profile, revision } = await askService<{ profile: { syncData: object }; revision: number }>(
    "/api/profile",
    account,
  );
  const syncData = { ...profile.syncData, drovanneV32Settings: { damageNumbers: false } };
  const body = { profile: { ...profile, syncData }, revision };
  await askService("/api/profile", { method: "PUT", token: account.token, body });
  progress.coins += 1;
  await syncOnlineProfile();
  expect(gameplay.damageNumbers).toBe(false);
});

test("a conflict is an answer: the next failure is tried again as soon as a first one", async () => {
  await signIn();
  await vi.waitUntil(() => !upload.inFlight);
  retryLater(() => {});
  cancelUploads();
  const { profile, revision } = await askService<{ profile: object; revision: number }>("/api/profile", account);
  await askService("/api/profile", { method: "PUT", token: account.token, body: { profile, revision } });
  progress.coins += 1;
  await syncOnlineProfile();
  const wait = vi.spyOn(window, "setTimeout");
  retryLater(() => {});
  cancelUploads();
  expect(wait).toHaveBeenLastCalledWith(expect.anything(), 5000);
});

test.each([
  ["nothing", 200, {}],
  ["no profile", 200, { profile: null, revision: 9 }],
  ["a profile without coins", 200, { profile: {}, revision: 9 }],
  ["a conflict with nothing", 409, { error: "profile-conflict" }],
  ["a conflict with an empty profile", 409, { error: "profile-conflict", profile: {}, revision: 9 }],
])("an upload that is answered with %s changes nothing here", async (_, status, answer) => {
  await signIn();
  await vi.waitUntil(() => !upload.inFlight); // the last run's result
  progress.coins = 300;
  const { fetch } = window;
  vi.spyOn(window, "fetch").mockImplementation(async (url, init) =>
    init?.method === "PUT" ? new Response(JSON.stringify(answer), { status }) : fetch(url, init),
  );
  await expect(syncOnlineProfile()).rejects.toThrow("invalid response");
  vi.restoreAllMocks();
  expect(progress.coins).toBe(300);
  expect(await syncOnlineProfile()).toMatchObject({ coins: 300 });
});
