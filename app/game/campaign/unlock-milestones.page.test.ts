/** What opens to a pilot, and when the game tells of it. */
import { beforeAll, expect, it, test } from "vitest";
import { drawFrames, openGame } from "../../../test/open-game";
import { ops } from "../core/operations";
import { progress } from "../core/progress";
import { run } from "../core/run";
import { services } from "../core/services";

// Checks the unlock rules from both ends: which ids are open for a given progress record, and
// which cards appear in the breaks of a run. The tests share one opened game and its progress, so
// each first sets the fields that decide sector and pilot level.
beforeAll(() => openGame());

/**
 * Keyed from 0 while `sector` counts from 1: killed(4) gives key 3 with sector 4, which makes
 * sector 5 reached.
 */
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

it("tells of what has opened in the next countdown, one thing at a time and each once", () => {
  const told: (string | undefined)[] = [];
  const breakOff = () => {
    ops.startBreak("wave");
    drawFrames(1);
    told.push(document.querySelector("#unlkCard .banner-title")?.textContent ?? undefined);
    ops.endBanner("unlkCard");
  };
  Object.assign(progress, { tutorialComplete: true, bestSector: 1, maxSector: 2, pilotXp: 0, sectorBossKills: {} });
  ops.startGame({ sector: 1 });
  breakOff();
  // Beating sector 2 opens two things at once: the next break tells of Perks and keeps the daily
  // one, the second tells of that, and the third has nothing left.
  progress.sectorBossKills = killed(2);
  for (let i = 0; i < 3; i++) breakOff();
  run.gameRunning = false;
  expect(told).toEqual([undefined, "Perks", "Daily Challenge", undefined]);
  expect(progress.seenUnlocks).toEqual(["perks", "daily"]);
});
