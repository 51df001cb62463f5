/** What opens to a pilot, and when the game tells of it. */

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

const killed = (sector: number) => ({ [sector - 1]: { defeated: true as const, boss: "", sector, at: 0 } });

test.each([
  [{}, 1, []],
  [{ maxSector: 4 }, 4, ["salvo", "perks", "carrier", "daily", "endless"]],
  [{ bestSector: 2, pilotXp: 560 }, 2, ["salvo", "talents"]],
  [{ sectorBossKills: killed(4) }, 5, ["salvo", "perks", "carrier", "daily", "endless", "missions"]],
  [{ sectorBossKills: killed(51) }, 51, ["salvo", "perks", "carrier", "daily", "endless", "missions"]],
])("with %j sector %i is reached", (record, sector, open) => {
  Object.assign(progress, { maxSector: 1, bestSector: 1, pilotXp: 0, sectorBossKills: {} }, record);
  const unlocks = services.virizaUnlocks;
  expect([unlocks?.reached(), unlocks?.list.map(({ id }) => id).filter(unlocks.has)]).toEqual([sector, open]);
  expect(unlocks?.has("something else")).toBe(true);
});

/** What the stage says for the first time, and lets the pilot read it or not. */
function hear(selector: string, isRead: boolean): string | undefined {
  const text = document.querySelector(`${selector}.visible`)?.textContent?.replace(/\s+/g, " ").trim();
  emit("frame", clock.now(), isRead ? 400 : 30);
  return text;
}

it("tells of what has opened in the next countdown, one thing at a time, until it has been read", () => {
  const breakOff = (isRead = true) => {
    startBreak("wave");
    return hear("#unlkCard", isRead)?.match(/^New unlock (Perks|Daily Challenge)/)?.[1];
  };
  Object.assign(progress, { tutorialComplete: true, bestSector: 1, maxSector: 2, pilotXp: 0, sectorBossKills: {} });
  progress.onboardingUnlocks = { checkpoint: true };
  ops.startGame({ sector: 1 });
  const told = [breakOff()];
  progress.sectorBossKills = killed(2);
  told.push(breakOff(false), breakOff());
  ops.startGame({ sector: 1 }); // the last run ended before the next countdown
  told.push(breakOff(), breakOff());
  expect(told).toEqual([undefined, "Perks", "Perks", "Daily Challenge", undefined]);
  expect([progress.seenUnlocks, progress.unreadUnlocks]).toEqual([["perks", "daily"], []]);
});

it("tells in the next run what has opened in one that ended before its countdown", () => {
  Object.assign(progress, { maxSector: 1, pilotXp: 0, sectorBossKills: {}, seenUnlocks: [], unreadUnlocks: [] });
  ops.startGame({ sector: 1 });
  progress.pilotXp = 560;
  ops.gameOver("The hull gave way.");
  ops.startGame({ sector: 1 });
  startBreak("wave");
  expect(hear("#unlkCard", true)).toMatch(/^New unlock Pilot Talents/);
});

it("tells as a sector begins what has opened there, and further on if it went unread", () => {
  Object.assign(progress, { maxSector: 4, onboardingUnlocks: { checkpoint: true }, sectorBossKills: {} });
  const begin = (isRead: boolean) => {
    ops.startGame({ sector: 1 });
    return hear("#sectorUnlocks", isRead);
  };
  const text = "Unlocked: mission directives. Complete them for bonus coins.";
  const told = [begin(false)];
  progress.maxSector = 6;
  told.push(begin(true), begin(true));
  expect(told).toEqual([`Sector 4 ${text}`, `Sector 6 ${text}`, undefined]);
  run.gameRunning = false;
});
