/** The daily challenge and the endless run in the browser: started from their cards, won, lost and tried again. */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import { advance, drawFrames, lease, openGame } from "../../../../test/open-game";
import { spawnSectorBossNow } from "../../combat/bosses/sector-gate";
import { defenseRun } from "../../combat/carrier/defense-state";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { EnemyRecord, VirizaRecord } from "../../core/state/records";
import { isSectorCleared, run } from "../../core/state/run";
import { dayId } from "../../core/values/calendar";
import { seedRandom } from "../../core/values/random";
import { startNextLevel } from "../run/sector";
import { startBreak } from "../run/wave-break";
import { prepareWave, startNextWave } from "../run/wave-start";
import { challengeFor } from "./daily-challenge";
import { DAILY_RULES, type DailyRuleId } from "./daily-rules.data";
import { ENDLESS_RULES, type EndlessRuleId } from "./endless-rules.data";
import { rulesFor } from "./endless-run";
import { applyModeRules } from "./mode-rules";

const element = <E extends HTMLElement>(selector: string) => document.querySelector(selector) as E;
/**
 * Runs of white space become one space, so the expected texts don't depend on line breaks in the
 * templates. A missing element gives "", which fails a text check instead of throwing.
 */
const textOf = (selector: string) => document.querySelector(selector)?.textContent?.replace(/\s+/g, " ").trim() ?? "";
const DAY_MS = 86_400_000;

beforeAll(async () => {
  // Only Date is faked. Timeouts and `expect.poll` keep running in real time, which the waits
  // below need.
  vi.useFakeTimers({ toFake: ["Date"] });
  await openGame();
});

/** Sets the date, and extends the play lease accordingly. */
function setDate(date: number | string): void {
  vi.setSystemTime(date);
  // Reads the date that was just set, so the lease ends one day after the new date. In the other
  // order it would be based on the old date and could already have expired.
  lease.expiresAt = Date.now() + DAY_MS;
}

// The game is opened once and shared by all tests here, so each test starts by putting back the
// state that an earlier one may have changed.
beforeEach(() => {
  setDate("2025-01-05T12:00:00Z");
  seedRandom(3);
  // Has to come before the resets: a defeat writes its score and best results to `progress`, and
  // the lines below then overwrite them.
  if (run.gameRunning) ops.gameOver();
  Object.assign(progress, { tutorialComplete: true, maxSector: 4, bestSector: 4, bestScore: 0, sectorBossKills: {} });
  progress.sectorFailures = {};
  delete localStorage.drovanneSectorExpeditionV1;
  progress.onboardingUnlocks = { checkpoint: true, directives: true, routes: true };
  Object.assign(progress, { dailyChalId: "", endlessWeekId: "", endlessBestWaves: 0, coins: 0, paidOnce: {} });
  for (const dialog of document.querySelectorAll("dialog")) dialog.close();
  ops.openMenu();
  ops.openMenuPage("play");
});

// Also removes the spies of a test that failed halfway. The faked Date stays in place.
afterEach(() => {
  vi.restoreAllMocks();
});

/** Presses the card's button and waits for the run to start. */
async function launch(card: "dlyCard" | "endCard"): Promise<void> {
  // `launchMode` awaits the question about leaving a run before it starts one, so the run isn't
  // going yet when the click returns.
  element(`#${card} .dv-btn`).click();
  await expect.poll(() => run.gameRunning).toBe(true);
}

/** Completes the wave, including its boss. */
function winWave(): void {
  const { regularTarget, enemyTarget, boss } = ops.getWavePlan();
  // Sets the kill counters to the targets of the wave plan instead of playing the wave. The steps
  // below then let the game notice that the wave is complete.
  Object.assign(run, { waveVirizaAirKills: regularTarget, waveEnemyKills: enemyTarget, waveEnemySpawned: enemyTarget });
  if (boss) ops.destroyEnemy(spawnSectorBossNow() as EnemyRecord, true);
  // Stops when the run ends or a break between waves or sectors begins. The limit of 900 steps
  // keeps a wave that never completes from hanging the test.
  for (let step = 0; step < 900 && run.gameRunning && !run.wavePauseUntil && !run.levelPauseUntil; step++) {
    // Loops over a copy, so that enemies can leave `run.enemies` while they are being destroyed.
    for (const enemy of [...run.enemies]) ops.destroyEnemy(enemy, true);
    // Refills the health before each step, so that damage from one step can't add up to a defeat.
    run.playerHealth = ops.getMaxHealth();
    advance(1);
  }
}

