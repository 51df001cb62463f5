import { describe, expect, it, test } from "vitest";
import { createDefaultProgress } from "../../core/state/progress";
import { MAX_BYTES, parseObject } from "./bounded-json";
import { rebaseCoins } from "./coin-rebase";
import { joinedResults, mergeValue } from "./merge";
import { migrateRecord } from "./migrations";
import { normalizeProgress } from "./normalize";
import { joinWithStored } from "./own-changes";
import { sanitizePilotName } from "./pilot-name";
import { retireMeleeProgress } from "./retired-melee";
import { migrateScoreSeason } from "./score-season";
import { normalizeScoreboardPlayers } from "./scoreboard-rows";
import { BACKUP_KEY, readProgress, writeProgress } from "./stored-copies";

const MAIN = "drovanneProgressV1";
const nested = (levels: number) => `${'{"a":'.repeat(levels)}1${"}".repeat(levels)}`;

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
])("a save like %.20s is refused: %s", (text, reason) => {
  expect(() => parseObject(text)).toThrow(reason);
});

test("a save at the limits is read", () => {
  expect(parseObject(nested(20))).toHaveProperty("a");
  expect(parseObject(`{"a":"${"x".repeat(4096)}"}`).a).toHaveLength(4096);
});

test("retired melee weapons are paid back once", () => {
  const old = { coins: 10, melee: "plasma_saber", meleeLevels: { plasma_saber: 3 } };
  const paid = retireMeleeProgress(old);
  expect(paid).toEqual({ coins: 363, retiredMeleeRefunded: true });
  expect(retireMeleeProgress({ ...paid, melee: "void_claw" })).toEqual(paid);
  expect(old.coins).toBe(10);
});

test.each([
  [{ bestScore: 900, bestSector: 7, bestWave: 2, classicBestScore: 1200 }, [1200, undefined, undefined, 7]],
  [{ bestScore: 900, bestSector: 7, bestWave: 2, classicBestScore: 800 }, [900, 7, 2, 7]],
])("a record from before the season keeps its best as a classic: %j", (old, kept) => {
  const record = migrateScoreSeason({ ...old }) as Record<string, unknown>;
  const { classicBestScore, classicBestSector, classicBestWave, maxSector } = record;
  expect([classicBestScore, classicBestSector, classicBestWave, maxSector]).toEqual(kept);
  expect(record).toMatchObject({ bestScore: 0, bestSector: 1, bestWave: 1, scoreSeason: 1 });
  record.bestScore = 50;
  expect(migrateScoreSeason(record).bestScore).toBe(50);
});

test("the normal form bounds what is known and keeps what is not", () => {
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
  const odd = { toString: 1 }; // neither a number nor a text can be made of it
  expect(normalizeProgress({ coins: odd, volume: odd, playerName: odd, shipColors: odd })).toMatchObject({
    coins: 0,
    volume: 0.75,
    playerName: "",
  });
});

test("a record keeps the twelve newest routes", () => {
  const record = { ...createDefaultProgress(), routeHistory: Array.from({ length: 20 }, (_, route) => route) };
  migrateRecord(record);
  expect(record.routeHistory).toEqual([8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19]);
});

test.each([
  [120, 100, 300, false, 320],
  [50, null, 30, false, 30],
  [50, null, 30, true, 50],
  [10, 100, 40, false, 0],
])("%d coins here, %d when both agreed, %d there (old record: %s) make %d", (here, agreed, there, old, joined) => {
  expect(rebaseCoins(here, agreed, there, old)).toBe(joined);
});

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
])("%j here, %j before, %j there make %j", (local, baseline, remote, merged) => {
  expect(mergeValue(local, baseline, remote)).toEqual(merged);
});

test("results of two devices are never mixed: the later day counts, the better score, and a new run from here", () => {
  const record = (dailyChalId: string, dailyChalScore: number, runId: number, runScore: number) => {
    return { dailyChalId, dailyChalScore, runId, runScore, bestScore: runScore };
  };
  const known = record("2026-10-15", 100, 4, 50);
  const here = record("2026-10-16", 300, 5, 60);
  const there = record("2026-10-15", 9000, 7, 70);
  expect(joinedResults(here, known, there)).toEqual({ ...here, bestScore: 70 });
  expect(joinedResults(there, there, here)).toEqual({ ...here, bestScore: 70 });
});

describe("two tabs", () => {
  const known = { coins: 100, hero: "scout", volume: 0.5, accountId: "a", ownedWeapons: ["pulse"] };
  it.each([
    [
      "each keeps its own",
      { coins: 150, volume: 0.9 },
      { coins: 70, hero: "lunar" },
      { coins: 120, hero: "lunar", volume: 0.9 },
    ],
    [
      "both add to a list",
      { ownedWeapons: ["pulse", "rail"] },
      { ownedWeapons: ["pulse", "nova"] },
      { ownedWeapons: ["pulse", "rail", "nova"] },
    ],
    [
      "both buy the same level, and one of them the next",
      { coins: 30, healthLevel: 3, bought: { "health:2": 20, "health:3": 50 } },
      { coins: 80, healthLevel: 2, bought: { "health:2": 20 } },
      { coins: 30, healthLevel: 3 },
    ],
    [
      "both spend the same points on talents",
      { talents: { luck: 1 } },
      { talents: { radar: 1 } },
      { talents: { luck: 1 } },
    ],
    ["another pilot signed in there", { coins: 150 }, { coins: 7, accountId: "b" }, { coins: 7, accountId: "b" }],
    ["another pilot signed in here", { coins: 0, accountId: "b" }, { coins: 130 }, { coins: 0, accountId: "b" }],
  ])("%s", (_, own, stored, joined) => {
    expect(joinWithStored({ ...known, ...own } as never, known, { ...known, ...stored })).toMatchObject(joined);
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

  it.each([
    ["the main copy", { [MAIN]: record(3), [BACKUP_KEY]: record(2) }, 3],
    ["the backup of a broken one", { [MAIN]: '{"coins":', [BACKUP_KEY]: record(2) }, 2],
    ["what an earlier game left", { [MAIN]: "[]", [BACKUP_KEY]: nested(30), brellixProgressV2: record(1) }, 1],
    ["nothing", {}, undefined],
  ])("give %s", (_, texts, coins) => {
    expect(readProgress(memoryStore(texts)).coins).toBe(coins);
  });

  it("never lose a readable text to an unreadable one, nor keep a token", () => {
    const backup = `${record(2).slice(0, -1)},"accountToken":"secret"}`;
    const store = memoryStore({ [MAIN]: "broken", [BACKUP_KEY]: backup });
    const first = writeProgress(store, { coins: 5 });
    expect([store.getItem(MAIN), store.getItem(BACKUP_KEY)]).toEqual([first, record(2)]);
    const second = writeProgress(store, { coins: 6 });
    expect([store.getItem(MAIN), store.getItem(BACKUP_KEY)]).toEqual([second, first]);
    expect(() => writeProgress(store, { note: "x".repeat(5000) })).toThrow("oversized");
    expect([store.getItem(MAIN), store.getItem(BACKUP_KEY)]).toEqual([second, first]);
  });
});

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

test("scoreboard rows are checked", () => {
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
  expect(normalizeScoreboardPlayers(Array(1500).fill({}))).toHaveLength(1000);
  expect(() => normalizeScoreboardPlayers({})).toThrow("Invalid scoreboard response.");
});
