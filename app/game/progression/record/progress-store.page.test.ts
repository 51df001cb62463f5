/*
 * Checks in a real page how progress gets from the `progress` object into localStorage and back:
 * throttling, full storage, damaged copies, and the saves at the end of a run or of the page. All
 * tests share one open game, one record and one storage, and time passes only as far as the game
 * clock is skipped by hand. Their order matters, because some expect a best score that an earlier
 * test has left behind.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { checkpointLocalScore, recordLocalScore } from "./score-records";

const MAIN = "drovanneProgressV1";
/**
 * Moves the clock first and then draws one frame, so that work done per frame sees the new time.
 */
const waitFrame = (ms: number) => {
  clock.skip(ms);
  drawFrames(1);
};
const stored = (key = MAIN) => JSON.parse(localStorage.getItem(key) ?? "{}");

beforeAll(async () => {
  await openGame();
  waitFrame(5000); // until past achievements have been paid
});
// The forced save gives each test a stored state that matches the record, and a known moment from
// which the throttle counts.
beforeEach(() => {
  run.gameRunning = false;
  clock.skip(5000);
  ops.saveProgress(true);
});

test("saves are throttled during a run, and only written if something has changed", () => {
  const writes = vi.spyOn(Storage.prototype, "setItem");
  run.gameRunning = true;
  progress.bestScore = 10;
  clock.skip(500);
  ops.saveProgress();
  ops.requestProgressSave();
  // 500 + 1400 ms make 1900 since the last save, which is still too early. The next 100 ms
  // complete the two seconds.
  waitFrame(1400);
  expect(stored().bestScore).toBe(0);
  waitFrame(100);
  expect(stored().bestScore).toBe(10);

  writes.mockClear();
  waitFrame(6000);
  ops.saveProgress(true);
  // Even a forced save after the throttle time must not write an unchanged record. Only the main
  // key is counted, as other keys may be written for other reasons.
  expect(writes.mock.calls.filter(([key]) => key === MAIN)).toEqual([]);
  progress.bestScore = 20;
  ops.saveProgress(true);
  expect(stored().bestScore).toBe(20);
  writes.mockRestore();
});

test("a full storage shows one notice a minute, and the next save that works contains everything", () => {
  const notices = () => document.querySelectorAll(".viriza-mega-toast.error").length;
  // Fills localStorage to the last character.
  for (let size = 4_000_000; size >= 1; size = Math.floor(size / 2)) {
    // Repeats one size until it no longer fits, then the outer loop halves it, down to a single
    // character.
    for (let n = 0; ; n++) {
      try {
        localStorage.setItem(`filler-${size}-${n}`, "x".repeat(size));
      } catch {
        break;
      }
    }
  }
  progress.bestScore = 300;
  // Makes the record too large for the space its old copy takes up. 1500 different entries stay
  // below `MAX_LIST`, so none is cut off when the record is normalised.
  progress.completedQuests = Array.from({ length: 1500 }, (_, n) => `quest ${n} of a long career`);
  expect(ops.saveProgress(true)).toBe(false);
  expect(ops.saveProgress(true)).toBe(false);
  expect(notices()).toBe(1);
  // The failed saves must leave the last good copy, with the 20 from the test before.
  expect(stored().bestScore).toBe(20);

  progress.bestScore = 400;
  for (const key of Object.keys(localStorage)) if (key.startsWith("filler")) localStorage.removeItem(key);
  // No save is called here: the pending one has to run by itself once there is space.
  waitFrame(5000);
  expect(stored().bestScore).toBe(400);
  expect(stored("drovanneOnlineSessionV1").completedQuests).toHaveLength(1500);
});

// Each row gives the texts to plant and the coins expected after loading. 400 is the save before
// last, so it shows that the backup was used. The date 9e15 lies far in the future, which makes
// that copy the newest.
test.each([
  ["the main copy is unreadable", { [MAIN]: "{" }, 500],
  ["the main copy and the second copy are unreadable", { [MAIN]: "{", drovanneOnlineSessionV1: "[" }, 400],
  ["the second copy is older", { drovanneOnlineSessionV1: '{"coins":1,"lastSeen":1}' }, 500],
  ["the second copy has no date", { drovanneOnlineSessionV1: '{"coins":1}' }, 1],
  ["the record contains an account token", { [MAIN]: '{"coins":7,"accountToken":"secret","lastSeen":9e15}' }, 7],
])("loads the right copy if %s", (_, texts, coins) => {
  for (const count of [400, 500]) {
    progress.coins = count;
    ops.saveProgress(true);
  }
  const before = progress;
  for (const [key, text] of Object.entries(texts)) localStorage.setItem(key, text);
  ops.loadProgress();
  // The object itself must stay the same, because the whole game refers to it.
  expect(progress).toBe(before);
  expect(progress.coins).toBe(coins);
  ops.saveProgress(true);
  expect(stored().coins).toBe(coins);
  expect(JSON.stringify({ ...localStorage })).not.toContain("secret");
});

test.each(["{}", '{"coins":0}', "{"])("an open game doesn't take over an invalid copy like %s", (text) => {
  progress.coins = 600;
  ops.saveProgress(true);
  localStorage.setItem(MAIN, text);
  // Browsers send this event only to other tabs, so the test has to send it itself.
  window.dispatchEvent(new StorageEvent("storage", { key: MAIN, newValue: text }));
  ops.saveProgress(true);
  expect([progress.coins, stored().coins, stored(`${MAIN}.backup`).coins]).toEqual([600, 600, 600]);
});

test("the end of a run saves best score, combo and experience", () => {
  const route = { xpBonus: 1.35 } as typeof run.activeRoute;
  Object.assign(run, { score: 900, levelIndex: 2, waveIndex: 3, bestCombo: 4, xpScore: 100, levelClears: 1 });
  Object.assign(run, { bossesDestroyed: 0, activeRoute: route });
  const experience = progress.pilotXp;
  recordLocalScore();
  run.activeRoute = null;
  expect(progress.pilotXp - experience).toBe(133);
  expect(stored()).toMatchObject({ bestScore: 900, bestSector: 3, bestWave: 3, bestCombo: 4 });

  // The score is still 900, so the deeper sector must not replace the one that belongs to the best
  // result; the combo is a record of its own and rises.
  Object.assign(run, { levelIndex: 5, bestCombo: 9 });
  checkpointLocalScore();
  expect(stored()).toMatchObject({ bestScore: 900, bestSector: 3, bestCombo: 9 });
});

test("a page that closes during a run keeps its best score", () => {
  Object.assign(run, { gameRunning: true, score: 1200 });
  // Nothing else asks for a save here, so the event alone has to store the running score.
  window.dispatchEvent(new Event("pagehide"));
  expect(stored().bestScore).toBe(1200);
});