/** Skips the break. */
function skipBreak(): void {
  // Ends a reward pause first, then takes the path that fits: the next sector if this one is
  // cleared, otherwise the next wave.
  if (run.rewardPause) ops.continueRewardPause();
  if (isSectorCleared()) startNextLevel(clock.now());
  else startNextWave(clock.now());
}

const loseShip = () => {
  run.playerHealth = 0;
  ops.gameOver("An enemy shot went through the hull.");
  clock.skip(1300); // until the ship has broken up
  drawFrames(1);
};

const tryAgain = async () => {
  await expect.poll(() => element("#dvDeathScreen").matches("[open]")).toBe(true);
  // This timeout is real time, because only Date is faked.
  await new Promise((resolve) => setTimeout(resolve, 400)); // the screen ignores early clicks, meant for the fight
  element(".dv-death-retry").click();
  await expect.poll(() => run.gameRunning).toBe(true);
};

describe("the daily challenge", () => {
  it("has the sector and rule of its card, and beating the boss wins it and pays once a day", async () => {
    expect(textOf("#dlyCard")).toContain("Distress call: sector 6");
    expect(textOf("#dlyCard")).toContain("Strange Skies Every meteor type can appear, twice as often.");
    await launch("dlyCard");
    // `levelIndex` counts from 0, so sector 6 is 5. The last value shows that `applyModeRules` has
    // published the rule's `allKinds`.
    expect([run.levelIndex, run.activeRoute?.id, services.__virizaTypeUnlockAll]).toEqual([5, "safe", true]);
    ops.updateHud();
    expect(textOf("#statusDisplay")).toBe("Daily challenge: sector 6, Strange Skies.");

    setDate("2025-01-06T00:10:00Z"); // it still counts for the day on which it started
    // Wins the first two waves with their breaks. The third one, won further down, has the boss
    // and ends the run.
    for (const _ of [1, 2]) {
      winWave();
      skipBreak();
    }
    // Read before the final win, so that the check below can show that the win left the campaign
    // map alone.
    const { clearedSectors } = JSON.parse(localStorage.drovanneCampaignMapV2 ?? "{}");
    const rewards = vi.spyOn(services.virizaLive as object as { count(key: string): void }, "count");
    winWave();
    // A win multiplies the score by 1.25 and rounds it: 4,321 would become 5,401. It's computed
    // after the wave, when the score is final.
    const total = Math.round(1.25 * run.score);
    expect(run.gameRunning).toBe(false);
    expect(progress).toMatchObject({ dailyChalId: "2025-01-05", dailyChalScore: total, dailyChalCleared: true });
    expect(rewards.mock.calls.filter(([key]) => key === "dailyCleared")).toHaveLength(1);
    expect(textOf("#dlyWin[open]")).toContain(`Daily challenge cleared! ${total.toLocaleString("en-US")} points`);
    expect(textOf("#dlyWin")).toContain("+200 coins");
    // The campaign's progress is unchanged.
    expect([progress.bestSector, JSON.parse(localStorage.drovanneCampaignMapV2 ?? "{}").clearedSectors]).toEqual([
      4,
      clearedSectors,
    ]);

    // Back to the day that was already won and paid. With the stored result replaced below, the
    // second win has to be recognized as paid without `dailyChalId`.
    setDate("2025-01-05T20:00:00Z");
    element("#dlyWin button").click(); // too early: ignored
    expect(element("#dlyWin").matches("[open]")).toBe(true);
    element<HTMLDialogElement>("#dlyWin").close();
    progress.dailyChalId = "2025-01-04"; // as if another device had synced yesterday's result
    await launch("dlyCard");
    // Jumps straight to the third wave, the one with the boss, instead of winning the first two
    // again.
    run.waveIndex = 3;
    prepareWave();
    winWave();
    expect([run.gameRunning, textOf("#dlyWin[open]").includes("+200")]).toEqual([false, false]);
  });

  it("can be tried again after a defeat, and asks before it ends another run", async () => {
    await launch("dlyCard");
    run.score = 4321;
    loseShip();
    // A defeat stores the plain score, without the factor of 1.25 that a win brings.
    expect(progress).toMatchObject({ dailyChalScore: 4321, dailyChalCleared: false, bestSector: 4 });
    await tryAgain();
    expect([run.mode, run.levelIndex]).toEqual(["daily", 5]);
    expect(textOf(".dly-death")).toBe(
      'Daily challenge: 4,321 points (best today 4,321). "Try again" starts the challenge again.',
    );

    // A start without a mode is a campaign run in sector 4, the `maxSector` set before each test.
    // The rules of the daily run must be gone by then.
    ops.startGame();
    expect([run.mode, run.levelIndex, services.__virizaTypeUnlockAll]).toEqual(["", 3, false]);
    ops.toggleMenu();
    element("#dlyCard .dv-btn").click();
    expect(textOf("dialog.question")).toContain("Play the daily challenge?");
    // The button with the empty value declines, so the campaign run goes on.
    element('dialog.question [value=""]').click();
    await Promise.resolve();
    expect([run.mode, run.gameRunning]).toEqual(["", true]);
  });

  it("doesn't affect the next run if its start is refused", async () => {
    // The lease object is shared with the other tests, so its values are copied here and put back
    // after the refusal.
    const validLease = { ...lease };
    lease.token = "";
    const refusal = JSON.stringify({ error: "account-already-playing", message: "Ace is flying." });
    // Keeps the real function for all requests other than the claim. Calling `window.fetch` inside
    // the mock would call the mock again without end.
    const { fetch } = window;
    const answer = vi
      .spyOn(window, "fetch")
      .mockImplementation(async (url, init) =>
        String(url).endsWith("claim") ? new Response(refusal, { status: 409 }) : fetch(url, init),
      );
    element("#dlyCard .dv-btn").click();
    await expect.poll(() => textOf(".dv-refusal")).toContain("Ace is flying.");
    answer.mockRestore();
    expect(run.gameRunning).toBe(false);
    Object.assign(lease, validLease);
    ops.startGame();
    // The refused request for a daily run has left no mode or sector behind: this is a normal
    // campaign run in sector 4.
    expect([run.gameRunning, run.mode, run.levelIndex]).toEqual([true, "", 3]);
  });
});

