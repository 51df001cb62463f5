/*
 * Checks the rules a pilot's record passes through: parsing within limits, migration, normalising,
 * merging between tabs, and the stored copies with their backup. Pilot names and scoreboard rows
 * follow at the end. Many expected values are plain literals, so a changed price, limit or formula
 * makes a row fail. The storage tests hand the functions an in-memory store in place of
 * localStorage.
 */
import { describe, expect, it, test } from "vitest";
import { createDefaultProgress } from "../../core/state/progress";
import { MAX_BYTES, parseObject } from "./bounded-json";
import { rebaseCoins } from "./coin-rebase";
import { mergeResults, mergeValue } from "./merge";
import { migrateRecord } from "./migrations";
import { normalizeProgress } from "./normalize";
import { sanitizePilotName } from "./pilot-name";
import { retireMeleeProgress } from "./retired-melee";
import { migrateScoreSeason } from "./score-season";
import { normalizeScoreboardPlayers } from "./scoreboard-rows";
import { BACKUP_KEY, readProgress, writeProgress } from "./stored-copies";
import { mergeWithStored } from "./tab-merge";

/**
 * Spelled out instead of imported, so the storage tests fail if the key changes and existing
 * records could no longer be found.
 */
const MAIN = "drovanneProgressV1";
const nested = (levels: number) => `${'{"a":'.repeat(levels)}1${"}".repeat(levels)}`;

// Several rows go just past a limit: 4097 characters where 4096 pass, 21 levels where 20 pass.
// 1e999 is valid JSON but parses to Infinity. The forbidden key is nested, so checking only the
// top level would miss it.
test.each([
  [undefined, "Save file is too large or missing."],
  [`{"a":"${"x".repeat(MAX_BYTES)}"}`, "Save file is too large or missing."],
  ["{broken", "JSON"],
  ["[1]", "Save must contain an object."],
  [nested(21), "Save structure is too complex."],
  [`{"a":[${"1,".repeat(50_000)}1]}`, "Save structure is too complex."],
  ['{"a":1e999}', "Save contains invalid numbers."],
  [`{"a":"${"x".repeat(4097)}"}`, "Save contains an oversized value."],
  ['{"a":{"__proto__":{}}}', "Invalid save property."],
])("refuses a save like %.20s: %s", (text, reason) => {
  expect(() => parseObject(text)).toThrow(reason);
});

test("accepts a save at the limits", () => {
  expect(parseObject(nested(20))).toHaveProperty("a");
  expect(parseObject(`{"a":"${"x".repeat(4096)}"}`).a).toHaveLength(4096);
});

test("removed melee weapons are refunded once", () => {
  const old = { coins: 10, melee: "plasma_saber", meleeLevels: { plasma_saber: 3 } };
  // The refund is the price of 240 plus 51 for level 2 and 62 for level 3. With the 10 coins from
  // before that makes 363.
  const paid = retireMeleeProgress(old);
  expect(paid).toEqual({ coins: 363, retiredMeleeRefunded: true });
  // The flag stops a second payment: a melee field that turns up later is removed without a
  // refund.
  expect(retireMeleeProgress({ ...paid, melee: "void_claw" })).toEqual(paid);
  expect(old.coins).toBe(10);
});

// The list holds classic score, sector and wave, then the highest sector. 900 doesn't beat the
// classic 1200, so the first row sets no classic sector or wave. It beats 800, so the second row
// takes over sector 7 and wave 2.
test.each([
  [{ bestScore: 900, bestSector: 7, bestWave: 2, classicBestScore: 1200 }, [1200, undefined, undefined, 7]],
  [{ bestScore: 900, bestSector: 7, bestWave: 2, classicBestScore: 800 }, [900, 7, 2, 7]],
])("a record from before the first season keeps its best score as the classic one: %j", (old, kept) => {
  const record = migrateScoreSeason({ ...old }) as Record<string, unknown>;
  const { classicBestScore, classicBestSector, classicBestWave, maxSector } = record;
  expect([classicBestScore, classicBestSector, classicBestWave, maxSector]).toEqual(kept);
  expect(record).toMatchObject({ bestScore: 0, bestSector: 1, bestWave: 1, scoreSeason: 1 });
  // The season is already 1 now, so a second call must not reset the new score.
  record.bestScore = 50;
  expect(migrateScoreSeason(record).bestScore).toBe(50);
});

