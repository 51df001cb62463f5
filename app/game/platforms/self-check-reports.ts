/**
 * Reports for the desktop window's self-check (`shell/page-checks.js`): what is drawn, and whether each screen can be
 * clicked.
 */
import { page } from "../core/browser/page-elements";
import { publish } from "../core/services";
import { stage } from "../core/state/stage";
import { GRAPHICS_QUALITY_PRESETS } from "../core/tables";

declare module "../core/services" {
  interface Services {
    /** `skyLayers`: how many layers of the sky are visible. */
    virizaVisualUpgradeV41(): { cinematicAvailable: boolean; skyLayers: number };
    /** Whether clicks reach each screen while it is shown. `blockers` names what covers one. */
    virizaMenuOverlayFixV42(): {
      version: string;
      menuClickable: boolean;
      rewardClickable: boolean;
      welcomeClickable: boolean;
      blockers: string[];
    };
    /** Which screen is visible. There must never be two at once. */
    virizaStartupModalFixV43(): { version: string; welcomeVisible: boolean; menuVisible: boolean; overlap: boolean };
  }
}

publish("virizaVisualUpgradeV41", () => {
  const sky = [stage.panoramaSky, stage.starField, stage.starFieldFar, stage.visualBackdrops];
  return {
    cinematicAvailable: "cinematic" in GRAPHICS_QUALITY_PRESETS,
    skyLayers: sky.filter((layer) => layer?.visible).length,
  };
});

/** Returns what a click on a screen's first button would hit instead, or undefined if it hits the screen. */
function findBlocker(screen: HTMLElement): string | undefined {
  const button = [...screen.querySelectorAll("button")].find((one) => one.checkVisibility() && !one.disabled);
  if (!button) return `${screen.id}: no button`;
  const { left, top, width, height } = button.getBoundingClientRect();
  const hit = document.elementFromPoint(left + width / 2, top + height / 2);
  return screen.contains(hit) ? undefined : `${screen.id}: ${hit?.id || hit?.tagName}`;
}

publish("virizaMenuOverlayFixV42", () => {
  const shell = document.getElementById("dvMenu") as HTMLElement;
  const { menu, rewardOverlay, welcomeScreen } = page;
  const screens = [menu, rewardOverlay, welcomeScreen];
  const before = [shell, ...screens].map((element) => [element, element.className] as const);
  // Shows each screen alone for the check. The changes are undone before the browser draws anything.
  const blockers = screens.map((screen) => {
    for (const other of screens) other.classList.toggle("hidden", other !== screen);
    shell.classList.toggle("dv-open", screen !== rewardOverlay);
    return findBlocker(screen);
  });
  for (const [element, className] of before) element.className = className;
  return {
    version: "v42-menu-overlay-click-fix",
    menuClickable: !blockers[0],
    rewardClickable: !blockers[1],
    welcomeClickable: !blockers[2],
    blockers: blockers.filter((blocker) => blocker !== undefined),
  };
});

publish("virizaStartupModalFixV43", () => {
  const welcomeVisible = page.welcomeScreen.checkVisibility();
  const menuVisible = page.menu.checkVisibility();
  return {
    version: "v43-startup-modal-exclusivity",
    welcomeVisible,
    menuVisible,
    overlap: welcomeVisible && menuVisible,
  };
});
