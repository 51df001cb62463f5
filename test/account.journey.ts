/** Tests accounts: one pilot on two devices, and interruptions of the online service. */
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { openPage, press, SMALL } from "./browser.ts";
import { runService } from "./run-service.ts";
import { waitForSignIn } from "./sign-in.ts";
import { until } from "./until.ts";

/**
 * The string runs in the page, where `progress` is a global of the game.
 */
const coins = (page: Page) => page.evaluate<number>("progress.coins");

/** Each retry needs a new name, because the previous attempt has registered its own. */
let tries = 0;
/**
 * Reads `tries` at each call, so the name stays the same within one attempt, on both devices.
 */
const pilot = () => `Two Worlds ${tries}`;

/**
 * Needs a page that shows the sign-in form, and returns once the pilot is signed in.
 */
async function signIn(page: Page): Promise<void> {
  await page.waitForSelector("#dvBoot", { state: "detached" }); // the loading screen would catch the click
  await page.fill("#dvLoginUser", pilot());
  await page.fill("#dvLoginPass", "long enough");
  await press(page, "#dvLoginSubmit");
  await waitForSignIn(page);
}

test("a guest can play immediately, save the progress to an account, and continue on another device", async () => {
  // Comes before the first use of `pilot()`, so the first attempt registers "Two Worlds 1" and a
  // retry "Two Worlds 2".
  tries++;
  const { page: first } = await openPage({ ...SMALL, isNew: true });
  await press(first, "#dvGuestPlay");
  await until(first, "gameRunning");
  // Ends the run after setting the coins. The reload then shows that a guest's progress outlives
  // the page, before any account exists.
  await first.evaluate("progress.coins = 120; gameOver('')");
  await first.reload();
  await waitForSignIn(first);
  expect(await coins(first)).toBe(120);

  await first.evaluate("virizaGuest.openSaveForm()");
  for (const [field, value] of [
    ["username", pilot()],
    ["password", "long enough"],
    ["confirm", "long enough"],
  ]) {
    await first.fill(`#dvGuestModal [name=${field}]`, value as string);
  }
  await press(first, ".dv-guest-submit");
  // The form is submitted asynchronously. The second device can only sign in once the account
  // exists.
  await until(first, "!virizaOnlineProfile.isGuest()");

  // Sign in on another device. This signs out the first one, which only notices that later.
  const { page: second } = await openPage({ ...SMALL, isNew: true });
  await signIn(second);
  expect(await coins(second)).toBe(120);
  // The first device still believes it is signed in and adds 30 to its own 120. The second adds 5
  // to the same 120, so the two now hold different changes to one profile.
  await first.evaluate("progress.coins += 30; saveProgress(true)");
  await second.evaluate("progress.coins += 5; saveProgress(true); virizaOnlineProfile.sync()");
  await until(first, "!virizaOnlineProfile.authenticated()");
  // Being signed out must not discard the local coins: 120 + 30 = 150, without the 5 of the other
  // device.
  expect(await coins(first)).toBe(150);
  // The form already contains the pilot's name and the focus is on the password, so only that has
  // to be typed.
  expect(await first.evaluate("[dvLoginUser.value, document.activeElement.id]")).toEqual([pilot(), "dvLoginPass"]);
  await signIn(first);
  // Signing in merges both changes instead of letting one profile replace the other: 120 + 30 + 5
  // = 155.
  expect(await coins(first)).toBe(155);

  // Logging out during a run keeps the run's experience, even if a response with an older profile arrives late.
  await first.evaluate(`{
    const { fetch } = window;
    window.fetch = (...request) => fetch(...request).finally(() => new Promise((done) => setTimeout(done, 1000)));
  }`);
  // From here on each response reaches the page a second late, because the replaced `fetch` holds
  // it back after it has arrived.
  await first.evaluate("startGame()");
  await first.evaluate("xpScore = 4000; toggleMenu()");
  // Meanwhile the profile also changes on the server, as it does for a weekly reward.
  await first.evaluate(`(async () => {
    const headers = { authorization: "Bearer " + localStorage.virizaAccountToken };
    const { profile, revision } = await (await fetch("api/profile", { headers })).json();
    await fetch("api/profile", { method: "PUT", headers, body: JSON.stringify({ profile, revision }) });
  })()`);
  await press(first, "#dvLogout");
  await press(first, "dialog button[value=ok]");
  // Waits for both signs of a finished logout: the token is gone and the page's progress is reset.
  // Signing in earlier could still find the old session.
  await until(first, "localStorage.virizaAccountToken === undefined && window.progress?.coins === 0");
  await signIn(first);
  // The coins are unchanged, and the experience can only come from the run that the logout
  // interrupted.
  expect(await coins(first)).toBe(155);
  expect(await first.evaluate("progress.pilotXp")).toBeGreaterThan(1000);
});

