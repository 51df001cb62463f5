/** Achievements: each pays once, tells of itself at a good moment, and gives what can be worn. */
import { beforeAll, beforeEach, expect, it } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { before, ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";

/** What the pilot has been told. */
let notices: string[] = [];

beforeAll(async () => {
  before("showMegaToast", "story", (text, kind) => {
    if (kind === "achievement") notices.push(text);
  });
  await openGame();
});

const kit = () => services.virizaAchievements as NonNullable<typeof services.virizaAchievements>;

/** Signs a pilot in with what they have done so far, and lets the page look at it. */
function meet(stats: Record<string, number>, tutorialComplete = true): void {
  Object.assign(run, { gameRunning: false, menuOpen: true });
  notices = [];
  Object.assign(progress, {
    live: { stats },
    paidOnce: {},
    coins: 0,
    title: "",
    pilotXp: 0,
    bestCombo: 0,
    tutorialComplete,
  });
  Object.assign(progress, { maxSector: 1, bestSector: 1, sectorBossKills: {} });
  look();
}

function look(): void {
  window.dispatchEvent(new Event("viriza-account-changed"));
  clock.skip(6000); // earlier notices have gone
  drawFrames(1);
}

beforeEach(() => {
  meet({ runs: 1 });
  notices = [];
});

function beatBoss(): void {
  ops.destroyEnemy(ops.spawnEnemyShip(clock.now(), true) as EnemyRecord);
}

it("pays the first boss once, also after the page was loaded again", () => {
  ops.startGame({ sector: 1 });
  progress.coins = 0;
  beatBoss();
  const coins = progress.coins;
  expect(progress.live?.ach).toHaveProperty("boss-1", 1);
  clock.skip(6000);
  drawFrames(1);
  expect(notices).toEqual(["Achievement unlocked: Giant killer\n+100 coins"]);
  run.gameRunning = false;
  ops.saveProgress(true);
  ops.loadProgress();
  look();
  kit().check();
  expect([progress.coins, progress.live?.stats.bosses]).toEqual([coins, 1]);
});

it.each([
  [
    "tells of all past flights at once",
    true,
    ["Achievement unlocked: 5 achievements from your past flights\n+950 coins"],
  ],
  ["pays a pilot in training without a word", false, []],
])("%s", (_, tutorialComplete, expected) => {
  meet({ runs: 9, meteors: 1000, bosses: 10 }, tutorialComplete);
  expect([progress.coins, notices]).toEqual([950, expected]);
});

it("waits for the checkpoint to close, then tells of one after the other", () => {
  ops.startGame({ sector: 1 });
  run.rewardPause = { type: "wave", createdAt: 0 };
  services.virizaLive?.count("waves", 50);
  services.virizaLive?.count("salvos", 100);
  clock.skip(6000);
  drawFrames(2);
  expect(notices).toEqual([]);
  run.rewardPause = null;
  drawFrames(2);
  expect(notices).toEqual([expect.stringContaining("Wave rider")]);
  clock.skip(4600);
  drawFrames(1);
  expect(notices.at(-1)).toBe('Achievement unlocked: Salvo expert\n+400 coins · title "Salvo Expert"');
});

it("wears only what the pilot owns", () => {
  const worn = () => [progress.title, services.__virizaTrailTint];
  kit().setTitle("legend");
  kit().setTrail("gold");
  expect(worn()).toEqual(["", null]);
  services.virizaLive?.count("bosses", 10);
  kit().setTitle("boss-hunter");
  kit().setTrail("gold");
  expect(worn()).toEqual(["boss-hunter", 0xffc94a]);
  // A record from elsewhere may name a trail that was never earned.
  Object.assign(progress.live ?? {}, { ach: {}, trail: "gold", stats: {} });
  expect(services.__virizaTrailTint).toBeNull();
  kit().setTrail("starlight");
  expect(services.__virizaTrailRainbow).toHaveLength(6);
  expect(["legend", "constructor", ""].map(kit().titleLabel)).toEqual(["Legend", "", ""]);
});
