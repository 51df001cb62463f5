/** Achievements: each pays once and shows a notice at a good moment. Titles and trails can be equipped once earned. */
import { beforeAll, beforeEach, expect, it } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { before, ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";

/** The achievement notices shown so far. */
let notices: string[] = [];

beforeAll(async () => {
  // Other notices, such as those for new levels, go through the same operation, so the kind has to
  // be checked.
  before("showMegaToast", "story", (text, kind) => {
    if (kind === "achievement") notices.push(text);
  });
  await openGame();
});

const kit = () => services.virizaAchievements as NonNullable<typeof services.virizaAchievements>;

/** Signs in a pilot with these lifetime counters, and waits until past achievements are paid. */
function signIn(stats: Record<string, number>, tutorialComplete = true): void {
  Object.assign(run, { gameRunning: false, menuOpen: true });
  notices = [];
  // With no paid marks in `live` and an empty `paidOnce`, everything that the given counters reach
  // is due again.
  Object.assign(progress, {
    live: { stats },
    paidOnce: {},
    coins: 0,
    title: "",
    pilotXp: 0,
    bestCombo: 0,
    tutorialComplete,
  });
  // Sectors reached in an earlier test could otherwise make the sector achievements due and change
  // the coins.
  Object.assign(progress, { maxSector: 1, bestSector: 1, sectorBossKills: {} });
  changeAccount();
}

/**
 * The event puts off payment by 4000 ms, which the skip also covers. The single frame then pays
 * first and shows the summary right after.
 */
function changeAccount(): void {
  window.dispatchEvent(new Event("viriza-account-changed"));
  clock.skip(6000); // until earlier notices have gone
  drawFrames(1);
}

beforeEach(() => {
  signIn({ runs: 1 });
  // Drops the summary for "First flight", which the sign-in has just paid, so tests start with
  // that row settled.
  notices = [];
});

function beatBoss(): void {
  ops.destroyEnemy(ops.spawnEnemyShip(clock.now(), true) as EnemyRecord);
}

it("pays for the first boss only once, even after the record was loaded again", () => {
  ops.startGame({ sector: 1 });
  progress.coins = 0;
  beatBoss();
  const coins = progress.coins;
  expect(progress.live?.ach).toHaveProperty("boss-1", 1);
  clock.skip(6000);
  drawFrames(1);
  expect(notices).toEqual(["Achievement unlocked: Giant killer\n+100 coins"]);
  run.gameRunning = false;
  // The paid mark has to survive saving and loading. The account change then runs the check for
  // past achievements again, and `check` runs once more directly; neither may add coins.
  ops.saveProgress(true);
  ops.loadProgress();
  changeAccount();
  kit().check();
  expect([progress.coins, progress.live?.stats.bosses]).toEqual([coins, 1]);
});

it.each([
  [
    "sums up the achievements of past runs in one notice",
    true,
    ["Achievement unlocked: 5 achievements from your past flights\n+950 coins"],
  ],
  ["pays a pilot in training without a notice", false, []],
])("%s", (_, tutorialComplete, expected) => {
  // One run pays 50, 1,000 meteors pay 100 + 300 and 10 bosses pay 100 + 400, which makes 950 for
  // five rows. In training the coins are the same, but no summary is queued.
  signIn({ runs: 9, meteors: 1000, bosses: 10 }, tutorialComplete);
  expect([progress.coins, notices]).toEqual([950, expected]);
});

it("waits for the checkpoint to close, then shows one notice after the other", () => {
  ops.startGame({ sector: 1 });
  // An open checkpoint makes `canShowNotices` false, so both notices stay queued however much time
  // passes.
  run.rewardPause = { type: "wave", createdAt: 0 };
  services.virizaLive?.count("waves", 50);
  services.virizaLive?.count("salvos", 100);
  clock.skip(6000);
  drawFrames(2);
  expect(notices).toEqual([]);
  run.rewardPause = null;
  drawFrames(2);
  expect(notices).toEqual([expect.stringContaining("Wave rider")]);
  // Exactly the 4200 ms of a notice plus the gap of 400 ms. The next one may appear at that very
  // moment, not just after it.
  clock.skip(4600);
  drawFrames(1);
  expect(notices.at(-1)).toBe('Achievement unlocked: Salvo expert\n+400 coins · title "Salvo Expert"');
});

it("equips only titles and trails that the pilot owns", () => {
  const equipped = () => [progress.title, services.__virizaTrailTint];
  kit().setTitle("legend");
  kit().setTrail("gold");
  expect(equipped()).toEqual(["", null]);
  // Ten bosses reach "boss-10", which grants both the title and the trail tried below.
  services.virizaLive?.count("bosses", 10);
  kit().setTitle("boss-hunter");
  kit().setTrail("gold");
  expect(equipped()).toEqual(["boss-hunter", 0xffc94a]);
  // A synced record may name a trail that was never earned.
  Object.assign(progress.live ?? {}, { ach: {}, trail: "gold", stats: {} });
  // No setter was called since the record changed, so the tint must follow what the pilot owns
  // now, not what was once equipped.
  expect(services.__virizaTrailTint).toBeNull();
  kit().setTrail("starlight");
  expect(services.__virizaTrailRainbow).toHaveLength(6);
  // Every plain object inherits `constructor`, so a bare lookup in `TITLES` would find something
  // for it. `map` also calls `titleLabel` detached from its object.
  expect(["legend", "constructor", ""].map(kit().titleLabel)).toEqual(["Legend", "", ""]);
});
