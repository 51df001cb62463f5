/** The controls look at themselves: whether all parts are there, and whether their panel fits the window. */
import { topDialog } from "../../../core/browser/dialogs";
import { page } from "../../../core/browser/page-elements";
import { ops } from "../../../core/operations";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { actionDefinitions } from "./actions.data";
import { isValidCode, settings } from "./bindings";
import { waitingAction } from "./key-capture";
import { aimState } from "./manual-target";

export const VERSION = "v1.0.7-desktop-controls";

/** Least height of a key's button, and of what is seen of the panel, in pixels. */
const BUTTON_HEIGHT = 40;
const SEEN_HEIGHT = 180;
/** Up to this width the keys stand in one column. */
const NARROW = 760;

const panel = () => document.getElementById("virizaV107ControlsPanel") as HTMLDialogElement | null;
const keyButtons = () => [...document.querySelectorAll<HTMLElement>("#virizaV107ControlsGrid button")];

/** What lies over the game: a dialog, a checkpoint or the deck. */
function coveringId(): string {
  const screens = [page.rewardOverlay, page.menu];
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
    topDialog: coveringId(),
  };
}

/** A pause moves times that lie ahead, and neither a duration nor a time of birth. */
function shiftsTimes(): boolean {
  const times = { nextShotAt: 100, duration: 50, createdAt: 10, nested: { shieldUntil: 200 } };
  ops.shiftRuntimeTimestampFields(times, 25);
  const { nextShotAt, duration, createdAt, nested } = times;
  return nextShotAt === 125 && duration === 50 && createdAt === 10 && nested.shieldUntil === 225;
}

export function assertControls() {
  const codes = Object.values(settings.bindings);
  const uniqueBindings = new Set(codes).size;
  const faults: Record<string, boolean> = {
    "root-class": !document.documentElement.classList.contains("viriza-controls-v107"),
    stylesheet: !getComputedStyle(document.documentElement).getPropertyValue("--controls-sheet"),
    "controls-ui": !panel(),
    "binding-count": keyButtons().length !== actionDefinitions.length,
    "binding-map": uniqueBindings !== actionDefinitions.length || !codes.every(isValidCode),
    "target-authority": !("findPrimaryTarget" in ops && "clearCombatTargetLock" in ops),
    "runtime-hooks": !("renderMenus" in ops && "updateHud" in ops),
    "timer-shift": !shiftsTimes(),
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
      focusDialog: coveringId(),
    },
  };
}

export function measureViewport() {
  const { innerWidth: width, innerHeight: height } = window;
  const element = panel();
  const box = element?.getBoundingClientRect() ?? new DOMRect();
  const menu = page.menu.getBoundingClientRect();
  const grid = document.getElementById("virizaV107ControlsGrid");
  const tracks = grid ? getComputedStyle(grid).gridTemplateColumns : "none";
  const columns = tracks === "none" ? 0 : tracks.split(" ").length;
  const heights = keyButtons().map((button) => button.getBoundingClientRect().height);
  const lowest = heights.length > 0 ? Math.min(...heights) : 0;
  const seen = Math.max(0, Math.min(height, box.bottom) - Math.max(0, box.top));
  const isWide = ({ left, right }: DOMRect) => left < -2 || right > width + 2;

  const faults: Record<string, boolean> = {
    "panel-hidden": !element?.open,
    "panel-width": !element || isWide(box),
    "menu-width": isWide(menu),
    "panel-overflow-x": (element?.scrollWidth ?? 0) > (element?.clientWidth ?? 0) + 2,
    "panel-clipped": seen < Math.min(SEEN_HEIGHT, 0.35 * height),
    "binding-target-size": heights.length !== actionDefinitions.length || lowest < BUTTON_HEIGHT,
    "mobile-columns": width <= NARROW && columns !== 1,
    "desktop-columns": width > NARROW && columns !== 2,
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
      panelVisibleHeight: Math.round(seen),
      panelScrollable: (element?.scrollHeight ?? 0) > (element?.clientHeight ?? 0),
      menuTop: Math.round(menu.top),
      menuBottom: Math.round(menu.bottom),
      menuScrollTop: page.menu.scrollTop,
      menuScrollHeight: page.menu.scrollHeight,
      menuClientHeight: page.menu.clientHeight,
      minBindingHeight: Math.round(lowest),
    },
  };
}