test("normalising limits known fields and keeps unknown ones", () => {
  const days = Array.from({ length: 2001 }, (_, day) => `day ${day}`);
  const record = normalizeProgress({
    scoreSeason: 1,
    coins: "12.7",
    bestSector: 99,
    healthLevel: "?",
    volume: 4,
    weaponLevels: { rail: 60, pulse: null },
    ownedWeapons: ["rail", "rail", 5],
    completedDailyChallenges: days,
    playerName: `Ace\u0007${"x".repeat(20)}`,
    shipColors: { frame: "#ABCDEF", wings: "red" },
    title: "kept",
  });
  // Numbers are cut to their range, and unusable ones get a default: rail level 60 becomes 45, "?"
  // becomes 1. The weapon list gains pulse and loses the repeated rail and the 5. The name drops
  // its control character and ends at 18 characters.
  expect(record).toMatchObject({
    coins: 12,
    bestSector: 51,
    healthLevel: 1,
    volume: 1,
    weaponLevels: { rail: 45, pulse: 1 },
    ownedWeapons: ["pulse", "rail"],
    ownedCosmetics: ["default"],
    completedDailyChallenges: days.slice(1),
    playerName: `Ace${"x".repeat(15)}`,
    shipColors: { frame: "#abcdef", wings: "#49f5ff", trail: "#49f5ff" },
    title: "kept",
    saveVersion: 43,
  });
  expect(record).not.toHaveProperty("musicVolume");
  expect(() => normalizeProgress([])).toThrow("Invalid pilot profile.");
  const odd = { toString: 1 }; // throws when converted to a number or a string
  expect(normalizeProgress({ coins: odd, volume: odd, playerName: odd, shipColors: odd })).toMatchObject({
    coins: 0,
    volume: 0.75,
    playerName: "",
  });
});

test("keeps the twelve newest routes", () => {
  const record = { ...createDefaultProgress(), routeHistory: Array.from({ length: 20 }, (_, route) => route) };
  migrateRecord(record);
  expect(record.routeHistory).toEqual([8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19]);
});

// The change made here is applied to the coins there: 300 + (120 - 100) = 320. Without an agreed
// amount the coins there count, but for an old record the 50 from here stay. The last row would
// give 40 - 90 = -50 and stops at 0.
test.each([
  [120, 100, 300, false, 320],
  [50, null, 30, false, 30],
  [50, null, 30, true, 50],
  [10, 100, 40, false, 0],
])("%d coins here, %d when both agreed, %d there (old record: %s) give %d", (here, agreed, there, old, merged) => {
  expect(rebaseCoins(here, agreed, there, old)).toBe(merged);
});

// Own additions go behind the list from there, and objects merge field by field. If both sides
// changed a plain value, the one there wins: 7 and 6, both from 5, give 6. The last list has
// repeated entries and is taken whole from there.
test.each([
  [
    [1, 2, 3],
    [1, 2],
    [1, 2, 4],
    [1, 2, 4, 3],
  ],
  [
    { a: 1, b: 2 },
    { a: 1, b: 1 },
    { a: 5, b: 1 },
    { a: 5, b: 2 },
  ],
  [{ a: { x: 1 } }, undefined, { a: { y: 2 } }, { a: { x: 1, y: 2 } }],
  [7, 5, 6, 6],
  [7, undefined, undefined, 7],
  [7, 7, undefined, undefined],
  [[1], [2], { a: 1 }, { a: 1 }],
  [
    ["a", "b", ""],
    ["a", "", ""],
    ["b", "", ""],
    ["b", "", ""],
  ],
])("merges %j here, %j before, %j there into %j", (local, baseline, remote, merged) => {
  expect(mergeValue(local, baseline, remote)).toEqual(merged);
});

test("merged results come whole from one side: the later day, the better score and the new local run win", () => {
  const record = (dailyChalId: string, dailyChalScore: number, runId: number, runScore: number) => {
    return { dailyChalId, dailyChalScore, runId, runScore, bestScore: runScore };
  };
  const known = record("2026-10-15", 100, 4, 50);
  const here = record("2026-10-16", 300, 5, 60);
  const there = record("2026-10-15", 9000, 7, 70);
  // A day and its score stay together: the later day wins with 300 points against 9000. Run 5 is
  // new compared with run 4, so it stays although run 7 is new there.
  expect(mergeResults(here, known, there)).toEqual({ ...here, bestScore: 70 });
  // Here the local side has no new run, so run 5 is taken over despite its lower number.
  expect(mergeResults(there, there, here)).toEqual({ ...here, bestScore: 70 });
});

