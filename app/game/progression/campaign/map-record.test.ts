/*
 * Checks, without touching storage, how the map's record is parsed from good and damaged text, and
 * how clearing a sector moves the frontier and the selection.
 */
import { describe, expect, it } from "vitest";
import { readCampaignMap, withCleared } from "./map-record";

const stored = (unlockedSector: unknown, clearedSectors: unknown, selectedSector: unknown) =>
  JSON.stringify({ unlockedSector, clearedSectors, selectedSector });

describe("the stored map", () => {
  // In the fifth row, "x" and the second 2 are dropped, and the cleared sector 9 pushes the
  // frontier to 10. A best sector of 80 is capped at 51, the last one.
  it.each([
    // text, best sector; frontier, cleared, selected
    [null, 1, 1, [], 1],
    [null, 7, 7, [], 7],
    ["{broken", 4, 4, [], 4],
    ["null", 4, 4, [], 4],
    [stored(3, [9, 2, 2, "x"], 2), 1, 10, [2, 9], 2],
    [stored(12, [], 40), 1, 12, [], 12],
    [stored("far", "all", {}), 80, 51, [], 51],
    [stored(51, [51], 51), 1, 51, [51], 51],
  ])("%s with best sector %i", (text, best, unlockedSector, clearedSectors, selectedSector) => {
    expect(readCampaignMap(text, best)).toEqual({ unlockedSector, clearedSectors, selectedSector });
  });
});

describe("clearing a sector", () => {
  it.each([
    // frontier, selected, cleared; new frontier, new selection
    [5, 5, 5, 6, 6],
    [10, 3, 3, 10, 10],
    [10, 7, 3, 10, 7],
    [51, 51, 51, 51, 51],
  ])("frontier %i, selected %i, cleared %i", (unlockedSector, selectedSector, sector, frontier, selection) => {
    // The sector is already in the list, so this also shows that clearing it again adds no
    // duplicate.
    const map = withCleared({ unlockedSector, selectedSector, clearedSectors: [2, sector] }, sector);
    expect(map).toEqual({ unlockedSector: frontier, selectedSector: selection, clearedSectors: [2, sector] });
  });
});
