/*
 * Checks the texts and ranks of a leaderboard: ages, reset countdowns, and boards built from an
 * older service's plain list. The time texts get a fixed current time, so the clock can't change a
 * result.
 */
import { expect, test } from "vitest";
import { ago, fromLegacy, gapToNext, resetCountdown } from "./board";
import { tabOf } from "./tabs.data";

const MINUTE = 60_000;

// Minutes are rounded before the limits apply: 1.4 becomes 1. 36 hours are 1.5 days, shown as 2.
test.each([
  [0, "just now"],
  [1.4, "just now"],
  [1.6, "2 min ago"],
  [59, "59 min ago"],
  [60, "1 h ago"],
  [35 * 60, "35 h ago"],
  [36 * 60, "2 days ago"],
  [-5, "just now"],
])("%f minutes are %s", (minutes, text) => expect(ago(1e12 - minutes * MINUTE, 1e12)).toBe(text));

// The last case is 2 days, 2 hours and 5 minutes; beside days, the minutes are dropped.
test.each([
  [0, "Resets in 0m"],
  [59, "Resets in 59m"],
  [61, "Resets in 1h 1m"],
  [2 * 1440 + 125, "Resets in 2d 2h"],
])("%i minutes before its reset a board shows %s", (minutes, text) =>
  expect(resetCountdown(minutes * MINUTE, 0)).toBe(text),
);

test("an older service's list becomes two boards, with the own rank and the gap to the next place", () => {
  const pilot = (name: string, score: number, sector: number) => ({ name, score, sector, weapon: "Rail Lance" });
  const players = [
    pilot("Ace", 1000, 7),
    { ...pilot("Ghost", 5000, 9), weapon: "Live run" },
    { ...pilot("Me", 900, 7), accountId: "mine" },
    pilot("Deep", 10, 8),
    null,
  ];
  const read = (id: "all" | "sector") => {
    const tab = tabOf(id);
    const { players: rows, me, total } = fromLegacy({ players, onlinePlayers: 3 }, tab, "mine");
    return [rows.map(({ name, rank }) => `${rank} ${name}`), total, me && gapToNext(me, tab)];
  };
  // Passing takes one point more than a tie: 1000 - 900 + 1 = 101.
  expect(read("all")).toEqual([["1 Ace", "2 Me", "3 Deep"], 3, "101 points to pass #1 Ace"]);
  // Ace and Me share sector 7, so the score ranks them and the gap is 0.
  expect(read("sector")).toEqual([["1 Deep", "2 Ace", "3 Me"], 3, "0 sectors behind #2 Ace"]);
  expect(fromLegacy({ players }, tabOf("all")).players[0]?.weapon).toBe("rail");
  expect(fromLegacy({ players }, tabOf("all")).me).toBeUndefined();

  // The last pilot is cut from the 100 rows but still returned as `me`.
  const crowd = Array.from({ length: 101 }, (_, index) => ({ ...pilot("P", 200 - index, 1), accountId: `${index}` }));
  const { players: shown, me } = fromLegacy({ players: crowd }, tabOf("all"), "100");
  expect([shown.length, me?.rank]).toEqual([100, 101]);
  expect(fromLegacy([], tabOf("all")).total).toBe(0);
});
