/*
 * Checks the limits on weapon sounds: the gap for each kind, the number of shots starting close
 * together, and which flight sounds may join those already playing. The gaps live in a
 * module-level map that outlives a test, so the fake clock moves on by a second before each one.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { WEAPON_IDS } from "../../core/tables";
import { canHearAnother } from "./shots-in-flight";
import { claimSound } from "./throttle";
import { claimShotSound } from "./weapon-shots";

vi.useFakeTimers();
beforeEach(() => {
  vi.advanceTimersByTime(1000);
});

test("the gap runs from the last sound that played, not from a refused one", () => {
  // The calls fall at 0, 30, 60 and 90 ms. The one at 60 passes because the refusal at 30 left the
  // gap running from 0.
  const heard = [0, 30, 30, 30].map((wait) => {
    vi.advanceTimersByTime(wait);
    return claimSound("blast", 55);
  });
  expect(heard).toEqual([true, false, true, false]);
  expect(claimSound("boss-blast", 100)).toBe(true);
});

test.each([
  ["spark", 59, false],
  ["spark", 60, true],
  ["nova", 149, false],
  ["something else", 80, true],
])("%s again after %i ms: %s", (id, wait, isHeard) => {
  expect(claimShotSound(id)).toBe(true);
  vi.advanceTimersByTime(wait);
  expect(claimShotSound(id)).toBe(isHeard);
});

test("at most seven weapon sounds start within 90 ms", () => {
  expect(WEAPON_IDS.slice(0, 8).map(claimShotSound)).toEqual([...Array(7).fill(true), false]);
  vi.advanceTimersByTime(90);
  expect(claimShotSound("nova")).toBe(true);
});

test.each([
  ["pulse", "pulse pulse", true],
  ["pulse", "pulse pulse pulse", false],
  ["rail", "rail rail pulse", false],
  ["rail", "pulse pulse pulse spark spark spark rail", true],
  ["rail", "pulse pulse pulse spark spark spark nova nova", false],
  ["snowball", "", false],
])("flight sound of %s while %j are playing: %s", (id, heard, isHeard) => {
  // Splitting an empty string gives one empty entry, which would count as a playing shot.
  const others = heard.split(" ").filter(Boolean);
  expect(
    canHearAnother(
      id,
      others.map((other) => ({ id: other })),
    ),
  ).toBe(isHeard);
});
