/** Checks for the console and the tests: whether the HUD is complete, and whether it fits the window. */

import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import { LEVELS } from "../../core/tables";

const VERSION = "v1.0.6-presentation";

interface CheckResult {
  passed: boolean;
  /** Short codes, such as "top-width". */
  errors: string[];
  metrics: Record<string, unknown>;
}

interface ViewportCheck extends CheckResult {
  viewport: { width: number; height: number };
}

declare module "../../core/services" {
  interface Services {
    VirizaPresentationV106: {
      version: string;
      /** Updates the HUD now. */
      refresh(): void;
      /** Checks whether all parts of the interface exist. */
      assert(): CheckResult & { version: string };
      /** Checks whether the visible HUD fits the window without overlaps. */
      measureViewport(): ViewportCheck;
    };
  }
}

// The desktop window reads these to check that the menus and the HUD are installed.
Object.assign(globalThis, {
  __virizaV40BossUiRework: "v40-boss-control-ui-menu-rework",
  __virizaV42MenuOverlayFix: "v42-menu-overlay-click-fix",
  __virizaV43StartupModalFix: "v43-startup-modal-exclusivity",
});

const $ = (id: string) => document.getElementById(id);

function assertParts(): CheckResult & { version: string } {
  const topRail = $("virizaV106TopRail");
  const modal = $("rewardChoiceArea");
  // The computed style also counts rules from style sheets. Without the element this stays empty,
  // and "reward-scroll" below fails.
  const rewardOverflow = modal ? getComputedStyle(modal).overflowY : "";
  const sliders = document.querySelectorAll("#musicVolumeSlider, #sfxVolumeSlider");
  // Each key doubles as the error code of its check. A missing element is replaced with the
  // document, which no rail contains, so a missing part fails its check instead of throwing.
  const checks: Record<string, boolean> = {
    "root-class": document.documentElement.classList.contains("viriza-presentation-v106"),
    "top-rail": ["virizaV40Vitals", "virizaV40Wave", "virizaV40Boss"].every((id) =>
      topRail?.contains($(id) ?? document),
    ),
    "bottom-dock": $("virizaV106BottomDock")?.contains($("virizaV40Carrier") ?? document) ?? false,
    "status-rail": $("statusDisplay")?.parentElement?.id === "virizaV106StatusRail",
    "reward-scroll": /auto|scroll/.test(rewardOverflow),
    "audio-controls": $("virizaV106Audio") !== null && sliders.length === 2,
  };
  const errors = Object.keys(checks).filter((code) => !checks[code]);
  return {
    passed: errors.length === 0,
    errors,
    version: VERSION,
    metrics: {
      sectorCount: LEVELS.length,
      topPanels: topRail?.children.length ?? 0,
      rewardOverflow,
      reducedMotion: matchMedia("(prefers-reduced-motion: reduce)").matches,
    },
  };
}

interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Whether two boxes overlap by more than `inset` pixels. */
function overlap(a: Box, b: Box, inset: number): boolean {
  // An overlap of exactly `inset` still passes. With an inset of 2, a box ending at 100 clashes
  // with one starting at 97 (98 > 97), but not with one starting at 98. An area without visible
  // parts never overlaps, because its left edge is Infinity.
  return a.left + inset < b.right && a.right - inset > b.left && a.top + inset < b.bottom && a.bottom - inset > b.top;
}

/** The area that an element and everything in it cover. Infinite values if nothing is visible. */
function coveredArea(id: string): Box {
  // Starts inside out, so the first visible part sets all four edges.
  const area = { left: Infinity, right: -Infinity, top: Infinity, bottom: -Infinity };
  const element = $(id);
  // Descendants are measured too, because they can reach beyond their parent's own box.
  for (const part of element ? [element, ...element.querySelectorAll("*")] : []) {
    const { left, right, top, bottom, width, height } = part.getBoundingClientRect();
    // Elements that aren't rendered report a box of zeros at the window's corner, which would
    // stretch the area to there.
    if (width * height === 0) continue;
    area.left = Math.min(area.left, left);
    area.right = Math.max(area.right, right);
    area.top = Math.min(area.top, top);
    area.bottom = Math.max(area.bottom, bottom);
  }
  return area;
}

function measureViewport(): ViewportCheck {
  const width = window.innerWidth;
  const height = window.innerHeight;
  // Two pixels beyond either side are tolerated. A rail with nothing visible passes, since
  // Infinity >= -2 and -Infinity <= width + 2.
  const fits = (rail: Box) => rail.left >= -2 && rail.right <= width + 2;
  const top = coveredArea("virizaV106TopRail");
  const status = coveredArea("virizaV106StatusRail");
  const bottom = coveredArea("virizaV106BottomDock");
  // Hidden cards are dropped here, so `visibleTopCards` counts only those that cover something.
  const cards = ["virizaV40Vitals", "virizaV40Wave", "virizaV40Boss"]
    .map(coveredArea)
    .filter(({ left }) => left < Infinity);

  const errors = new Set<string>();
  if (!fits(top)) errors.add("top-width");
  if (!fits(status)) errors.add("status-width");
  if (!fits(bottom)) errors.add("bottom-width");
  // Compares each card only with those after it, so each pair is tested once.
  if (cards.some((a, i) => cards.slice(i + 1).some((b) => overlap(a, b, 2)))) errors.add("top-card-overlap");
  // With an inset of 0, rails that merely touch pass: a top rail ending at 80 and a status rail
  // starting at 80 don't overlap.
  if (overlap(top, status, 0)) errors.add("status-overlap");
  if (bottom.bottom > height + 2) errors.add("bottom-clipped");
  return {
    passed: errors.size === 0,
    errors: [...errors],
    viewport: { width, height },
    metrics: {
      visibleTopCards: cards.length,
      topBottom: Math.round(top.bottom),
      statusTop: Math.round(status.top),
      bottomTop: Math.round(bottom.top),
    },
  };
}

publish("VirizaPresentationV106", {
  version: VERSION,
  // Looks up `updateHud` when called, so the operation needn't be defined yet when this is
  // published.
  refresh: () => ops.updateHud(),
  assert: assertParts,
  measureViewport,
});
