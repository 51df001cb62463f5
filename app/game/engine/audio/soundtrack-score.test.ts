/*
 * Checks the score as plain data, without any audio. Steps, sectors and intensities go in, and the
 * expected notes, tempo, intensity and bar starts are written out by hand. The intensities below
 * stand for the stages at which the score adds parts.
 */
import { expect, test } from "vitest";
import { intensityOf, moodOf, nextBar, notesAt, type Part, stepLength } from "./soundtrack-score";

const CALM = 0.18;
const GROOVE = 0.55;
const BUSY = 0.85;
const BOSS = 1;

/** The notes of a step as text, such as "pad 57". */
const played = (step: number, sector: number, intensity: number) =>
  notesAt(step, moodOf(sector), intensity).map(({ part, note }) => `${part} ${note}`);

// Step 14 in sector 0, for example: the chord's low note is 57, so the bass plays 57 - 12 + 7 = 52
// and its sub 40, while the arpeggio is back on the low note an octave up, 69.
test.each([
  [0, 0, CALM, ["pad 57", "pad 72", "pad 76", "subPad 45"]],
  [1, 0, GROOVE, []],
  [3, 0, GROOVE, ["bass 45", "bassSub 33"]],
  [14, 0, GROOVE, ["bass 52", "bassSub 40", "openHat 0", "arpeggio 69"]],
  [4, 0, GROOVE, ["hat 0", "arpeggio 76"]],
  [4, 0, BUSY, ["hat 0", "arpeggio 76", "snare 0", "snareBody 0"]],
  [5, 0, BOSS, ["arpeggio 72"]],
  // The second bar's chord is F; sector 9 repeats the music of sector 1.
  [16, 8, CALM, ["pad 65", "pad 81", "pad 84", "subPad 53"]],
])("step %i in sector %i at intensity %d", (step, sector, intensity, notes) => {
  expect(played(step, sector, intensity)).toEqual(notes);
});

test("a boss adds four kicks to the bar, a stab every other bar and a faster tempo", () => {
  // Two bars are scanned, so a stab in the second would show up as step 16.
  const stepsOf = (part: Part, intensity: number) =>
    Array.from({ length: 32 }, (_, step) => step).filter((step) =>
      notesAt(step, moodOf(0), intensity).some((note) => note.part === part),
    );
  expect(stepsOf("kick", GROOVE).slice(0, 4)).toEqual([0, 7, 8, 10]);
  expect(stepsOf("kick", BOSS).slice(0, 4)).toEqual([0, 4, 8, 12]);
  expect(stepsOf("stab", BOSS)).toEqual([0]);
  expect(stepLength(moodOf(0), GROOVE)).toBe(0.15);
  expect(stepLength(moodOf(0), BOSS)).toBeCloseTo(0.15 / 1.08);
});

// Third row: 0.55 + 0.03 * (4 + 0.3 * 10) = 0.76. Thirty enemies would give 1.45 and are capped at
// 0.85.
test.each([
  [false, 9, 9, true, 0.18],
  [true, 0, 0, false, 0.55],
  [true, 4, 10, false, 0.76],
  [true, 30, 0, false, 0.85],
  [true, 1, 0, true, 1],
])("running %s with %i enemies, %i meteors, boss %s: %d", (isRunning, enemies, meteors, isBossAlive, intensity) => {
  expect(intensityOf({ isRunning, enemies, meteors, isBossAlive })).toBeCloseTo(intensity);
});

test("a new key starts on the next bar", () => {
  expect([37, 48].map(nextBar)).toEqual([48, 48]);
});