it("the endless run counts waves, gets harder after each sector, and can be restarted after a defeat", async () => {
  expect(textOf("#endCard")).toMatch(/The Long Watch .*Heavy Rocks .*Perk Rain/);
  await launch("endCard");
  expect([run.levelIndex, run.activeRoute?.id]).toEqual([0, "safe"]);
  // Uses the same seed, sector and wave each time, so that two measurements differ only by the
  // rules active at that moment. It overwrites the run's sector and wave, so check those before
  // calling it.
  const health = () => {
    seedRandom(7);
    run.levelIndex = 0;
    run.waveIndex = 1;
    return (ops.spawnObstacle(clock.now()) as VirizaRecord).health;
  };
  const before = health();
  for (const wave of [1, 2, 3]) {
    winWave();
    ops.toggleMenu(); // a menu pause must not count the break twice
    advance(30);
    ops.toggleMenu();
    // The third break is left open, so that the wave count can be read before the next sector
    // starts.
    if (wave < 3) skipBreak();
  }
  ops.updateHud();
  expect(textOf("#endHud:not([hidden]) span")).toBe("ENDLESS · 3 waves");
  skipBreak();
  expect(run.levelIndex).toBe(1);
  // The meteor has 5 health without rules. Heavy Rocks makes it 5 × 1.4 = 7. After one sector the
  // additional factor 1.06 gives 7.42, rounded up to 8.
  expect([before, health()]).toEqual([7, Math.ceil(5 * 1.4 * 1.06)]);

  run.score = 9000;
  loseShip();
  expect(textOf("#statusDisplay")).toBe("Endless run over: 3 waves cleared, 9,000 points. New best this week!");
  // Weeks are named after their Monday: January 5, 2025 is a Sunday, so its week began on December
  // 30, 2024.
  expect(progress).toMatchObject({ endlessWeekId: "2024-12-30", endlessWeekWaves: 3, endlessBestWaves: 3 });
  await tryAgain();
  expect([run.mode, run.levelIndex, services.virizaEndless?.run.waves]).toEqual(["endless", 0, 0]);
});

