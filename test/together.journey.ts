/** Two pilots, two devices, one deck: from the invite link to the friend who has to go. */
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { openPage } from "./browser.ts";
import { until } from "./until.ts";

const SMALL = { width: 640, height: 360, calm: true };
const id = (page: Page) => page.evaluate<string>("virizaCoopV2.state().me");

/** Nothing hurts the ship, and nothing ends the wave. */
const UNHURT = `lastEnemySpawnTime = lastGroundHazardTime = lastShotTime = Infinity;
  ensureShipAbilityState().lastAutoCastAt = Infinity;
  setInterval(() => { if (playerHealth > 0) playerHealth = getMaxHealth(); }, 50)`;

test("a friend comes by a link, shares sky and kills, is lifted up, and flies on alone", {
  timeout: 240_000,
}, async () => {
  const host = await openPage(SMALL);
  await host.page.evaluate(`progress.tutorialComplete = true;
    navigator.clipboard.writeText = async (text) => { invited = text; };
    virizaMenuV2.open("online")`);
  await host.page.click("#coopPrivate");
  await host.page.click("#coopCopyInvite");
  const link = await host.page.evaluate<string>("invited");
  expect(link).toMatch(/\/play\/\?room=\w{6}$/);

  const friend = await openPage({ ...SMALL, address: link, isFirstVisit: true, touch: true });
  const pages = [host.page, friend.page];
  await until(friend.page, "virizaCoopV2.state().players.length === 2");
  await friend.page.tap("#coopReady");
  await host.page.click("#coopReady");
  for (const page of pages) {
    await until(page, "gameRunning && !menuOpen && virizaCoopV2.state().players.every(({ ready }) => ready)");
    await page.evaluate(UNHURT);
  }
  const places = await Promise.all(pages.map((page) => page.evaluate<number>("player.position.x")));
  expect(Math.abs((places[0] as number) - (places[1] as number))).toBeGreaterThan(3);
  expect(friend.page.url()).not.toContain("room=");

  // One of them makes the meteors; the other one shoots one down, and it counts for both.
  const isHost = await host.page.evaluate<boolean>("virizaCoopV2.state().authority");
  const [maker, guest] = (isHost ? pages : [...pages].reverse()) as [Page, Page];
  const newest = "obstacles.findLast(({ netId }) => netId)?.netId";
  await until(guest, newest);
  const meteor = await guest.evaluate<string>(newest);
  const hasIt = `obstacles.some(({ netId }) => netId === "${meteor}")`;
  expect(await maker.evaluate(hasIt)).toBe(true);
  const kills = await maker.evaluate<number>("waveVirizaAirKills");
  await guest.evaluate(`destroyViriza(obstacles.find(({ netId }) => netId === "${meteor}"), true)`);
  await until(maker, `!${hasIt}`);
  expect(await maker.evaluate("waveVirizaAirKills")).toBe(kills + 1);

  await guest.evaluate(`playerArmor = playerHitGraceUntil = dashInvulnerableUntil = 0;
    shieldReady = false;
    applyPlayerDamage(99999)`);
  expect(await guest.evaluate("[gameRunning, virizaCoopV2.state().downed]")).toEqual([true, true]);
  await maker.getByText("is down").waitFor();
  const { x, z } = await guest.evaluate<{ x: number; z: number }>("player.position");
  await maker.evaluate(`player.position.x = ${x}; player.position.z = ${z} + 1`);
  await guest.getByText("by Guest").waitFor();
  expect(await guest.evaluate("virizaCoopV2.state().downed")).toBe(false);

  const left = await id(maker);
  await maker.close();
  await until(guest, `virizaCoopV2.state().players.every(({ id }) => id !== "${left}")`);
  await guest.evaluate("seen = new Set(obstacles)");
  await until(guest, "obstacles.some((meteor) => !seen.has(meteor))");
  expect([...host.errors, ...friend.errors]).toEqual([]);
});
