/** Brings the page from nothing to a drawn, idle deck with its menus rendered. */
import { clock } from "./clock";
import { installConsoleFilter } from "./console-filter";
import { startFailure } from "./init";
import { checkOperations, ops } from "./operations";
import { findPageElements, page, setHudText } from "./page-elements";
import { applyRuntimeProfile, detectRuntimeProfile, runtimeProfile } from "./runtime-profile";
import { publishTestSurface } from "./test-surface";

/** Starts the game once every room has registered; false when it cannot be drawn here. */
export function startUp(): boolean {
  installConsoleFilter();
  checkOperations();
  findPageElements();
  ops.loadProgress();
  Object.assign(runtimeProfile, detectRuntimeProfile());
  applyRuntimeProfile(runtimeProfile);
  ops.installPerformanceHud();
  wireButtons();

  const initialized = ops.init();
  publishTestSurface();
  Object.assign(window, { __virizaGameInitialized: initialized });

  ops.renderMenus();
  ops.updateHud();
  if (initialized) {
    ops.animate(clock.now());
    performance.mark("first-frame");
    endBootOverlay();
  } else {
    showStartFailure(startFailure);
  }
  ops.refreshScoreboard();
  return initialized;
}

function wireButtons(): void {
  const onClick = (element: HTMLElement, act: () => void) => element.addEventListener("click", act);
  onClick(page.menuButton, () => ops.toggleMenu());
  onClick(page.rewardRepairButton, () => ops.repairFromRewardPause());
  onClick(page.rewardShopButton, () => ops.openRewardShop());
  onClick(page.rewardContinueButton, () => ops.continueRewardPause());
}

/** The overlay that covers the page until there is something to see. */
function endBootOverlay(): void {
  document.getElementById("dvBoot")?.remove();
}

/** What is wrong stays readable on the page. */
export function showStartFailure(reason: string): void {
  setHudText(page.statusDisplay, reason);
  const overlay = document.getElementById("dvBoot");
  overlay?.classList.add("failed");
  setHudText(document.getElementById("dvBootStatus"), reason);
}
