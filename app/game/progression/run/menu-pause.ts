/** Opens and closes the menu. A run is paused behind it and then continues as if no time had passed. */

import { page, setShown } from "../../core/browser/page-elements";
import { setStatus } from "../../core/browser/speak";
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

/** Hides the menu. A checkpoint that was open behind it shows again. */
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

export function pauseRunForMenu(): void {
  // Already paused: the time of the first call counts.
  if (!run.gameRunning || run.rewardPause || run.menuPauseActive) return;
  run.menuPauseActive = true;
  run.menuPausedAt = clock.now();
  stopBackgroundMusic();
  setStatus("Run paused. Shop changes will not reset the current wave.");
}

/** Resumes the run. All its timers move forward by the length of the pause. */
export function resumeMenuPausedRun(): void {
  const account = services.virizaOnlineProfile;
  if (account && !account.canPlay()) {
    account.endRun();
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
