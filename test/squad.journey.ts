/**
 * Tests co-op with two pilots on two devices: invite link, shared meteors, revival, a pilot who leaves, and a lost
 * connection.
 */
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { openPage, SMALL } from "./browser.ts";
import { until } from "./until.ts";

/** Keeps the ship alive and the wave from ending. */
const INVULNERABLE = `lastEnemySpawnTime = lastGroundHazardTime = lastShotTime = Infinity;
  ensureShipAbilityState().lastAutoCastAt = Infinity;
  setInterval(() => { if (playerHealth > 0) playerHealth = getMaxHealth(); }, 50)`;

/** Creates a private room and returns its invite link. */
async function createSquad(page: Page): Promise<string> {
  // Replaces the clipboard function, so that the copied link ends up in the page's global
  // `invited` and no clipboard permission is needed.
  await page.evaluate(`progress.tutorialComplete = true;
    navigator.clipboard.writeText = async (text) => { invited = text; };
    virizaMenuV2.open("online")`);
  await page.click("#coopPrivate");
  await page.click("#coopCopyInvite");
  return page.evaluate<string>("invited");
}

test("a friend joins by link, shares meteors and kills, gets revived, and can continue alone", async () => {
  const host = await openPage(SMALL);
  const link = await createSquad(host.page);
  expect(link).toMatch(/\/play\/\?room=\w{6}$/);
  await host.page.reload(); // phones may reload the page while the player sends the link in another app
  // Right after the reload the object may not exist yet. The `?.` then gives undefined, which
  // counts as "not yet" instead of an error.
  await until(host.page, "window.virizaOnlineCoopV48?.getRoom()");

  const friend = await openPage({ ...SMALL, address: link, isFirstVisit: true, touch: true });
  const pages = [host.page, friend.page];
  await until(friend.page, "virizaCoopV2.state().players.length === 2");
  await friend.page.tap("#coopReady");
  await host.page.click("#coopReady");
  for (const page of pages) {
    await until(page, "gameRunning && !menuOpen && virizaCoopV2.state().players.every(({ ready }) => ready)");
    // Applied only once the run has started. From here on, health is refilled every 50 ms while it
    // is above zero.
    await page.evaluate(INVULNERABLE);
  }
  const places = await Promise.all(pages.map((page) => page.evaluate<number>("player.position.x")));
  // Either pilot may be on the left, so only the distance counts: the ships must not start on top
  // of each other.
  expect(Math.abs((places[0] as number) - (places[1] as number))).toBeGreaterThan(3);
  expect(friend.page.url()).not.toContain("room=");

  // A meteor that one pilot destroys disappears for both and counts for both.
  const idsOf = (page: Page) => page.evaluate<string[]>("obstacles.flatMap(({ netId }) => netId ?? [])");
  let meteor: string | undefined;
  // Takes the last meteor in the friend's list that the host also has. With a, b, c on the host
  // and b, c, d on the friend's page, that is c. Obstacles without a `netId` are skipped, and
  // while nothing is shared the result is undefined, so the poll goes on.
  const findShared = async () => {
    const known = await idsOf(host.page);
    meteor = (await idsOf(friend.page)).findLast((shared) => known.includes(shared));
    return meteor;
  };
  await expect.poll(findShared).toBeTruthy();
  // Read before the friend destroys the meteor, so that the host's count must grow by exactly one,
  // even though the host didn't fire.
  const kills = await host.page.evaluate<number>("waveVirizaAirKills");
  await friend.page.evaluate(`destroyViriza(obstacles.find(({ netId }) => netId === "${meteor}"), true)`);
  await until(host.page, `!obstacles.some(({ netId }) => netId === "${meteor}")`);
  expect(await host.page.evaluate("waveVirizaAirKills")).toBe(kills + 1);

  // Clears armor, grace time, dash and shield first, because each could absorb the hit. The refill
  // from `INVULNERABLE` skips a health of zero, so it doesn't undo the knockdown. The run must go
  // on while the pilot is down.
  await friend.page.evaluate(`playerArmor = playerHitGraceUntil = dashInvulnerableUntil = 0;
    shieldReady = false;
    applyPlayerDamage(99999)`);
  expect(await friend.page.evaluate("[gameRunning, virizaCoopV2.state().downed]")).toEqual([true, true]);
  await host.page.locator(".banner-title", { hasText: "is down" }).waitFor();
  const { x, z } = await friend.page.evaluate<{ x: number; z: number }>("player.position");
  // Puts the host one unit away from the friend. Being close is all the revival takes here: the
  // test presses nothing.
  await host.page.evaluate(`player.position.x = ${x}; player.position.z = ${z} + 1`);
  await friend.page.locator(".banner-text", { hasText: "by Guest" }).waitFor();
  expect(await friend.page.evaluate("virizaCoopV2.state().downed")).toBe(false);

  // The host that simulates the meteors leaves: the other page takes over.
  const isHosts = await host.page.evaluate<boolean>("virizaCoopV2.state().authority");
  // Puts the page with the authority first, whichever it is. `reverse` works in place, so it gets
  // a copy of `pages`.
  const [authority, other] = (isHosts ? pages : [...pages].reverse()) as [Page, Page];
  await authority.close();
  await until(other, "virizaCoopV2.state().players.length === 1");
  // Remembers the obstacles that are there after the departure. Only an object outside this set
  // proves that the remaining page makes new meteors, as leftovers would still be flying by.
  await other.evaluate("seen = new Set(obstacles)");
  await until(other, "obstacles.some((meteor) => !seen.has(meteor))");
  expect([...host.errors, ...friend.errors]).toEqual([]);
});