it.each(["daily", "endless"] as const)("%s: catch-up help and difficulty modes have no effect", (mode) => {
  const start = () => {
    ops.startGame({ mode });
    return [ops.getWavePlan().regularTarget, ops.spawnEnemyShip(clock.now(), true)?.maxHealth];
  };
  const usual = start();
  // Covers the starting sectors of both modes: 1 for the endless run and 6 for the challenge of
  // this date.
  const failures = { 1: 4, 6: 4 };
  progress.sectorFailures = failures;
  const difficulty = "nightmare";
  localStorage.drovanneSectorExpeditionV1 = JSON.stringify({ difficulty, unlockedDifficulties: [difficulty] });
  const withHelp = start();
  loseShip();
  expect([withHelp, progress.sectorFailures]).toEqual([usual, failures]);
});

it("adds up two rules with the same effect", () => {
  const sky = ops.getMaxActiveVirizas();
  applyModeRules(
    [
      { elites: 2, meteors: 3 },
      { elites: 3, meteors: 1 },
    ].map((effects) => ({ name: "", text: "", effects })),
  );
  // Factors multiply, 2 × 3 = 6, while additional meteors add up, 3 + 1 = 4.
  expect([services.__eliteChanceMult, ops.getMaxActiveVirizas() - sky]).toEqual([6, 4]);
  // The active rules are module state, so they would otherwise last beyond this test.
  applyModeRules([]);
});

// The figures that the rules change, each measured in the running game.
function newMeteor(): VirizaRecord {
  // The same seed gives the run with the rule and the normal run the same random meteor, so only
  // the rule can make a difference.
  seedRandom(11);
  return ops.spawnObstacle(clock.now()) as VirizaRecord;
}
const sky = () => ops.getMaxActiveVirizas();
const health = () => newMeteor().health;
const speed = () => newMeteor().speed;
const coins = () => ops.getRunModuleBonuses().coinMultiplier ?? 1;
/**
 * The last argument rules out critical hits, which would make the figure random.
 */
const dealt = () => ops.applyCombatDamage(newMeteor(), 100, 0, false).damage;
const elites = () => services.virizaElites?.chance() ?? 0;
const kinds = () => services.virizaTypesV2?.chanceFor(3) ?? 0;
const charges = () => defenseRun.charges;
function taken(): number {
  // Switches off everything that could absorb the hit or reduce it.
  Object.assign(run, { playerArmor: 0, playerHitGraceUntil: 0, dashInvulnerableUntil: 0, shieldReady: false });
  run.playerHealth = 1e9;
  ops.applyPlayerDamage(1e8);
  // Gives the damage in units of 1e8. A normal hit leaves 9e8 health, so 10 − 9 = 1; with a factor
  // of 1.4 it leaves 8.6e8 and gives 1.4.
  return 10 - run.playerHealth / 1e8;
}
function cards(): number {
  startBreak("wave");
  return services.virizaPerks?.run.offer?.length ?? 0;
}
/**
 * Counts the different kinds among 200 meteors, enough for rare kinds to turn up as well.
 */
function kindsInFirstSector(): number {
  run.levelIndex = 0;
  const seen = new Set<string>();
  for (let i = 0; i < 200; i++) {
    const meteor = ops.spawnObstacle(clock.now());
    if (meteor?.__mt) seen.add(meteor.specialVirizaType ?? "");
  }
  return seen.size;
}
const eventAfter = (id: "golden" | "ion") => () => {
  let waves = 0;
  for (const wave of [1, 2, 3]) {
    run.waveIndex = wave;
    // Ends the event of the previous wave, which could otherwise be counted again in this one.
    services.virizaEvents?.stop();
    prepareWave();
    // Has to run past `EVENT_DELAY_MS`, since the event starts only 4 seconds after the wave was
    // prepared.
    advance(250);
    if (services.virizaEvents?.active(id)) waves++;
  }
  return waves;
};

/** A figure, and how the rule changes it from its normal value. */
type Effect = [measure: () => number, change: (normal: number) => number];
const times = (factor: number) => (normal: number) => normal * factor;
/**
 * Mirrors the rounding in `mode-rules.ts`: 4.9 becomes 5. Subtracting 1e-9 keeps a product that
 * floating point leaves just above 7 from becoming 8.
 */
