/** Tests accounts: one pilot on two devices, and interruptions of the online service. */
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { openPage, press, SMALL } from "./browser.ts";
import { runService } from "./run-service.ts";
import { waitForSignIn } from "./sign-in.ts";
import { until } from "./until.ts";

const coins = (page: Page) => page.evaluate<number>("progress.coins");
const status = (page: Page) => page.evaluate<string>("document.querySelector('.dv-refusal').textContent");

/** Each retry needs a new name, because the previous attempt has registered its own. */
let tries = 0;
const pilot = () => `Two Worlds ${tries}`;

async function signIn(page: Page): Promise<void> {
  await page.waitForSelector("#dvBoot", { state: "detached" }); // the loading screen would catch the click
  await page.fill("#dvLoginUser", pilot());
  await page.fill("#dvLoginPass", "long enough");
  await press(page, "#dvLoginSubmit");
  await waitForSignIn(page);
}

test("a guest can play immediately, save the progress to an account, and continue on another device", async () => {
  tries++;
  const { page: first } = await openPage({ ...SMALL, isNew: true });
  await press(first, "#dvGuestPlay");
  await until(first, "gameRunning");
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
  await until(first, "!virizaOnlineProfile.isGuest()");

  // Sign in on another device. This signs out the first one, which only notices that later.
  const { page: second } = await openPage({ ...SMALL, isNew: true });
  await signIn(second);
  expect(await coins(second)).toBe(120);
  await first.evaluate("progress.coins += 30; saveProgress(true)");
  await second.evaluate("progress.coins += 5; saveProgress(true); virizaOnlineProfile.sync()");
  await until(first, "!virizaOnlineProfile.authenticated()");
  expect(await coins(first)).toBe(150);
  expect(await first.evaluate("[dvLoginUser.value, document.activeElement.id]")).toEqual([pilot(), "dvLoginPass"]);
  await signIn(first);
  expect(await coins(first)).toBe(155);

  // Logging out during a run keeps the run's experience, even if a response with an older profile arrives late.
  await first.evaluate(`{
    const { fetch } = window;
    window.fetch = (...request) => fetch(...request).finally(() => new Promise((done) => setTimeout(done, 1000)));
  }`);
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
  await until(first, "localStorage.virizaAccountToken === undefined && window.progress?.coins === 0");
  await signIn(first);
  expect(await coins(first)).toBe(155);
  expect(await first.evaluate("progress.pilotXp")).toBeGreaterThan(1000);
});

test("only one device can play at a time", async () => {
  const { page: flying } = await openPage(SMALL);
  const { page: waiting } = await openPage({ ...SMALL, isNew: true });
  // Copy the sign-in to the other device, so that both stay signed in.
  const keys = ["virizaAccountToken", "virizaAccountTokenStateV1", "virizaGuestKey", "virizaGuestName"];
  const signIns = await flying.evaluate<string>(
    `JSON.stringify(${JSON.stringify(keys)}.map((key) => localStorage[key]))`,
  );
  await flying.evaluate("virizaOnlineProfile.sync()");
  await waiting.evaluate(`${JSON.stringify(keys)}.forEach((key, i) => { localStorage[key] = ${signIns}[i]; })`);
  await waiting.reload();
  await waitForSignIn(waiting);

  expect(await flying.evaluate("startGame()")).toBe(true);
  await press(waiting, "#dvLaunch");
  await until(waiting, "document.querySelector('.dv-refusal').dataset.tone === 'error'");
  expect(await status(waiting)).toMatch(/flying on another device.* Try again in about \d+ seconds\.$/);
  expect(await waiting.evaluate("[gameRunning, menuOpen]")).toEqual([false, true]);

  await flying.evaluate("gameOver('')");
  await until(flying, "virizaOnlineProfile.session().gameSessionToken === ''");
  await expect.poll(() => waiting.evaluate("startGame()")).toBe(true);
});

test("a run continues after the browser's Back and Forward", async () => {
  const { page } = await openPage(SMALL);
  await page.evaluate("startGame()");
  const lease = () => page.evaluate<string>("virizaOnlineProfile.session().gameSessionToken");
  const before = await lease();
  await page.evaluate("window.isSamePage = true; progress.coins += 5"); // leave the page during an upload
  const authorization = `Bearer ${await page.evaluate("localStorage.virizaAccountToken")}`;
  await page.goto(`${page.url()}api/health`);

  // Meanwhile the pilot can play on another device.
  const session = async (act: string, leaseToken?: string) => {
    const body = JSON.stringify({ sessionId: "elsewhere", leaseToken });
    const answer = await fetch(new URL(`session/${act}`, page.url()), {
      method: "POST",
      headers: { authorization },
      body,
    });
    return (await answer.json()) as { leaseToken: string };
  };
  await expect.poll(async () => (await session("claim")).leaseToken).toBeTruthy();
  await session("release", (await session("claim")).leaseToken);

  await page.goBack({ waitUntil: "commit" });
  await until(
    page,
    `window.isSamePage && ![${JSON.stringify(before)}, ""].includes(
    virizaOnlineProfile.session().gameSessionToken)`,
  );
  expect(await page.evaluate("[gameRunning, menuPauseActive, virizaOnlineProfile.canPlay()]")).toEqual([
    true,
    true,
    true,
  ]);
});

test("no progress is lost if the service crashes during a run", async () => {
  const { address, start, kill } = await runService();
  const { page } = await openPage({ ...SMALL, address });
  await page.evaluate("startGame()");
  await page.evaluate("progress.coins = 40; saveProgress(true); virizaOnlineProfile.sync()");
  await kill();
  await page.evaluate("progress.coins += 60; saveProgress(true); virizaOnlineProfile.sync().catch(() => {})");
  expect(await page.evaluate("gameRunning")).toBe(true);

  await start();
  // The game session survives the restart, and the page uploads the progress made meanwhile.
  await page.waitForResponse((answer) => answer.url().endsWith("/api/profile") && answer.ok(), { timeout: 60_000 });
  expect(await page.evaluate("gameRunning && virizaOnlineProfile.canPlay()")).toBe(true);
  await page.evaluate("gameOver('')");
  const earned = await coins(page); // including coins from the run itself
  expect(earned).toBeGreaterThanOrEqual(100);
  await page.reload();
  await waitForSignIn(page);
  expect(await coins(page)).toBe(earned);

  // If the service is down, logging out shows a warning and can be cancelled.
  await kill();
  await page.evaluate("progress.coins += 1");
  await press(page, "#dvLogout");
  await page.waitForSelector("text=Your latest progress could not be saved online. Log out without it?");
  await press(page, "dialog button[value='']");
  await waitForSignIn(page);
  expect(await coins(page)).toBe(earned + 1);
});
