/** When a self-check has passed. */
import { CHECKED_SIZES, type Size } from "./window-size.ts";

export interface LayerReport {
  passed: boolean;
  errors: string[];
}

export interface ViewportReport extends LayerReport {
  /**
   * Missing if the measurement threw. The comparison of sizes then fails.
   */
  viewport?: Size;
}

/** What the page has found out about itself; `page-checks.js` makes it. */
export interface Report {
  gameInitialized: boolean;
  v40?: string;
  v41?: string;
  v42?: string;
  v43?: string;
  canvas: boolean;
  scoreboardSafe: boolean;
  /**
   * Stays null if the game's start threw, which fails like any number other than 1.
   */
  runIncrement: number | null;
  balanceReport: LayerReport | null;
  presentationReport: LayerReport | null;
  controlsReport: LayerReport | null;
  /**
   * Texts are allowed because the record also carries an `error`. Only the names in `INPUTS` are
   * judged.
   */
  controlsInput: Record<string, boolean | string>;
  shipModels: { loaded: number; distinct: number; expected: number };
  visualReport: Record<string, unknown>;
  menuOverlayReport: Record<string, unknown> & { blockers?: string[] };
  startupModalReport: Record<string, unknown>;
  bossGate: Record<string, boolean | string>;
  /**
   * The page's `run()` doesn't fill the two lists of viewports; they are added afterwards, one
   * entry for each checked size.
   */
  presentationViewports: ViewportReport[];
  controlsViewports: ViewportReport[];
}

/**
 * Compared character by character with the markers and versions that the page reports, so a
 * changed marker there needs the same change here.
 */
const VERSIONS = {
  v40: "v40-boss-control-ui-menu-rework",
  v41: "v41-visual-upgrade",
  v42: "v42-menu-overlay-click-fix",
  v43: "v43-startup-modal-exclusivity",
} as const;

const INPUTS = ["remap", "movement", "blurPause", "targetCycle", "targetClear", "overlayEscape", "timerShift"];
const GATE = ["earlyBlocked", "spawned", "damagePersists", "positionStable"];
const LOOKS = ["active", "cinematicOption", "damageOverlay", "bossOverlay", "cinematicAvailable"];
const CLICKS = ["menuClickable", "rewardClickable", "welcomeClickable"];

/**
 * Only the value true counts. A missing name or a text such as "yes" fails.
 */
const areAll = (record: Record<string, unknown>, names: readonly string[]) =>
  names.every((name) => record[name] === true);

/** Each size has been measured as it was set, and everything fits. */
const fitsAll = (reports: readonly ViewportReport[]) =>
  reports.length === CHECKED_SIZES.length &&
  CHECKED_SIZES.every(({ width, height }, i) => {
    // The lengths have been compared before, so an entry exists for each index and the cast holds.
    // Entries are matched by position: the right sizes in another order fail.
    const { passed, viewport } = reports[i] as ViewportReport;
    return passed && viewport?.width === width && viewport.height === height;
  });

/** The fields of a report that do not pass. */
export function faultsOf(report: Report): string[] {
  const { shipModels: ships, visualReport, menuOverlayReport: overlay, startupModalReport: startup } = report;
  // Each key is the name that is reported on failure. An optional chain on a null report gives
  // undefined, which counts as failed, so a missing layer can't pass.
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
    controlsInput: areAll(report.controlsInput, INPUTS),
    shipModels: ships.expected > 0 && ships.loaded === ships.expected && ships.distinct === ships.expected,
    visualReport: areAll(visualReport, LOOKS) && Number(visualReport.skyLayers) >= 2,
    menuOverlayReport: overlay.version === VERSIONS.v42 && areAll(overlay, CLICKS) && !overlay.blockers?.length,
    startupModalReport:
      startup.version === VERSIONS.v43 && startup.welcomeVisible === true && !startup.menuVisible && !startup.overlap,
    bossGate: areAll(report.bossGate, GATE),
    presentationViewports: fitsAll(report.presentationViewports),
    controlsViewports: fitsAll(report.controlsViewports),
  };
  // An empty list means that everything has passed. With a null `balanceReport` and two runs
  // counted, the result is `runIncrement` and `balanceReport`, in the order of the rules.
  return Object.entries(rules).flatMap(([field, holds]) => (holds ? [] : [field]));
}
