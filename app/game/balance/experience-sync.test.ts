/*
 * Checks reconciled with snapshots from before and after a call, so that a gain is neither lost
 * nor counted twice.
 */
import { expect, test } from "vitest";
import { reconciled } from "./experience-sync";

const both = (record: number, statistics: number) => ({ record, statistics });

// In the first row the statistics gain 15, and 100 + 15 exceeds what either store holds.
test.each([
  ["a kill counted in the statistics alone", both(100, 80), both(100, 95), 115],
  ["a run's end counted in the record alone", both(100, 100), both(220, 100), 220],
  ["one event counted in both", both(100, 100), both(115, 115), 115],
  ["nothing gained", both(100, 100), both(100, 100), 100],
  ["the first look", undefined, both(40, 70), 70],
])("%s", (_what, before, now, experience) => expect(reconciled(now, before)).toBe(experience));
