/** Self-checks for the desktop window: are the controls set up correctly, and does their panel fit the window? */
import { topDialog } from "../../../core/browser/dialogs";
import { page } from "../../../core/browser/page-elements";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { shiftRuntimeTimestampFields } from "../../../core/values/timestamps";
import { actionDefinitions } from "./actions.data";
import { isValidCode, settings } from "./bindings";
import { waitingAction } from "./key-capture";
import { aimState } from "./manual-target";

export const VERSION = "v1.0.7-desktop-controls";

/** Minimum height of the buttons, and of the panel's visible part, in pixels. */
const MIN_BUTTON_HEIGHT = 40;
/**
 * This applies in full only to windows at least 515 pixels high. In lower ones 35% of the window's
 * height is enough, so 140 pixels at a height of 400.
 */
const MIN_VISIBLE_HEIGHT = 180;
/** Up to this width, the panel has only one column. */
const ONE_COLUMN_WIDTH = 760;

/**
 * Looked up anew on every call, so the result is null until the panel is in the document. The cast
 * isn't checked at runtime.
 */
const panel = () => document.getElementById("virizaV107ControlsPanel") as HTMLDialogElement | null;
const keyButtons = () => [...document.querySelectorAll<HTMLElement>("#virizaV107ControlsGrid button")];

/** Id of the dialog, checkpoint or menu that covers the game, or "". */
function topOverlayId(): string {
  // The order matters: if both are visible, the checkpoint's id is reported, not the menu's.
  const screens = [page.rewardOverlay, page.menu];
  // An open dialog takes precedence over both screens.
  return (topDialog() ?? screens.find((screen) => !screen.classList.contains("hidden")))?.id ?? "";
}

export function getState() {
  const { mode, label } = aimState();
  return {
    version: VERSION,
    listeningAction: waitingAction() ?? "",
    pauseOnBlur: settings.pauseOnBlur,
    announceTargets: settings.announceTargets,
    targetMode: mode,
    targetLabel: label,
    menuPaused: run.menuPauseActive,
    topDialog: topOverlayId(),
  };
}

/**
 * Whether a menu pause moves the right fields: those ending in At or Until, but neither durations nor creation times.
 */
function shiftsTimestamps(): boolean {
  // One sample per rule: createdAt ends in At but must stay, and the nested object shows whether
  // the shift also reaches deeper levels.
  const times = { nextShotAt: 100, duration: 50, createdAt: 10, nested: { shieldUntil: 200 } };
  shiftRuntimeTimestampFields(times, 25);
  // Read only after the shift, which changes the object in place; numbers taken out earlier would
  // still be the old ones. With a shift of 25, 100 becomes 125 and 200 becomes 225.
  const { nextShotAt, duration, createdAt, nested } = times;
  return nextShotAt === 125 && duration === 50 && createdAt === 10 && nested.shieldUntil === 225;
}

/**
 * Doesn't throw when a check fails, so the caller has to look at `passed` or `errors`.
 */
export function assertControls() {
  const codes = Object.values(settings.bindings);
  // Two actions on the same key collapse into one entry, which makes the size smaller than the
  // number of actions and sets "binding-map".
  const uniqueBindings = new Set(codes).size;
  // True means that the check failed. The custom property reads as an empty string unless a style
  // sheet defines it, and a missing canvas counts as one that can't be focused.
  const faults: Record<string, boolean> = {
    "root-class": !document.documentElement.classList.contains("viriza-controls-v107"),
    stylesheet: !getComputedStyle(document.documentElement).getPropertyValue("--controls-sheet"),
    "controls-ui": !panel(),
    "binding-count": keyButtons().length !== actionDefinitions.length,
    "binding-map": uniqueBindings !== actionDefinitions.length || !codes.every(isValidCode),
    "timer-shift": !shiftsTimestamps(),
    "canvas-focus": stage.canvas?.tabIndex !== 0,
  };
  const errors = Object.keys(faults).filter((code) => faults[code]);
  return {
    passed: errors.length === 0,
    errors,
    version: VERSION,
    metrics: {
      bindingCount: actionDefinitions.length,
      uniqueBindings,
      pauseOnBlur: settings.pauseOnBlur,
      targetAnnouncements: settings.announceTargets,
      targetMode: aimState().mode,
      focusDialog: topOverlayId(),
    },
  };
}

/**
 * Meant for an open panel: a closed dialog has no layout, so its box is all zeros and several
 * checks fail together with "panel-hidden".
 */
export function measureViewport() {
  const { innerWidth: width, innerHeight: height } = window;
  const element = panel();
  const box = element?.getBoundingClientRect() ?? new DOMRect();
  const menu = page.menu.getBoundingClientRect();
  const grid = document.getElementById("virizaV107ControlsGrid");
  // For a grid that is laid out, the computed value lists the track sizes in pixels: "340px 340px"
  // gives two columns. "none" needs its own case, since splitting it would count as one.
  const tracks = grid ? getComputedStyle(grid).gridTemplateColumns : "none";
  const columns = tracks === "none" ? 0 : tracks.split(" ").length;
  const heights = keyButtons().map((button) => button.getBoundingClientRect().height);
  // Without buttons, Math.min() would return Infinity and look like a sufficient height.
  const minHeight = heights.length > 0 ? Math.min(...heights) : 0;
  // The part of the panel between the window's top and bottom edges. In a window 800 high, a panel
  // from 700 to 1000 shows 100 pixels; one that starts at 900 would give -100, hence the outer
  // limit of 0.
  const visibleHeight = Math.max(0, Math.min(height, box.bottom) - Math.max(0, box.top));
  // Two pixels of tolerance keep fractional layout positions from counting as overflow.
  const isTooWide = ({ left, right }: DOMRect) => left < -2 || right > width + 2;

  // The two column checks exclude each other: up to a width of 760 exactly one column is required,
  // from 761 on exactly two. A missing grid has 0 columns and so fails at any width.
  const faults: Record<string, boolean> = {
    "panel-hidden": !element?.open,
    "panel-width": !element || isTooWide(box),
    "menu-width": isTooWide(menu),
    "panel-overflow-x": (element?.scrollWidth ?? 0) > (element?.clientWidth ?? 0) + 2,
    "panel-clipped": visibleHeight < Math.min(MIN_VISIBLE_HEIGHT, 0.35 * height),
    "binding-target-size": heights.length !== actionDefinitions.length || minHeight < MIN_BUTTON_HEIGHT,
    "mobile-columns": width <= ONE_COLUMN_WIDTH && columns !== 1,
    "desktop-columns": width > ONE_COLUMN_WIDTH && columns !== 2,
  };
  const errors = Object.keys(faults).filter((code) => faults[code]);
  return {
    passed: errors.length === 0,
    errors,
    viewport: { width, height },
    metrics: {
      columns,
      panelWidth: Math.round(box.width),
      panelHeight: Math.round(box.height),
      panelTop: Math.round(box.top),
      panelVisibleHeight: Math.round(visibleHeight),
      panelScrollable: (element?.scrollHeight ?? 0) > (element?.clientHeight ?? 0),
      menuTop: Math.round(menu.top),
      menuBottom: Math.round(menu.bottom),
      menuScrollTop: page.menu.scrollTop,
      menuScrollHeight: page.menu.scrollHeight,
      menuClientHeight: page.menu.clientHeight,
      minBindingHeight: Math.round(minHeight),
    },
  };
}