test("a pilot with a paused run in one tab follows an invite in a new one, and flies there with the squad", async () => {
  const { page: host } = await openPage(SMALL);
  const link = await createSquad(host);
  const { page: older } = await openPage(SMALL);
  await older.evaluate("startGame()");
  await older.evaluate("toggleMenu()");

  // A second tab in the same context shares the local storage, so the same pilot now has a paused
  // run in one tab and an invite in the other.
  const friend = await older.context().newPage();
  await friend.goto(link);
  await until(friend, "window.virizaCoopV2?.state().players.length === 2");
  for (const page of [friend, host]) await page.click("#coopReady");
  const isFlying = "gameRunning && !menuOpen && virizaCoopV2.state().players.every(({ ready }) => ready)";
  for (const page of [friend, host]) {
    await until(page, isFlying);
    await page.evaluate(INVULNERABLE);
  }
  // The squad's flight must end the paused run in the older tab, but not the pilot's session
  // there.
  await until(older, "!gameRunning");
  expect(await older.evaluate("virizaOnlineProfile.authenticated()")).toBe(true);
  // The new tab must still be flying and allowed to play after it has synced with the service.
  await friend.evaluate("virizaOnlineProfile.sync()");
  expect(await friend.evaluate(`${isFlying} && virizaOnlineProfile.canPlay()`)).toBe(true);
});

test("a pilot who loses the connection is told within seconds, and rejoins the squad later, even from the sign-in", async () => {
  const { page } = await openPage(SMALL);
  let isBroken = false;
  // Drops messages in both directions but leaves the sockets open. The page gets no close event
  // and has to notice the silence itself. The route covers only sockets that are opened later,
  // hence the reload below.
  await page.routeWebSocket(/^ws/, (socket) => {
    const service = socket.connectToServer();
    socket.onMessage((message) => isBroken || service.send(message));
    service.onMessage((message) => isBroken || socket.send(message));
  });
  await page.reload();
  await until(page, "window.virizaOnlineProfile?.authenticated() && !document.getElementById('dvBoot')");
  await page.evaluate("progress.tutorialComplete = true; openMenuPage('online')");
  await page.click("#coopPrivate");
  await until(page, "virizaOnlineCoopV48.getRoom()");
  // Kept for comparison: after each outage the page must return to this very room, not to a new
  // one.
  const room = await page.evaluate<string>("virizaOnlineCoopV48.getRoom()");
  const isBack = `virizaOnlineCoopV48.getRoom() === "${room}"`;

  isBroken = true;
  const status = page.locator("#coopLobbyStatus");
  await expect.poll(() => status.textContent()).toBe(`Connection lost. Rejoining ${room}...`);
  isBroken = false;
  await until(page, isBack);

  await page.evaluate(`startGame(); ${INVULNERABLE}`);
  await until(page, "virizaCoopV2.state().players[0]?.ready");
  isBroken = true;
  await page.locator("#coopSquad", { hasText: "Reconnecting..." }).waitFor();
  // The session ends while the connection is still down, so the pilot lands at the sign-in with
  // the squad unreachable. Signing in as a guest must then lead back to the same room, with its
  // lobby on the active page.
  await page.evaluate("virizaOnlineProfile.stop('Your session has ended.')");
  isBroken = false;
  await page.evaluate("virizaOnlineProfile.guest()");
  await until(page, `${isBack} && document.querySelector(".dv-page.active #coopLobby")`);
});
