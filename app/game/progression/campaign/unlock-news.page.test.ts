/** Which features are unlocked when, and when the game shows them. */

import { beforeAll, expect, it, test } from "vitest";
import { openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { startBreak } from "../run/wave-break";

beforeAll(() => openGame());

/**
 * The record is keyed by the index from 0, so killed(4) fills key 3, and sector 5 counts as
 * reached.
 */
const killed = (sector: number) => ({ [sector - 1]: { defeated: true as const, boss: "", sector, at: 0 } });

// The deepest sector follows from whichever record is furthest. After the boss of sector 51 it
// stays at 51, because there is no later one.
test.each([
  [{}, 1, []],
  [{ maxSector: 4 }, 4, ["salvo", "perks", "carrier", "daily", "endless"]],
  [{ bestSector: 2, pilotXp: 560 }, 2, ["salvo", "talents"]],
  [{ sectorBossKills: killed(4) }, 5, ["salvo", "perks", "carrier", "daily", "endless", "missions"]],
  [{ sectorBossKills: killed(51) }, 51, ["salvo", "perks", "carrier", "daily", "endless", "missions"]],
])("the record %j means that sector %i is reached", (record, sector, open) => {
  // The defaults come first, so that nothing from the row before remains.
  Object.assign(progress, { maxSector: 1, bestSector: 1, pilotXp: 0, sectorBossKills: {} }, record);
  const unlocks = services.virizaUnlocks;
  expect([unlocks?.reached(), unlocks?.list.map(({ id }) => id).filter(unlocks.has)]).toEqual([sector, open]);
  expect(unlocks?.has("something else")).toBe(true);
});

/** The banner's text. The next frame is either long enough for the banner to count as read, or not. */
function readBanner(selector: string, isRead: boolean): string | undefined {
  const text = document.querySelector(`${selector}.visible`)?.textContent?.replace(/\s+/g, " ").trim();
  // The text is taken before this frame, since the frame may end the banner.
  emit("frame", clock.now(), isRead ? 400 : 30);
  return text;
}

it("shows one new unlock in each countdown, again and again until it has been read", () => {
  const nextCard = (isRead = true) => {
    // Starting a break queues the new cards and shows the first unread one.
    startBreak("wave");
    return readBanner("#unlkCard", isRead)?.match(/^New unlock (Perks|Daily Challenge)/)?.[1];
  };
  Object.assign(progress, { tutorialComplete: true, bestSector: 1, maxSector: 2, pilotXp: 0, sectorBossKills: {} });
  // Otherwise the checkpoint unlock of sector 3 would become unread at the second start and spoil
  // the lists compared at the end.
  progress.onboardingUnlocks = { checkpoint: true };
  ops.startGame({ sector: 1 });
  const cards = [nextCard()];
  // Sector 3 is now reached, which opens both perks and the daily challenge during the run. Only
  // one gets a card in each countdown.
  progress.sectorBossKills = killed(2);
  // Perks appears twice, because its first card went unread. Daily Challenge has to wait.
  cards.push(nextCard(false), nextCard());
  ops.startGame({ sector: 1 }); // the last run ended before the next countdown
  cards.push(nextCard(), nextCard());
  expect(cards).toEqual([undefined, "Perks", "Perks", "Daily Challenge", undefined]);
  expect([progress.seenUnlocks, progress.unreadUnlocks]).toEqual([["perks", "daily"], []]);
});

it("shows an unlock in the next run if the last one ended before its countdown", () => {
  Object.assign(progress, { maxSector: 1, pilotXp: 0, sectorBossKills: {}, seenUnlocks: [], unreadUnlocks: [] });
  ops.startGame({ sector: 1 });
  progress.pilotXp = 560;
  // The end of the run queues the card. The next start takes talents as already open, so it would
  // no longer count as new there.
  ops.gameOver("The hull gave way.");
  ops.startGame({ sector: 1 });
  startBreak("wave");
  expect(readBanner("#unlkCard", true)).toMatch(/^New unlock Pilot Talents/);
});

it("leaves time for the seconds of a countdown in which a mission ends, too", () => {
  ops.startGame({ sector: 1 });
  // Puts a card in the queue directly, without unlocking anything.
  progress.unreadUnlocks = ["daily"];
  services.virizaMissions?.start("untouched");
  startBreak("wave");
  expect(readBanner("#unlkCard", true)).toMatch(/^New unlock Daily/);
  // Once the card has been read, the countdown must still have time to appear.
  expect(readBanner("#dvWaveBanner", false)).toContain("starts in");
});

it("shows a sector's unlocks when it starts, and again in a later sector if they went unread", () => {
  Object.assign(progress, { maxSector: 4, onboardingUnlocks: { checkpoint: true }, sectorBossKills: {} });
  const begin = (isRead: boolean) => {
    ops.startGame({ sector: 1 });
    return readBanner("#sectorUnlocks", isRead);
  };
  const text = "Unlocked: mission directives. Complete them for bonus coins.";
  const banners = [begin(false)];
  // Sector 5 has an unlock too, but at sector 6 it is old news: it is recorded without being
  // shown. The text therefore still names the directives alone, which went unread before.
  progress.maxSector = 6;
  banners.push(begin(true), begin(true));
  expect(banners).toEqual([`Sector 1 ${text}`, `Sector 1 ${text}`, undefined]);
  run.gameRunning = false;
});
