/*
 * Tests the pass rules with one complete report that passes and a table of changes to it. Each row
 * replaces a single field, and the test expects exactly that field's name back. The unchanged
 * report is judged in each case too, so a row can't succeed because the base was already failing.
 * A new rule needs a passing value in the base report and a row of its own.
 */
import { expect, test } from "vitest";
import { failedChecks, type Report } from "./self-check-rules.ts";
import { CHECKED_SIZES } from "./window-size.ts";

const fine = { passed: true, errors: [] };
/**
 * "remap movement" becomes an object with `remap` and `movement` both true.
 */
const allTrue = (names: string) => Object.fromEntries(names.split(" ").map((name) => [name, true]));
/**
 * Holds the lowest number of sky layers that passes, 2, so the row with 1 tests the limit.
 */
const passing: Report = {
  gameInitialized: true,
  v40: "v40-boss-control-ui-menu-rework",
  v41: "v41-visual-upgrade",
  v42: "v42-menu-overlay-click-fix",
  v43: "v43-startup-modal-exclusivity",
  canvas: true,
  scoreboardSafe: true,
  runIncrement: 1,
  balanceReport: fine,
  presentationReport: fine,
  controlsReport: fine,
  controlsInput: allTrue("remap movement blurPause targetCycle targetClear overlayEscape timerShift"),
  shipModels: { loaded: 9, distinct: 9, expected: 9 },
  visualReport: { ...allTrue("active cinematicOption damageOverlay bossOverlay cinematicAvailable"), skyLayers: 2 },
  menuOverlayReport: {
    version: "v42-menu-overlay-click-fix",
    ...allTrue("menuClickable rewardClickable welcomeClickable"),
  },
  startupModalReport: { version: "v43-startup-modal-exclusivity", welcomeVisible: true, menuVisible: false },
  bossGate: allTrue("earlyBlocked spawned damagePersists positionStable"),
  presentationViewports: CHECKED_SIZES.map((viewport) => ({ ...fine, viewport })),
  controlsViewports: CHECKED_SIZES.map((viewport) => ({ ...fine, viewport })),
};

// The last two rows test different things: one list is an entry short, the other has the full
// length but the wrong order.
test.each<[keyof Report, unknown]>([
  ["runIncrement", 2],
  ["v41", undefined],
  ["balanceReport", null],
  ["controlsInput", { ...passing.controlsInput, blurPause: false }],
  ["shipModels", { loaded: 9, distinct: 8, expected: 9 }],
  ["visualReport", { ...passing.visualReport, skyLayers: 1 }],
  ["menuOverlayReport", { ...passing.menuOverlayReport, blockers: ["menu: toast"] }],
  ["startupModalReport", { ...passing.startupModalReport, overlap: true }],
  ["bossGate", { ...passing.bossGate, spawned: false }],
  ["presentationViewports", passing.presentationViewports.slice(1)],
  ["controlsViewports", passing.controlsViewports.toReversed()],
])("a report with another %s doesn't pass", (field, value) => {
  expect(failedChecks(passing)).toEqual([]);
  expect(failedChecks({ ...passing, [field]: value })).toEqual([field]);
});