// Both tabs share one browser context, and so the same `localStorage` and account token. Only the
// game session passes from one tab to the other.
test("a launch ends the pilot's run in another tab, which is booked there, and both tabs stay signed in", async () => {
  const { page: first } = await openPage(SMALL);
  const second = await first.context().newPage();
  await second.goto(first.url());
  await waitForSignIn(second);
  const earn = (page: Page, amount: number) => page.evaluate(`progress.coins += ${amount}; saveProgress(true)`);

  await first.evaluate("startGame()");
  await first.evaluate("score = 5000; toggleMenu()");
  // These 100 coins belong to the run that the second tab's launch is about to end.
  await earn(first, 100);
  // The tabs swap roles after the first round, so each one takes the run over once and loses it
  // once.
  for (const [flying, waiting] of [
    [second, first],
    [first, second],
  ] as const) {
    await press(flying, "#dvLaunch");
    await until(flying, "gameRunning");
    await earn(flying, 30);
    // Nothing is done in the waiting tab; it has to notice the other launch by itself.
    await until(waiting, "!gameRunning");
    const outcome = await waiting.textContent("#dvOutcome");
    expect(outcome).toContain("Run over. This pilot is flying on another device or in another window. Score");
    // Coins that are earned after the run was ended must still reach the account, although the
    // other tab is flying.
    await earn(waiting, 7);
    await waiting.evaluate("virizaOnlineProfile.sync()");
    expect(await flying.evaluate("gameRunning && virizaOnlineProfile.canPlay()")).toBe(true);
    expect(await waiting.evaluate("virizaOnlineProfile.authenticated()")).toBe(true);
  }
  // Uploads what the first tab earned while flying in the last round, before the profile is read
  // from the server.
  await first.evaluate("virizaOnlineProfile.sync()");
  // Rewards in `paidOnce` also count as coins, so they are subtracted to leave only what the test
  // itself added.
  const saved = await first.evaluate(`(async () => {
    const headers = { authorization: "Bearer " + localStorage.virizaAccountToken };
    const { coins, paidOnce, bestScore } = (await (await fetch("api/profile", { headers })).json()).profile;
    return { bestScore, earned: coins - Object.values(paidOnce).reduce((sum, reward) => sum + reward, 0) };
  })()`);
  // Each round adds 30 in the flying tab and 7 in the waiting one, so 100 + 2 × 37 = 174. The best
  // score shows that the first tab's interrupted run was booked.
  expect(saved).toEqual({ bestScore: 5000, earned: 100 + 2 * 37 });
});

test("a run continues after the browser's Back and Forward", async () => {
  const { page } = await openPage(SMALL);
  await page.evaluate("startGame()");
  const lease = () => page.evaluate<string>("virizaOnlineProfile.session().gameSessionToken");
  const before = await lease();
  // The marker lives only in this page's memory. It is still there after Back if the browser kept
  // the page, and gone if the page was loaded anew.
  await page.evaluate("window.isSamePage = true; progress.coins += 5"); // leave the page during an upload
  const authorization = `Bearer ${await page.evaluate("localStorage.virizaAccountToken")}`;
  await page.goto(`${page.url()}api/health`);

  // Meanwhile the pilot can play on another device.
  const session = async (act: string, leaseToken?: string) => {
    // Plays the part of the other device: the same account, but a different session id.
    const body = JSON.stringify({ sessionId: "elsewhere", leaseToken });
    const answer = await fetch(new URL(`session/${act}`, page.url()), {
      method: "POST",
      headers: { authorization },
      body,
    });
    return (await answer.json()) as { leaseToken: string };
  };
  // Claiming may fail until the page that was left has given up its session, so it is repeated
  // until a token comes back.
  await expect.poll(async () => (await session("claim")).leaseToken).toBeTruthy();
  // The poll doesn't hand over its token, so this claims again to get one, and releases it so that
  // the page can continue.
  await session("release", (await session("claim")).leaseToken);

  // A page that the browser kept doesn't fire its load event again, so this only waits for the
  // navigation itself.
  await page.goBack({ waitUntil: "commit" });
  // A token that is neither the old one nor empty shows that the page has claimed a new session.
  await until(
    page,
    `window.isSamePage && ![${JSON.stringify(before)}, ""].includes(
    virizaOnlineProfile.session().gameSessionToken)`,
  );
  // The run is still there, but paused, so the pilot doesn't return into the middle of a fight.
  expect(await page.evaluate("[gameRunning, menuPauseActive, virizaOnlineProfile.canPlay()]")).toEqual([
    true,
    true,
    true,
  ]);
});

test("no progress is lost if the service crashes during a run", async () => {
  // This journey has a service of its own, because it kills it.
  const { address, start, kill } = await runService();
  const { page } = await openPage({ ...SMALL, address });
  await page.evaluate("startGame()");
  // The 40 coins are uploaded before the crash; the 60 below exist only in the page until the
  // service is back.
  await page.evaluate("progress.coins = 40; saveProgress(true); virizaOnlineProfile.sync()");
  await kill();
  // The upload is bound to fail here. Without the `catch`, its rejection would fail the test.
  await page.evaluate("progress.coins += 60; saveProgress(true); virizaOnlineProfile.sync().catch(() => {})");
  expect(await page.evaluate("gameRunning")).toBe(true);

  await start();
  // The game session survives the restart, and the page uploads the progress made meanwhile.
  await page.waitForResponse((answer) => answer.url().endsWith("/api/profile") && answer.ok(), { timeout: 60_000 });
  expect(await page.evaluate("gameRunning && virizaOnlineProfile.canPlay()")).toBe(true);
  await page.evaluate("gameOver('')");
  const earned = await coins(page); // including coins from the run itself
  // At least 40 + 60 = 100, plus whatever the run itself brought in.
  expect(earned).toBeGreaterThanOrEqual(100);
  await page.reload();
  await waitForSignIn(page);
  // After the reload the page must show exactly the same number, so nothing is lost or counted
  // twice.
  expect(await coins(page)).toBe(earned);

  // If the service is down, logging out shows a warning and can be cancelled.
  await kill();
  // Gives the logout something unsaved to warn about.
  await page.evaluate("progress.coins += 1");
  await press(page, "#dvLogout");
  await page.waitForSelector("text=Your latest progress could not be saved online. Log out without it?");
  await press(page, "dialog button[value='']");
  await waitForSignIn(page);
  // Cancelling keeps both the session and the coin that couldn't be uploaded.
  expect(await coins(page)).toBe(earned + 1);
});
