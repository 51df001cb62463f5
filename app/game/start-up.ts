/** Starts the game: afterwards, the scene is rendered and the menu is open. */

import { installConsoleFilter } from "./core/browser/console-filter";
import { fillInForOlderBrowsers } from "./core/browser/older-browsers";
import { findPageElements, page } from "./core/browser/page-elements";
import { applyRuntimeProfile, detectRuntimeProfile, runtimeProfile } from "./core/browser/runtime-profile";
import { showStartFailure } from "./core/browser/start-failure";
import { clock } from "./core/loop/clock";
import { checkOperations, ops } from "./core/operations";
import { openRewardShop, repairFromRewardPause } from "./progression/run/checkpoint";
import { init } from "./scene-setup";
import "./simulation-step";
import { publishNamesOnWindow } from "./window-names";

/** Call it when all modules have been imported. False if the game can't run in this browser. */
export function startUp(): boolean {
  // There are two ways to fail, a thrown error and a false from `openPage`. Both end at the same
  // message below, but only the error is logged.
  try {
    if (openPage()) return true;
  } catch (error) {
    console.error("The page could not be opened:", error);
  }
  showStartFailure("Game startup failed. Check graphics support and restart.");
  return false;
}

/**
 * The order matters: the page elements must be found before the buttons are wired, and progress is
 * loaded before the menus are drawn.
 */
function openPage(): boolean {
  fillInForOlderBrowsers();
  installConsoleFilter();
  checkOperations();
  findPageElements();
  ops.loadProgress();
  // The values are copied into the shared object, because modules that imported it hold that same
  // object.
  Object.assign(runtimeProfile, detectRuntimeProfile());
  applyRuntimeProfile(runtimeProfile);
  wireButtons();

  const initialized = init();
  publishNamesOnWindow();
  Object.assign(window, { __virizaGameInitialized: initialized });

  ops.renderMenus();
  ops.updateHud();
  // If `init` returned false, no frame is started, but the menus, the HUD and the scoreboard are
  // still drawn.
  if (initialized) {
    ops.animate(clock.now());
    performance.mark("first-frame");
  }
  ops.refreshScoreboard();
  return initialized;
}

function wireButtons(): void {
  // The wrapped calls drop the click event and look up the operation at the time of the click.
  const onClick = (element: HTMLElement, act: () => void) => element.addEventListener("click", act);
  onClick(page.menuButton, () => ops.toggleMenu());
  onClick(page.rewardRepairButton, () => repairFromRewardPause());
  onClick(page.rewardShopButton, () => openRewardShop());
  onClick(page.rewardContinueButton, () => ops.continueRewardPause());
}
