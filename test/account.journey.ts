/** One pilot on two devices, and a service that comes and goes. */
import { type ChildProcess, spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright";
import { expect, onTestFinished, test } from "vitest";
import { openPage } from "./browser.ts";
import { freePort } from "./free-port.ts";
import { signedIn } from "./signed-in.ts";
import { until } from "./until.ts";

const SMALL = { width: 640, height: 360, calm: true };
/** A click without waiting for an even picture, which a calm page never shows. */
const press = (page: Page, selector: string) => page.click(selector, { force: true });
const coins = (page: Page) => page.evaluate<number>("progress.coins");
const status = (page: Page) => page.evaluate<string>("document.querySelector('.dv-refusal').textContent");

/** A name for each try: the one before has taken its own. */
let tries = 0;
const pilot = () => `Two Worlds ${tries}`;

async function signIn(page: Page): Promise<void> {
  await page.waitForSelector("#dvBoot", { state: "detached" }); // it would take the forced click
  await page.fill("#dvLoginUser", pilot());
  await page.fill("#dvLoginPass", "long enough");
  await press(page, "#dvLoginSubmit");
  await signedIn(page);
}

test("a guest plays at once, keeps the progress for good and goes on elsewhere", { timeout: 300_000 }, async () => {
  tries++;
  const { page: first } = await openPage({ ...SMALL, isNew: true });
  await press(first, "#dvGuestPlay");
  await until(first, "gameRunning");
  await first.evaluate("progress.coins = 120; gameOver('')");
  await first.reload();
  await signedIn(first);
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

  // Another device finds the same pilot; the first has still to hear that it was signed out there.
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

  // Whoever gives up a run for it keeps the run's experience, also while an older record is still on its way.
  await first.evaluate(`{
    const { fetch } = window;
    window.fetch = (...request) => fetch(...request).finally(() => new Promise((done) => setTimeout(done, 1000)));
  }`);
  await first.evaluate("startGame()");
  await first.evaluate("xpScore = 4000; toggleMenu()");
  // The service has written, too, as it does for a weekly reward.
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

test("one device flies at a time", { timeout: 300_000 }, async () => {
  const { page: flying } = await openPage(SMALL);
  const { page: waiting } = await openPage({ ...SMALL, isNew: true });
  // The same sign-in on another machine: neither ends the other's.
  const keys = ["virizaAccountToken", "virizaAccountTokenStateV1", "virizaGuestKey", "virizaGuestName"];
  const signIns = await flying.evaluate<string>(
    `JSON.stringify(${JSON.stringify(keys)}.map((key) => localStorage[key]))`,
  );
  await flying.evaluate("virizaOnlineProfile.sync()");
  await waiting.evaluate(`${JSON.stringify(keys)}.forEach((key, i) => { localStorage[key] = ${signIns}[i]; })`);
  await waiting.reload();
  await signedIn(waiting);

  expect(await flying.evaluate("startGame()")).toBe(true);
  await press(waiting, "#dvLaunch");
  await until(waiting, "document.querySelector('.dv-refusal').dataset.tone === 'error'");
  expect(await status(waiting)).toMatch(/flying on another device.* Try again in about \d+ seconds\.$/);
  expect(await waiting.evaluate("[gameRunning, menuOpen]")).toEqual([false, true]);

  await flying.evaluate("gameOver('')");
  await until(flying, "virizaOnlineProfile.session().gameSessionToken === ''");
  await expect.poll(() => waiting.evaluate("startGame()"), { timeout: 10_000 }).toBe(true);
});

test("Back and Forward bring a run back as it was", { timeout: 300_000 }, async () => {
  const { page } = await openPage(SMALL);
  await page.evaluate("startGame()");
  const lease = () => page.evaluate<string>("virizaOnlineProfile.session().gameSessionToken");
  const before = await lease();
  await page.evaluate("window.isSamePage = true; progress.coins += 5"); // an upload is under way while it leaves
  const authorization = `Bearer ${await page.evaluate("localStorage.virizaAccountToken")}`;
  await page.goto(`${page.url()}api/health`);

  // Meanwhile the pilot may fly elsewhere.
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

test("a service that dies in the middle of a run costs nothing", { timeout: 300_000 }, async () => {
  const dataDir = mkdtempSync(join(tmpdir(), "kalvion-restart-"));
  const port = await freePort();
  let service: ChildProcess | undefined;
  const start = () => {
    const env = { ...process.env, PORT: String(port), HOST: "127.0.0.1", KALVION_DATA: dataDir };
    service = spawn(process.execPath, ["--import", "tsx", "service/main.ts"], {
      env,
      stdio: ["ignore", "pipe", "inherit"],
    });
    return new Promise((resolve) => service?.stdout?.once("data", resolve));
  };
  const kill = () => {
    const gone = new Promise((resolve) => service?.once("exit", resolve));
    service?.kill("SIGKILL");
    return gone;
  };
  onTestFinished(() => {
    service?.kill("SIGKILL");
    rmSync(dataDir, { recursive: true, maxRetries: 5 });
  });

  await start();
  const { page } = await openPage({ ...SMALL, address: `http://127.0.0.1:${port}/` });
  await page.evaluate("startGame()");
  await page.evaluate("progress.coins = 40; saveProgress(true); virizaOnlineProfile.sync()");
  await kill();
  await page.evaluate("progress.coins += 60; saveProgress(true); virizaOnlineProfile.sync().catch(() => {})");
  expect(await page.evaluate("gameRunning")).toBe(true);

  await start();
  // The right to fly outlives the service: the page renews it, and uploads what has come up since.
  await page.waitForResponse((answer) => answer.url().endsWith("/session/heartbeat") && answer.ok());
  expect(await page.evaluate("gameRunning && virizaOnlineProfile.canPlay()")).toBe(true);
  await page.evaluate("gameOver('')");
  const earned = await coins(page); // some fell in the run itself
  expect(earned).toBeGreaterThanOrEqual(100);
  await page.reload();
  await signedIn(page);
  expect(await coins(page)).toBe(earned);

  // Without a service a pilot who logs out is warned, and may stay.
  await kill();
  await page.evaluate("progress.coins += 1");
  await press(page, "#dvLogout");
  await page.waitForSelector("text=Your latest progress could not be saved online. Log out without it?");
  await press(page, "dialog button[value='']");
  await signedIn(page);
  expect(await coins(page)).toBe(earned + 1);
});
