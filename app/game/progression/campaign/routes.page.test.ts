/** What each route changes, compared with the same sector without a route. */

import { beforeAll, expect, it } from "vitest";
import { page as browser } from "vitest/browser";
import { openGame } from "../../../../test/open-game";
import { dropChance } from "../../combat/threats/coin-drops";
import { page } from "../../core/browser/page-elements";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { EnemyRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { getSectorModifier } from "../../core/state/sector-conditions";
import { CAMPAIGN_ROUTES, LEVELS, type SectorRow } from "../../core/tables";
import { seedRandom } from "../../core/values/random";
import { recordLocalScore } from "../record/score-records";

beforeAll(() => openGame());

/**
 * An id without a row, such as "", gives a run without a route. The route is set after the start,
 * because startGame() can choose one itself. Seeding comes last, so that each measurement begins
 * with the same random numbers.
 */
function startOnRoute(id: string, sector = 3): void {
  Object.assign(progress, { tutorialComplete: true, maxSector: 12 });
  ops.startGame({ sector });
  run.activeRoute = CAMPAIGN_ROUTES.find((row) => row.id === id) ?? null;
  seedRandom(5);
}

function spawnEnemy(isBoss = false): EnemyRecord {
  return ops.spawnEnemyShip(clock.now() - 1000, isBoss, isBoss ? undefined : "fighter") as EnemyRecord;
}
function newMeteor(): VirizaRecord {
  return ops.spawnObstacle(clock.now()) as VirizaRecord;
}
/** How much a value rises by an action. */
function gain(value: () => number, act: () => void): number {
  const before = value();
  act();
  return value() - before;
}
const integrity = () => run.carrierIntegrity;
const coins = () => run.runCoins;

/**
 * The inverse of the spawn interval, so that a higher figure means more meteors, as with the other
 * figures.
 */
const meteors = () => 1 / ops.getVirizaSpawnInterval(LEVELS[run.levelIndex] as SectorRow, getSectorModifier());
const raiders = () => getSectorModifier().enemyRate;
const raidersInWave = () => ops.getWavePlan().enemyTarget;
const repairs = () => {
  // A fixed level, so that the gain doesn't depend on earlier damage.
  run.carrierIntegrity = 1000;
  return gain(integrity, () => ops.repairCarrierIntegrity(100, false));
};
const coinDrops = () => dropChance(getSectorModifier().coinRate);
const coinWorth = () => gain(coins, () => ops.destroyEnemy(spawnEnemy(), true));
const score = () =>
  gain(
    () => run.score,
    () => ops.destroyEnemy(spawnEnemy(), true),
  );
const experience = () => {
  // The experience is paid from this score, so it has to be the same with and without the route.
  run.xpScore = 1000;
  return gain(() => progress.pilotXp, recordLocalScore);
};
const bossHealth = () => spawnEnemy(true).maxHealth;
const bossCoins = () => gain(coins, () => ops.destroyEnemy(spawnEnemy(true), true));
const shotDamage = () => ops.spawnProjectile(newMeteor(), getWeapon(), {}, 0).damage;

// Each row names the figures that the route must raise, then those that it must lower. Figures
// that change but are missing here are not reported.
it.each<[id: string, more: (() => number)[], less: (() => number)[]]>([
  ["safe", [repairs], [meteors]],
  ["salvage", [coinWorth], [coinDrops]],
  ["elite", [raiders, raidersInWave, score, experience], []],
  ["boss", [bossHealth, bossCoins], []],
  ["storm", [shotDamage, meteors], []],
  ["repair", [repairs], [meteors, raiders]],
  ["blackmarket", [coinWorth, coinDrops, raiders], []],
  ["anomaly", [experience, score, shotDamage, meteors], []],
])("%s", (id, more, less) => {
  const measure = (route: string) =>
    [...more, ...less].map((figure) => {
      // Every figure gets a fresh run, because many of them change it by destroying ships, earning
      // coins or repairing.
      startOnRoute(route);
      return figure();
    });
  const plain = measure("");
  // Only the direction counts, so the tables can be rebalanced without touching this test. An
  // unchanged figure gives 0 and fails in either list. For "safe", the expected signs are 1 for
  // repairs and -1 for meteors.
  const signs = measure(id).map((figure, i) => Math.sign(figure - (plain[i] as number)));
  expect(signs).toEqual([...more.map(() => 1), ...less.map(() => -1)]);
});

function clearWave(wave: number): void {
  const gate = services.VirizaBossGateV38;
  // Marks the sector's boss as defeated first, so that it can't hold up the end of the wave.
  if (gate) gate.defeatedSectors[run.levelIndex] = true;
  run.waveIndex = wave;
  ops.completeWave(clock.now());
}

it("a checkpoint opens scrolled to the top, even if the last one was scrolled down", async () => {
  // A low window, so that the choices don't fit and the area can scroll.
  await browser.viewport(390, 420);
  const openNext = () => {
    startOnRoute("safe");
    clearWave(2);
    return page.rewardChoiceArea.scrollTop;
  };
  openNext();
  page.rewardChoiceArea.scrollTop = 90;
  // A browser limits scrollTop to the scrollable range. Without this check, an area too short to
  // scroll would pass the test for the wrong reason.
  expect(page.rewardChoiceArea.scrollTop).toBe(90);
  expect(openNext()).toBe(0);
});
