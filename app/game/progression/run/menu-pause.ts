/** The menu over a run: while it is open the run stands still, and goes on as if no time had passed. */

import { page, setShown } from "../../core/browser/page-elements";
import { setStatus } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { LEVELS } from "../../core/tables";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { startEngineLoop } from "../../engine/audio/engine-sound";
import { playBackgroundMusic, stopBackgroundMusic } from "../../engine/audio/soundtrack";
import { openCheckpoint } from "./checkpoint-view";
import { shiftRunTimersAfterPause } from "./timer-shift";

declare module "../../core/operations" {
  interface Operations {
    /** Shows the command deck. */
    openMenu(): void;
    /** The menu button: pauses the run and opens the menu, or closes it and resumes. */
    toggleMenu(): void;
  }
}

define("openMenu", () => {
  run.menuOpen = true;
  setShown(page.menu, true);
  emit("menuOpened");
});

/** Hides it; an open checkpoint shows again. */
export function closeMenu(): void {
  run.menuOpen = false;
  setShown(page.menu, false);
  if (run.rewardPause) openCheckpoint();
  emit("menuClosed");
}

define("toggleMenu", () => {
  if (run.menuOpen) {
    closeMenu();
    if (run.menuPauseActive) resumeMenuPausedRun();
  } else {
    pauseRunForMenu();
    ops.openMenu();
    ops.renderMenus();
  }
});

/** The run stands still behind the menu. */
export function pauseRunForMenu(): void {
  // A second pause in the same menu is still the first one.
  if (!run.gameRunning || run.rewardPause || run.menuPauseActive) return;
  run.menuPauseActive = true;
  run.menuPausedAt = clock.now();
  stopBackgroundMusic();
  setStatus("Run paused. Shop changes will not reset the current wave.");
}

/** The run goes on; every run time moves forward by the pause. */
export function resumeMenuPausedRun(): void {
  const account = services.virizaOnlineProfile;
  if (account && !account.canPlay()) {
    account.stop();
    return;
  }
  if (!run.menuPauseActive) return;
  const pausedAt = run.menuPausedAt;
  run.menuPauseActive = false;
  run.menuPausedAt = 0;
  if (pausedAt > 0) shiftRunTimersAfterPause(clock.now() - pausedAt);
  if (run.gameRunning) {
    playBackgroundMusic();
    startEngineLoop();
    setStatus(`${LEVELS[run.levelIndex]?.name}: wave ${run.waveIndex}/${WAVES_PER_LEVEL} resumed.`);
  }
  ops.renderMenus();
  ops.updateHud();
}

exposeToConsole({ pauseRunForMenu, resumeMenuPausedRun, closeMenu });