describe("merging the records of two tabs", () => {
  const baseline = { coins: 100, hero: "scout", volume: 0.5, accountId: "a", ownedWeapons: ["pulse"] };
  // The gain here is added to the coins there: 70 + 50 = 120. In the case with levels, spending 70
  // would leave 80 - 70 = 10, and the 20 that both paid for health:2 come back, which makes 30. If
  // the accounts differ, no coins are combined.
  it.each([
    [
      "keeps the changes of both",
      { coins: 150, volume: 0.9 },
      { coins: 70, hero: "lunar" },
      { coins: 120, hero: "lunar", volume: 0.9 },
    ],
    [
      "combines lists",
      { ownedWeapons: ["pulse", "rail"] },
      { ownedWeapons: ["pulse", "nova"] },
      { ownedWeapons: ["pulse", "rail", "nova"] },
    ],
    [
      "charges only once for a level that both bought",
      { coins: 30, healthLevel: 3, bought: { "health:2": 20, "health:3": 50 } },
      { coins: 80, healthLevel: 2, bought: { "health:2": 20 } },
      { coins: 30, healthLevel: 3 },
    ],
    [
      "keeps the talents of one tab if both spent the same points",
      { talents: { luck: 1 } },
      { talents: { radar: 1 } },
      { talents: { luck: 1 } },
    ],
    [
      "takes over a pilot who signed in there",
      { coins: 150 },
      { coins: 7, accountId: "b" },
      { coins: 7, accountId: "b" },
    ],
    ["keeps a pilot who signed in here", { coins: 0, accountId: "b" }, { coins: 130 }, { coins: 0, accountId: "b" }],
  ])("%s", (_, own, stored, merged) => {
    const here = { ...baseline, ...own } as never;
    expect(mergeWithStored(here, baseline, { ...baseline, ...stored })).toMatchObject(merged);
  });
});

describe("the stored copies", () => {
  function memoryStore(texts: Record<string, string> = {}) {
    const map = new Map(Object.entries(texts));
    return {
      getItem: (key: string) => map.get(key) ?? null,
      setItem: (key: string, text: string) => void map.set(key, text),
      removeItem: (key: string) => void map.delete(key),
    };
  }
  const record = (coins: number) => JSON.stringify({ coins, scoreSeason: 1 });

  // An unreadable text leads on to the next source instead of failing. "[]" is valid JSON but no
  // object, and 30 levels are too deep.
  it.each([
    ["are read from the main copy", { [MAIN]: record(3), [BACKUP_KEY]: record(2) }, 3],
    ["are read from the backup if the main copy is broken", { [MAIN]: '{"coins":', [BACKUP_KEY]: record(2) }, 2],
    [
      "are read from the previous game's save if both are broken",
      { [MAIN]: "[]", [BACKUP_KEY]: nested(30), brellixProgressV2: record(1) },
      1,
    ],
    ["are empty for a new player", {}, undefined],
  ])("%s", (_, texts, coins) => {
    expect(readProgress(memoryStore(texts)).coins).toBe(coins);
  });

  it("never replace a readable backup by an unreadable text, and never contain a token", () => {
    const backup = `${record(2).slice(0, -1)},"accountToken":"secret"}`;
    const store = memoryStore({ [MAIN]: "broken", [BACKUP_KEY]: backup });
    const first = writeProgress(store, { coins: 5 });
    // The broken main text must not reach the backup, which only loses its token.
    expect([store.getItem(MAIN), store.getItem(BACKUP_KEY)]).toEqual([first, record(2)]);
    const second = writeProgress(store, { coins: 6 });
    // The main copy is readable this time, so it becomes the backup.
    expect([store.getItem(MAIN), store.getItem(BACKUP_KEY)]).toEqual([second, first]);
    // A refused record must leave both copies as they were.
    expect(() => writeProgress(store, { note: "x".repeat(5000) })).toThrow("oversized");
    expect([store.getItem(MAIN), store.getItem(BACKUP_KEY)]).toEqual([second, first]);
  });
});

// Characters that aren't allowed are dropped, not replaced, so É leaves no E. If nothing usable
// remains, the name gets a number from 1000 to 9999.
test.each([
  ["  Ace_01!! ", /^Ace_01$/],
  ["Élan", /^lan$/],
  ["x".repeat(25), /^x{18}$/],
  ["!!", /^Pilot-[1-9]\d{3}$/],
  [{ toString: 1 }, /^Pilot-[1-9]\d{3}$/],
  [undefined, /^Pilot-[1-9]\d{3}$/],
])("the pilot name %j becomes %s", (typed, name) => {
  expect(sanitizePilotName(typed)).toMatch(name);
});

test("scoreboard rows are validated", () => {
  const rows = normalizeScoreboardPlayers([
    { username: "Ace", bestScore: 900.5, sector: null, status: "busy" },
    "row",
    [1],
  ]);
  expect(rows).toEqual([
    {
      name: "Ace",
      score: 900,
      sector: 1,
      wave: 1,
      weapon: "Pulse Blaster",
      combo: 0,
      pilotLevel: 1,
      daily: "",
      status: "offline",
    },
  ]);
  // Empty objects count as rows and are filled with defaults, so only the row limit shortens this
  // list.
  expect(normalizeScoreboardPlayers(Array(1500).fill({}))).toHaveLength(1000);
  expect(() => normalizeScoreboardPlayers({})).toThrow("Invalid scoreboard response.");
});
