/** Two pilots, two devices, one deck: from the invite link to the friend who has to go. */
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { openPage } from "./browser.ts";
import { until } from "./until.ts";

const SMALL = { width: 640, height: 360, calm: true };

/** Nothing hurts the ship, and nothing ends the wave. */
const UNHURT = `lastEnemySpawnTime = lastGroundHazardTime = lastShotTime = Infinity;
  ensureShipAbilityState().lastAutoCastAt = Infinity;
  setInterval(() => { if (playerHealth > 0) playerHealth = getMaxHealth(); }, 50)`;

test("a friend comes by a link, shares sky and kills, is lifted up, and flies on alone", {
  timeout: 240_000,
}, async () => {
  const host = await openPage(SMALL);
  // Marks the tutorial as done and catches the invite link in a global of the page, from where the
  // test reads it after the copy button is pressed.
  await host.page.evaluate(`progress.tutorialComplete = true;
    navigator.clipboard.writeText = async (text) => { invited = text; };
    virizaMenuV2.open("online")`);
  await host.page.click("#coopPrivate");
  await host.page.click("#coopCopyInvite");
  const link = await host.page.evaluate<string>("invited");
  expect(link).toMatch(/\/play\/\?room=\w{6}$/);
  await host.page.reload(); // as phones do with a page whose pilot is sending the link
  await until(host.page, "window.virizaOnlineCoopV48?.getRoom()");

  const friend = await openPage({ ...SMALL, address: link, isFirstVisit: true, touch: true });
  const pages = [host.page, friend.page];
  // Both pilots must be in the squad before anyone is ready, or one of them could start without
  // the other.
  await until(friend.page, "virizaCoopV2.state().players.length === 2");
  await friend.page.tap("#coopReady");
  await host.page.click("#coopReady");
  for (const page of pages) {
    await until(page, "gameRunning && !menuOpen && virizaCoopV2.state().players.every(({ ready }) => ready)");
    // The ship can still go down later: the timer refills health only while it is above zero.
    await page.evaluate(UNHURT);
  }
  const places = await Promise.all(pages.map((page) => page.evaluate<number>("player.position.x")));
  expect(Math.abs((places[0] as number) - (places[1] as number))).toBeGreaterThan(3);
  expect(friend.page.url()).not.toContain("room=");

  // What one shoots down is gone for both, and counts for both.
  const idsOf = (page: Page) => page.evaluate<string[]>("obstacles.flatMap(({ netId }) => netId ?? [])");
  let meteor: string | undefined;
  // Returns the last id in the friend's list that the host knows too, or undefined, which keeps
  // the poll going. The host's list is read first, so a meteor that reaches the host in between is
  // simply found in the next round.
  const findShared = async () => {
    const known = await idsOf(host.page);
    meteor = (await idsOf(friend.page)).findLast((shared) => known.includes(shared));
    return meteor;
  };
  await expect.poll(findShared, { timeout: 60_000 }).toBeTruthy();
  const kills = await host.page.evaluate<number>("waveVirizaAirKills");
  await friend.page.evaluate(`destroyViriza(obstacles.find(({ netId }) => netId === "${meteor}"), true)`);
  // Waits for the meteor to vanish on the host before reading the kills there, because the news
  // has to travel through the service.
  await until(host.page, `!obstacles.some(({ netId }) => netId === "${meteor}")`);
  expect(await host.page.evaluate("waveVirizaAirKills")).toBe(kills + 1);

  // Everything that could soften the hit is reset first, so that 99999 damage surely brings the
  // pilot down.
  await friend.page.evaluate(`playerArmor = playerHitGraceUntil = dashInvulnerableUntil = 0;
    shieldReady = false;
    applyPlayerDamage(99999)`);
  expect(await friend.page.evaluate("[gameRunning, virizaCoopV2.state().downed]")).toEqual([true, true]);
  await host.page.locator(".banner-title", { hasText: "is down" }).waitFor();
  const { x, z } = await friend.page.evaluate<{ x: number; z: number }>("player.position");
  // The friend's position is valid on the host's page as well, so the host can be placed one unit
  // beside the friend to lift them up.
  await host.page.evaluate(`player.position.x = ${x}; player.position.z = ${z} + 1`);
  await friend.page.locator(".banner-text", { hasText: "by Guest" }).waitFor();
  expect(await friend.page.evaluate("virizaCoopV2.state().downed")).toBe(false);

  // Whoever makes the meteors leaves: they go on.
  const isHosts = await host.page.evaluate<boolean>("virizaCoopV2.state().authority");
  // The first page is the one whose state reports authority. If that is the friend, a reversed
  // copy gives friend, then host.
  const [maker, other] = (isHosts ? pages : [...pages].reverse()) as [Page, Page];
  await maker.close();
  await until(other, "virizaCoopV2.state().players.length === 1");
  // Taken only after the squad has shrunk to one, so any obstacle outside this set appeared
  // without the pilot who left.
  await other.evaluate("seen = new Set(obstacles)");
  await until(other, "obstacles.some((meteor) => !seen.has(meteor))");
  expect([...host.errors, ...friend.errors]).toEqual([]);
});
