/** How the interface suits the pilot's eyes and machine, and whether it fits the window. */

import { exposeToConsole } from "../../core/console-names";
import { emit, on } from "../../core/moments";
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import { comfort, gameplay } from "../../core/state/settings";
import { LEVELS } from "../../core/tables";

const VERSION = "v1.0.6-presentation";

/** What a check found; the errors are short codes. */
interface SelfCheck {
  passed: boolean;
  errors: string[];
  metrics: Record<string, unknown>;
}

interface ViewportCheck extends SelfCheck {
  viewport: { width: number; height: number };
}

declare module "../../core/services" {
  interface Services {
    VirizaPresentationV106: {
      version: string;
      /** Writes the HUD at once. */
      refresh(): void;
      /** Whether the interface has all its parts. */
      assert(): SelfCheck & { version: string };
      /** Whether the HUD, as it is shown now, fits the window without anything lying over anything. */
      measureViewport(): ViewportCheck;
    };
  }
}

const lessMotion = typeof matchMedia === "undefined" ? null : matchMedia("(prefers-reduced-motion: reduce)");

/** Refreshes the page's classes for reduced motion, colour-blind warnings, flashes and low quality. */
export function updatePresentationClasses(): void {
  const { classList } = document.documentElement;
  classList.toggle("viriza-reduced-motion", lessMotion?.matches ?? false);
  classList.toggle("viriza-colorblind-warnings", gameplay.colorblindWarnings);
  classList.toggle("viriza-performance-mode", ops.getGraphicsQuality() === "low");
  classList.toggle("a11y-flash-reduced", comfort.flashes === "reduced");
  classList.toggle("a11y-flash-off", comfort.flashes === "off");
  emit("layoutChanged");
}

on("settingsChanged", () => updatePresentationClasses());
on("ready", () => {
  lessMotion?.addEventListener("change", () => updatePresentationClasses());
});
on("qualityChanged", () => updatePresentationClasses());

// By these the desktop shell knows that menus and HUD are in their places.
if (typeof window !== "undefined") {
  Object.assign(window, {
    __virizaV40BossUiRework: "v40-boss-control-ui-menu-rework",
    __virizaV42MenuOverlayFix: "v42-menu-overlay-click-fix",
    __virizaV43StartupModalFix: "v43-startup-modal-exclusivity",
  });
}

const $ = (id: string) => document.getElementById(id);

function assertParts(): SelfCheck & { version: string } {
  const topRail = $("virizaV106TopRail");
  const modal = $("rewardChoiceArea");
  const rewardOverflow = modal ? getComputedStyle(modal).overflowY : "";
  const sliders = document.querySelectorAll("#musicVolumeSlider, #sfxVolumeSlider");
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
      reducedMotion: lessMotion?.matches ?? false,
    },
  };
}

interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Whether two boxes share more than a rim of `inset` pixels. */
function overlap(a: Box, b: Box, inset: number): boolean {
  return a.left + inset < b.right && a.right - inset > b.left && a.top + inset < b.bottom && a.bottom - inset > b.top;
}

/** What an element covers, together with all that lies in it and may reach beyond it. Empty without a size. */
function reachOf(id: string): Box {
  const reach = { left: Infinity, right: -Infinity, top: Infinity, bottom: -Infinity };
  const element = $(id);
  for (const part of element ? [element, ...element.querySelectorAll("*")] : []) {
    const { left, right, top, bottom, width, height } = part.getBoundingClientRect();
    if (width * height === 0) continue;
    reach.left = Math.min(reach.left, left);
    reach.right = Math.max(reach.right, right);
    reach.top = Math.min(reach.top, top);
    reach.bottom = Math.max(reach.bottom, bottom);
  }
  return reach;
}

function measureViewport(): ViewportCheck {
  const width = window.innerWidth;
  const height = window.innerHeight;
  const fits = (rail: Box) => rail.left >= -2 && rail.right <= width + 2;
  const top = reachOf("virizaV106TopRail");
  const status = reachOf("virizaV106StatusRail");
  const bottom = reachOf("virizaV106BottomDock");
  const cards = ["virizaV40Vitals", "virizaV40Wave", "virizaV40Boss"]
    .map(reachOf)
    .filter(({ left }) => left < Infinity);

  const errors = new Set<string>();
  if (!fits(top)) errors.add("top-width");
  if (!fits(status)) errors.add("status-width");
  if (!fits(bottom)) errors.add("bottom-width");
  if (cards.some((a, i) => cards.slice(i + 1).some((b) => overlap(a, b, 2)))) errors.add("top-card-overlap");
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
  refresh: () => ops.updateHud(),
  assert: assertParts,
  measureViewport,
});

exposeToConsole({ updatePresentationClasses });
