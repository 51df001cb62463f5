/** Brings the page from nothing to a drawn, idle deck with its menus rendered. */
import { clock } from "./clock";
import { installConsoleFilter } from "./console-filter";
import { fillInForOlderBrowsers } from "./older-browsers";
import { checkOperations, ops } from "./operations";
import { findPageElements, page } from "./page-elements";
import { applyRuntimeProfile, detectRuntimeProfile, runtimeProfile } from "./runtime-profile";
import { showStartFailure } from "./start-failure";
import { publishTestSurface } from "./test-surface";

/** Starts the game once every room has registered; false when it cannot be played here. */
export function startUp(): boolean {
  try {
    // A false from `openPage` and an exception both lead to the failure message below; the
    // exception is logged first.
    if (openPage()) return true;
  } catch (error) {
    console.error("The page could not be opened:", error);
  }
  showStartFailure("Game startup failed. Check graphics support and restart.");
  return false;
}

/**
 * Returns what `ops.init` returned. Menus, HUD and scoreboard are still refreshed when that is
 * false, but no first frame is drawn.
 */
function openPage(): boolean {
  fillInForOlderBrowsers();
  installConsoleFilter();
  checkOperations();
  findPageElements();
  ops.loadProgress();
  // An imported name can't be reassigned, so the detected values are copied into the object that
  // importers share.
  Object.assign(runtimeProfile, detectRuntimeProfile());
  applyRuntimeProfile(runtimeProfile);
  wireButtons();

  const initialized = ops.init();
  publishTestSurface();
  Object.assign(window, { __virizaGameInitialized: initialized });

  ops.renderMenus();
  ops.updateHud();
  if (initialized) {
    ops.animate(clock.now());
    performance.mark("first-frame");
  }
  ops.refreshScoreboard();
  return initialized;
}

function wireButtons(): void {
  // The handlers look up their operation in `ops` at click time, not while wiring, and the click
  // event isn't passed on as an argument.
  const onClick = (element: HTMLElement, act: () => void) => element.addEventListener("click", act);
  onClick(page.menuButton, () => ops.toggleMenu());
  onClick(page.rewardRepairButton, () => ops.repairFromRewardPause());
  onClick(page.rewardShopButton, () => ops.openRewardShop());
  onClick(page.rewardContinueButton, () => ops.continueRewardPause());
}
