import { beforeEach, expect, test, vi } from "vitest";
import { hasRoomFor } from "./shots-in-flight";
import { mayPlay } from "./throttle";
import { mayFire } from "./weapon-shots";
import { WEAPON_IDS } from "./weapon-shots.data";

vi.useFakeTimers();
beforeEach(() => {
  vi.advanceTimersByTime(1000);
});

test("a sound keeps its distance to the last one that was heard, not to a refused one", () => {
  const heard = [0, 30, 30, 30].map((wait) => {
    vi.advanceTimersByTime(wait);
    return mayPlay("blast", 55);
  });
  expect(heard).toEqual([true, false, true, false]);
  expect(mayPlay("boss-blast", 100)).toBe(true);
});

test.each([
  ["spark", 59, false],
  ["spark", 60, true],
  ["nova", 149, false],
  ["something else", 80, true],
])("%s again after %i ms: %s", (id, wait, isHeard) => {
  expect(mayFire(id)).toBe(true);
  vi.advanceTimersByTime(wait);
  expect(mayFire(id)).toBe(isHeard);
});

test("no more than seven guns are heard within 90 ms", () => {
  expect(WEAPON_IDS.map(mayFire)).toEqual([...Array(7).fill(true), ...Array(3).fill(false)]);
  vi.advanceTimersByTime(90);
  expect(mayFire("nova")).toBe(true);
});

test.each([
  ["pulse", "pulse pulse", true],
  ["pulse", "pulse pulse pulse", false],
  ["rail", "rail rail pulse", false],
  ["rail", "pulse pulse pulse spark spark spark rail", true],
  ["rail", "pulse pulse pulse spark spark spark nova nova", false],
  ["snowball", "", false],
])("%s on its way beside %j: %s", (id, heard, isHeard) => {
  const others = heard.split(" ").filter(Boolean);
  expect(
    hasRoomFor(
      id,
      others.map((other) => ({ id: other })),
    ),
  ).toBe(isHeard);
});
