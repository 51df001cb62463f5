/** Decides whether a self-check has passed. */
import { CHECKED_SIZES, type Size } from "./window-size.ts";

/**
 * The common shape of a layer's own verdict and of the page's substitute for a layer that threw.
 */
export interface LayerReport {
  passed: boolean;
  errors: string[];
}

/**
 * `viewport` is the size that the page itself reports, which is compared with the size that was
 * set.
 */
export interface ViewportReport extends LayerReport {
  viewport?: Size;
}

/** The report of the checks in the page. `page-checks.js` creates it. */
export interface Report {
  gameInitialized: boolean;
  v40?: string;
  v41?: string;
  v42?: string;
  v43?: string;
  canvas: boolean;
  scoreboardSafe: boolean;
  runIncrement: number | null;
  /**
   * Null if the page has no such layer. That fails, as does a report with `passed` false.
   */
  balanceReport: LayerReport | null;
  presentationReport: LayerReport | null;
  controlsReport: LayerReport | null;
  controlsInput: Record<string, boolean | string>;
  shipModels: { loaded: number; distinct: number; expected: number };
  visualReport: Record<string, unknown>;
  /**
   * Both no list and an empty list of blockers pass; a single entry fails.
   */
  menuOverlayReport: Record<string, unknown> & { blockers?: string[] };
  startupModalReport: Record<string, unknown>;
  bossGate: Record<string, boolean | string>;
  /**
   * Empty if the first measurement couldn't be made, and shorter than the list of sizes if a later
   * one stopped the loop.
   */
  presentationViewports: ViewportReport[];
  controlsViewports: ViewportReport[];
}

/**
 * `v42` and `v43` are used twice: for the marker on the window and for the version inside the
 * matching report.
 */
const VERSIONS = {
  v40: "v40-boss-control-ui-menu-rework",
  v41: "v41-visual-upgrade",
  v42: "v42-menu-overlay-click-fix",
  v43: "v43-startup-modal-exclusivity",
} as const;

/**
 * These names must match the keys that `page-checks.js` writes. A name that is only here fails
 * each time, and one that is only there is never judged.
 */
const INPUT_CHECKS = ["remap", "movement", "blurPause", "targetCycle", "targetClear", "overlayEscape", "timerShift"];
const BOSS_CHECKS = ["earlyBlocked", "spawned", "damagePersists", "positionStable"];
/**
 * `cinematicAvailable` isn't set by `page-checks.js` itself; it has to come from the game's own
 * visual report, which is spread into the same record.
 */
const VISUAL_CHECKS = ["active", "cinematicOption", "damageOverlay", "bossOverlay", "cinematicAvailable"];
const CLICK_CHECKS = ["menuClickable", "rewardClickable", "welcomeClickable"];

/**
 * Compares with true because the records hold values of unknown type: 1 or an error text would
 * otherwise count as passed.
 */
const areAllTrue = (record: Record<string, unknown>, names: readonly string[]) =>
  names.every((name) => record[name] === true);

/** Whether the page was measured at each size, and everything fitted. */
const areLayoutsFine = (reports: readonly ViewportReport[]) =>
  reports.length === CHECKED_SIZES.length &&
  CHECKED_SIZES.every(({ width, height }, i) => {
    // Runs only after the lengths were found equal, so `reports[i]` exists. For a size of 800 by
    // 600, a fitting report measured at 800 by 599 still fails.
    const { passed, viewport } = reports[i] as ViewportReport;
    return passed && viewport?.width === width && viewport.height === height;
  });

/** Returns the fields of the report that don't pass. */
export function failedChecks(report: Report): string[] {
  const { shipModels: ships, visualReport, menuOverlayReport: overlay, startupModalReport: startup } = report;
  // `Partial` lets a field go without a rule, and such a field is never reported. The compiler
  // therefore doesn't point out a new field of `Report` that has no rule yet.
  const rules: Partial<Record<keyof Report, boolean>> = {
    gameInitialized: report.gameInitialized,
    canvas: report.canvas,
    scoreboardSafe: report.scoreboardSafe,
    runIncrement: report.runIncrement === 1,
    v40: report.v40 === VERSIONS.v40,
    v41: report.v41 === VERSIONS.v41,
    v42: report.v42 === VERSIONS.v42,
    v43: report.v43 === VERSIONS.v43,
    balanceReport: report.balanceReport?.passed,
    presentationReport: report.presentationReport?.passed,
    controlsReport: report.controlsReport?.passed,
    controlsInput: areAllTrue(report.controlsInput, INPUT_CHECKS),
    shipModels: ships.expected > 0 && ships.loaded === ships.expected && ships.distinct === ships.expected,
    visualReport: areAllTrue(visualReport, VISUAL_CHECKS) && Number(visualReport.skyLayers) >= 2,
    menuOverlayReport:
      overlay.version === VERSIONS.v42 && areAllTrue(overlay, CLICK_CHECKS) && !overlay.blockers?.length,
    startupModalReport:
      startup.version === VERSIONS.v43 && startup.welcomeVisible === true && !startup.menuVisible && !startup.overlap,
    bossGate: areAllTrue(report.bossGate, BOSS_CHECKS),
    presentationViewports: areLayoutsFine(report.presentationViewports),
    controlsViewports: areLayoutsFine(report.controlsViewports),
  };
  // Undefined counts as not passed, like false. The caller takes its exit code from this list: 0
  // if it is empty, otherwise 1.
  return Object.entries(rules).flatMap(([field, hasPassed]) => (hasPassed ? [] : [field]));
}
