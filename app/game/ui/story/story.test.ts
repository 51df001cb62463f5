/** The texts of the story, and the order of the radio's queue. */
import { expect, test } from "vitest";
import {
  ACTS,
  actOf,
  BOSS_DOWN_LINES,
  BOSS_LINES,
  CHAPTERS,
  DEFEAT_LINES,
  ENDING,
  HEROES,
  LEVELS,
  POOLS,
  SECTOR_LINES,
  type StoryLine,
} from "../../core/tables";
import { pickLine } from "../../core/tables/speakers";
import { lineMs, RadioQueue } from "./radio-queue";

/**
 * Joins the first element of each line, so two lines by "V" and "C" give "VC". The checks below
 * thus fix the order of speakers as well.
 */
const speakers = (lines: readonly StoryLine[]) => lines.map(([who]) => who).join("");
/**
 * Number-like keys are listed in ascending order, so the result is sorted by sector. Lines by
 * others add an empty list and vanish.
 */
const sectorsOf = (lines: Readonly<Record<number, StoryLine>>, who: string) =>
  Object.entries(lines).flatMap(([sector, line]) => (line[0] === who ? [Number(sector)] : []));

test("every sector, boss, ship and event has a line that isn't too long", () => {
  const bossSectors = [5, 10, 15, 20, 25, 30, 35, 40, 45, 50, 51];
  expect(Object.keys(SECTOR_LINES).map(Number)).toEqual(LEVELS.map((_, index) => index + 1));
  expect(Object.keys(BOSS_LINES).map(Number)).toEqual(bossSectors);
  expect(Object.keys(BOSS_DOWN_LINES).map(Number)).toEqual(bossSectors);
  expect(sectorsOf(SECTOR_LINES, "K")).toEqual([9, 12, 19, 28, 31, 37, 42, 48]);
  expect(sectorsOf(SECTOR_LINES, "S")).toEqual([21, 25, 33, 39, 45, 50]);
  // With the 8 and 6 sectors above, these make 51, so the four speakers share all sectors up to
  // the final boss.
  expect([sectorsOf(SECTOR_LINES, "C").length, sectorsOf(SECTOR_LINES, "V").length]).toEqual([18, 19]);
  // These three pools are lists of lists, and each string stands for one inner list.
  expect(POOLS.boss.map(speakers)).toEqual(["VCK", "VSC", "VKC"]);
  expect(POOLS.bossDown.map(speakers)).toEqual(["CVK", "CVC", "CKV"]);
  expect(POOLS.raider.map(speakers)).toEqual(["KKV", "VK", "KV"]);
  expect(speakers(ENDING)).toBe("SVKCVC");

  // The three nested pools are taken out because they need one more level of flattening than the
  // rest. Flattening further would tear the pairs of speaker and text apart.
  const { boss, bossDown, raider, ...events } = POOLS;
  const lines = [SECTOR_LINES, BOSS_LINES, BOSS_DOWN_LINES, DEFEAT_LINES.ship, DEFEAT_LINES.vireon, ENDING]
    .flatMap((table) => Object.values<StoryLine>(table))
    .concat([boss, bossDown, raider].flat(2), Object.values(events).flat());
  const lengths = lines.map(([, text]) => text.length);
  expect([Math.min(...lengths) >= 10, Math.max(...lengths) <= 108]).toEqual([true, true]);
  // Exactly one duplicate is allowed, so a second repeated text fails here.
  expect(new Set(lines.map(([, text]) => text)).size).toBe(lines.length - 1); // the ending repeats one line

  // After the first, each chapter begins in the sector right after a boss: the boss of sector 5 is
  // followed by the chapter from 6.
  expect(CHAPTERS.map(({ from }) => from)).toEqual([1, 6, 11, 16, 21, 26, 31, 36, 41, 46, 51]);
  // The text is also the failure message, which shows the chapter at fault.
  for (const { text } of CHAPTERS) expect(text.length >= 100 && text.length <= 220, text).toBe(true);
  for (const { log } of HEROES) expect(log, log).toMatch(/^Ship log: .{60,85}$/);
});

// The rows test both sides of each border, 15 and 16 as well as 35 and 36, and a sector beyond the
// last.
test.each([
  [1, 0],
  [15, 0],
  [16, 1],
  [35, 1],
  [36, 2],
  [51, 2],
  [99, 2],
])("sector %i is in act %i", (sector, act) => {
  expect(actOf(sector)).toBe(act);
  expect((ACTS[act]?.from ?? 99) <= sector).toBe(true);
});

test("the radio keeps the four most important lines, waits for their time, and drops outdated ones", () => {
  const queue = new RadioQueue();
  const texts = () => queue.items.map(({ text }) => text);
  queue.add(["V", "hurt"], { ttl: 1000 }, 0);
  queue.add(["C", "sector one"], { prio: 2, delay: 100, ttl: 90_000, sector: 1 }, 0);
  queue.add(["C", "critical"], { prio: 3, delay: 500 }, 0);
  queue.add(["K", "raider"], {}, 50);
  // A higher priority comes first; equal ones keep the order in which they were added.
  expect(texts()).toEqual(["critical", "sector one", "hurt", "raider"]);
  // This fifth line has the default priority, so it sorts last and is the one dropped.
  queue.add(["V", "late"], { delay: 60 }, 0);
  expect(texts()).toEqual(["critical", "sector one", "hurt", "raider"]);

  // At 50 ms the two more important lines are still delayed, to 500 and 100 ms, so a less
  // important one that is due goes first.
  expect(queue.next(50, 1)?.text).toBe("hurt");
  expect(queue.next(600, 2)?.text).toBe("critical"); // "sector one" is outdated in sector 2
  // "raider" was never said, but by now its default time has run out, which leaves the queue
  // empty.
  expect(queue.next(30_000, 2)).toBeUndefined();
  expect(texts()).toEqual([]);
  // The expected times fit 3000 ms plus 55 for each character, at most 9000: 20 characters give
  // 4100, while 110 would give 9050 and are capped.
  expect([20, 109, 110, 200].map((length) => lineMs("x".repeat(length)))).toEqual([4100, 8995, 9000, 9000]);
});

test("a random line never repeats the previous one", () => {
  const picked = Array.from({ length: 40 }, () => pickLine(POOLS.vireonHit, "test"));
  // Compares each pick with the next by identity. The last one is compared with undefined, which
  // never matches.
  expect(picked.some((line, index) => line === picked[index + 1])).toBe(false);
  // Forty picks are enough for all three lines to turn up, so the rule against repeats doesn't
  // shut one out.
  expect(new Set(picked).size).toBe(3);
});
