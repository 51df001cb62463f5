/** Every route keeps the word that its description gives: measured on it, and in the same sector on none. */
import { beforeAll, expect, it } from "vitest";
import { page as browser } from "vitest/browser";
import { advance, openGame } from "../../../test/open-game";
import { dropChance } from "../combat/coin-drops";
import { clock } from "../core/clock";
import { ops } from "../core/operations";
import { page } from "../core/page-elements";
import { progress } from "../core/progress";
import { seedRandom } from "../core/random";
import type { EnemyRecord, VirizaRecord } from "../core/records";
import { run } from "../core/run";
import { services } from "../core/services";
import { stage } from "../core/stage";
import { CAMPAIGN_ROUTES, LEVELS, type SectorRow } from "../core/tables";

// Measures what a route changes by taking the same figure twice in sector 3, once on the route and
// once on none, and comparing the two. A figure is a small function that acts on the shared run
// and returns one number; `gain` gives the difference an act makes. Since figures change the run,
// flyOn starts a new one before each of them. The later tests end a wave with clearWave and look
// at what the reward screen mends, offers and shows.
beforeAll(() => openGame());

/**
 * An id that is in no row gives a run without a route, which serves as the plain case. The seed
 * comes last, so that whatever the start draws does not shift the numbers a figure gets.
 */
function flyOn(id: string, sector = 3): void {
  Object.assign(progress, { tutorialComplete: true, maxSector: 12 });
  ops.startGame({ sector });
  run.activeRoute = CAMPAIGN_ROUTES.find((row) => row.id === id) ?? null;
  seedRandom(5);
}

function bring(isBoss = false): EnemyRecord {
  ops.spawnEnemyShip(clock.now() - 1000, isBoss, isBoss ? undefined : "fighter");
  return run.enemies.at(-1) as EnemyRecord;
}
function newMeteor(): VirizaRecord {
  ops.spawnObstacle(clock.now());
  return run.obstacles.at(-1) as VirizaRecord;
}
/** What something brings. */
function gain(of: () => number, act: () => void): number {
  const before = of();
  act();
  return of() - before;
}
const integrity = () => run.carrierIntegrity;
const coins = () => run.runCoins;

/**
 * The interval is turned over, so that a shorter wait between meteors counts as more: 2 gives 0.5,
 * 1 gives 1.
 */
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
  return gain(() => progress.pilotXp, ops.recordLocalScore);
};
const bossHealth = () => bring(true).maxHealth;
const bossCoins = () => gain(coins, () => ops.destroyEnemy(bring(true), true));
const shotDamage = () => ops.spawnProjectile(newMeteor(), ops.getWeapon(), {}, 0).damage;
/** What a raider's shot and the raider itself take from the hull. */
const raiderHits = () => {
  const raider = bring();
  ops.createEnemyProjectile(raider, stage.player.position, stage.player.position.clone().set(1, 0, 0));
  const [byShot, byRaider] = [run.enemyProjectiles.at(-1), raider].map((source) => {
    // Armour, hull and the time of grace are set back before each of the two hits, so the first
    // cannot weaken the second.
    Object.assign(run, { playerArmor: 0, playerHealth: 90, playerHitGraceUntil: 0 });
    ops.applyPlayerDamage(20, "", source);
    return 90 - run.playerHealth;
  });
  // The lesser loss counts, so both kinds must hurt more: 30 by the shot and 20 by the raider
  // would give 20, no more than a plain 20.
  return Math.min(byShot as number, byRaider as number);
};
const strangeMeteors = () => services.virizaTypesV2?.chanceFor(3) ?? 0;
const kinds = () => services.virizaTypesV2?.unlocked(3).length ?? 0;
const event = () => {
  // Also where the last one came by chance.
  Object.assign(services.virizaEvents?.state ?? {}, { sectorUsed: run.levelIndex + 1 });
  ops.prepareWave();
  advance(250);
  return services.virizaEvents?.state.id ? 1 : 0;
};

it.each<[id: string, more: (() => number)[], less: (() => number)[]]>([
  ["safe", [repairs], [meteors]],
  ["salvage", [coinWorth], [coinsLying]],
  ["elite", [raiders, raidersInWave, score, experience], []],
  ["boss", [bossHealth, bossCoins], []],
  ["storm", [shotDamage, meteors], []],
  ["repair", [repairs], [meteors, raiders]],
  ["blackmarket", [coinWorth, coinsLying, raiderHits], []],
  ["anomaly", [experience, strangeMeteors, kinds, event], []],
])("%s does what its description says", (id, more, less) => {
  const measure = (route: string) =>
    [...more, ...less].map((figure) => {
      flyOn(route);
      return figure();
    });
  const plain = measure("");
  // 1 means more than on no route, -1 less and 0 the same, so an unchanged figure fails too. The
  // Repair Dock, with one figure up and two down, must give 1, -1, -1.
  const signs = measure(id).map((figure, i) => Math.sign(figure - (plain[i] as number)));
  expect(signs).toEqual([...more.map(() => 1), ...less.map(() => -1)]);
});

function clearWave(wave: number): void {
  const gate = services.VirizaBossGateV38;
  if (gate) gate.defeatedSectors[run.levelIndex] = true;
  run.waveIndex = wave;
  ops.completeWave(clock.now());
}

it("the Repair Dock mends carrier and hull once, when its sector is won", () => {
  flyOn("repair");
  // The low hull keeps the added half clear of the upper limit; otherwise the exact sum below
  // would not hold.
  Object.assign(run, { carrierIntegrity: 100, playerHealth: 10 });
  clearWave(3);
  const mended = [run.carrierIntegrity, run.playerHealth];
  expect(mended[0]).toBeGreaterThan(0.5 * run.carrierMaxIntegrity);
  expect(mended[1]).toBe(10 + ops.getMaxHealth() / 2);
  expect(page.rewardSummary.textContent).toMatch(/Repair Dock: \+\d{3,} carrier integrity, \+\d\d hull\./);
  ops.openRewardShop();
  ops.toggleMenu();
  expect([run.carrierIntegrity, run.playerHealth]).toEqual(mended);
});

it("the Black Market offers rare modules alone, and one more of them", () => {
  const offered = (id: string) => {
    flyOn(id);
    clearWave(2);
    return run.rewardLootChoices.map((module) => module.id.startsWith("war"));
  };
  expect(offered("safe")).toHaveLength(3);
  // Three are asked for by default, and the route takes one more from the whole list after
  // filtering it by "war".
  expect(offered("blackmarket")).toEqual([true, true, true, true]);
  expect(page.rewardChoiceArea.textContent).toContain("Black Market: rare modules only");
});

it("a checkpoint opens at its first card, however far the last one was scrolled", async () => {
  await browser.viewport(390, 600);
  const openNext = () => {
    flyOn("blackmarket");
    clearWave(2);
    return page.rewardChoiceArea.scrollTop;
  };
  openNext();
  page.rewardChoiceArea.scrollTop = 90;
  // A browser limits scrollTop to what overflows, so this proves that the area can scroll; without
  // it the 0 below would mean nothing.
  expect(page.rewardChoiceArea.scrollTop).toBe(90);
  expect(openNext()).toBe(0);
});
