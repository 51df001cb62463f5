/** What each route changes: measured on it, and in the same sector on none. */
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
import { CAMPAIGN_ROUTES, LEVELS, type SectorRow } from "../../core/tables";
import { seedRandom } from "../../core/values/random";
import { recordLocalScore } from "../record/score-records";

beforeAll(() => openGame());

function flyOn(id: string, sector = 3): void {
  Object.assign(progress, { tutorialComplete: true, maxSector: 12 });
  ops.startGame({ sector });
  run.activeRoute = CAMPAIGN_ROUTES.find((row) => row.id === id) ?? null;
  seedRandom(5);
}

function bring(isBoss = false): EnemyRecord {
  return ops.spawnEnemyShip(clock.now() - 1000, isBoss, isBoss ? undefined : "fighter") as EnemyRecord;
}
function newMeteor(): VirizaRecord {
  return ops.spawnObstacle(clock.now()) as VirizaRecord;
}
/** What something brings. */
function gain(of: () => number, act: () => void): number {
  const before = of();
  act();
  return of() - before;
}
const integrity = () => run.carrierIntegrity;
const coins = () => run.runCoins;

const meteors = () => 1 / ops.getVirizaSpawnInterval(LEVELS[run.levelIndex] as SectorRow, ops.getSectorModifier());
const raiders = () => ops.getSectorModifier().enemyRate;
const raidersInWave = () => ops.getWavePlan().enemyTarget;
const repairs = () => {
  run.carrierIntegrity = 1000;
  return gain(integrity, () => ops.repairCarrierIntegrity(100, false));
};
const coinsLying = () => dropChance(ops.getSectorModifier().coinRate);
const coinWorth = () => gain(coins, () => ops.destroyEnemy(bring(), true));
const score = () =>
  gain(
    () => run.score,
    () => ops.destroyEnemy(bring(), true),
  );
const experience = () => {
  run.xpScore = 1000;
  return gain(() => progress.pilotXp, recordLocalScore);
};
const bossHealth = () => bring(true).maxHealth;
const bossCoins = () => gain(coins, () => ops.destroyEnemy(bring(true), true));
const shotDamage = () => ops.spawnProjectile(newMeteor(), getWeapon(), {}, 0).damage;

it.each<[id: string, more: (() => number)[], less: (() => number)[]]>([
  ["safe", [repairs], [meteors]],
  ["salvage", [coinWorth], [coinsLying]],
  ["elite", [raiders, raidersInWave, score, experience], []],
  ["boss", [bossHealth, bossCoins], []],
  ["storm", [shotDamage, meteors], []],
  ["repair", [repairs], [meteors, raiders]],
  ["blackmarket", [coinWorth, coinsLying, raiders], []],
  ["anomaly", [experience, score, shotDamage, meteors], []],
])("%s", (id, more, less) => {
  const measure = (route: string) =>
    [...more, ...less].map((figure) => {
      flyOn(route);
      return figure();
    });
  const plain = measure("");
  const signs = measure(id).map((figure, i) => Math.sign(figure - (plain[i] as number)));
  expect(signs).toEqual([...more.map(() => 1), ...less.map(() => -1)]);
});

function clearWave(wave: number): void {
  const gate = services.VirizaBossGateV38;
  if (gate) gate.defeatedSectors[run.levelIndex] = true;
  run.waveIndex = wave;
  ops.completeWave(clock.now());
}

it("a checkpoint opens at its first card, however far the last one was scrolled", async () => {
  await browser.viewport(390, 600);
  const openNext = () => {
    flyOn("safe");
    clearWave(2);
    return page.rewardChoiceArea.scrollTop;
  };
  openNext();
  page.rewardChoiceArea.scrollTop = 90;
  expect(page.rewardChoiceArea.scrollTop).toBe(90);
  expect(openNext()).toBe(0);
});