const timesRoundedUp = (factor: number) => (normal: number) => Math.ceil(normal * factor - 1e-9);
const plus = (more: number) => (normal: number) => normal + more;
const exactly = (value: number) => () => value;

/**
 * Typed as a full record, so a new daily rule doesn't compile here until its effects are listed.
 */
const DAILY: Record<DailyRuleId, Effect[]> = {
  swarm: [
    [sky, plus(3)],
    [health, timesRoundedUp(0.7)],
  ],
  fast: [[speed, times(1.3)]],
  heavy: [
    [health, timesRoundedUp(1.5)],
    [coins, times(1.3)],
  ],
  glass: [
    [dealt, times(1.4)],
    [taken, times(1.4)],
  ],
  elite: [[elites, times(3)]],
  strange: [
    [kinds, times(2)],
    [kindsInFirstSector, exactly(5)],
  ],
  golden: [[eventAfter("golden"), exactly(3)]],
  storm: [[eventAfter("ion"), exactly(3)]],
};
/**
 * Several rules share their id with a daily rule but have other factors: `heavy` is 1.4 here and
 * 1.5 there.
 */
const ENDLESS: Record<EndlessRuleId, Effect[]> = {
  storm: [[sky, plus(3)]],
  heavy: [
    [health, timesRoundedUp(1.4)],
    [coins, times(1.3)],
  ],
  fast: [[speed, times(1.25)]],
  elite: [
    [
      () => {
        // Moves both compared runs to sector 10, because the test below has put them in the first
        // sector.
        run.levelIndex = 9;
        return elites();
      },
      times(2),
    ],
  ],
  strange: [
    [kinds, times(2)],
    [kindsInFirstSector, exactly(5)],
  ],
  glass: [
    [dealt, times(1.3)],
    [taken, times(1.3)],
  ],
  perks: [[cards, plus(1)]],
  lean: [
    [charges, exactly(0)],
    [coins, times(1.25)],
  ],
};

/**
 * The first day or week from 2025 on with this rule. Heavy and Lean both change coins, so they are never tested
 * together.
 */
function dateWith(mode: "daily" | "endless", rule: string): number {
  // With both rules active, the coin factors would multiply to 1.3 × 1.25 = 1.625, and neither
  // rule's own figure would match.
  const conflicts: Record<string, string> = { heavy: "lean", lean: "heavy" };
  const hasRule = (id: string) => {
    const rules: string[] = mode === "daily" ? [challengeFor(id).rule] : rulesFor(id);
    return rules.includes(rule) && !rules.includes(conflicts[rule] ?? "");
  };
  // A Monday, so steps of seven days always land on the id of a week.
  let time = Date.parse("2025-01-06");
  while (!hasRule(dayId(time))) time += mode === "daily" ? DAY_MS : 7 * DAY_MS;
  return time;
}

describe("each rule does what its text says", () => {
  it.each([
    ...Object.entries(DAILY).map(
      ([id, effects]) => ["daily", id, DAILY_RULES[id as DailyRuleId].text, effects] as const,
    ),
    ...Object.entries(ENDLESS).map(
      ([id, effects]) => ["endless", id, ENDLESS_RULES[id as EndlessRuleId].text, effects] as const,
    ),
  ])("%s, %s: %s", (mode, rule, _, effects) => {
    setDate(dateWith(mode, rule));
    for (const [measure, change] of effects) {
      // Measures each figure in two new runs, first with the mode and then in the campaign, so
      // that one measurement can't affect the next.
      const measured = [{ mode }, { sector: 1 }].map((request) => {
        ops.startGame(request);
        // The menu was opened before the test, and an open menu pauses the run.
        run.menuOpen = false;
        // Puts both runs of a daily rule in the challenge's sector. For an endless rule, the next
        // line puts both in the first sector instead.
        if (request.mode !== "endless") run.levelIndex = challengeFor().sector - 1;
        if (mode === "endless") run.levelIndex = 0;
        return measure();
      }) as [number, number];
      expect(measured[0]).toBeCloseTo(change(measured[1]), 5);
    }
  });
});
