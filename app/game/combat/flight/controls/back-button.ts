/**
 * During a run and in dialogs, the browser's Back button does the same as Escape, and under a portal's ad nothing.
 * Otherwise it would leave the page, and the run or the ad's reward would be lost: on phones, a swipe from the edge is
 * enough. For this, an extra entry for the page is on top of the browser's history. Going back from it only fires an event.
 */
import { isPageCovered, topDialog } from "../../../core/browser/dialogs";
import { page } from "../../../core/browser/page-elements";
import { on } from "../../../core/moments";
import { run } from "../../../core/state/run";
import { canControlGameplay, handleEscape, isAtCheckpoint } from "./trigger";

const ENTRY = "kalvion-run";

const isOnEntry = () => history.state === ENTRY;
let wasOnEntry = false;

const isMenuAlone = () => run.menuOpen && !run.gameRunning && !topDialog() && !isPageCovered();

function addEntry(): void {
  // Browsers skip entries that a page adds before anyone has touched it.
  if (isMenuAlone() || isOnEntry() || navigator.userActivation?.hasBeenActive === false) return;
  history.pushState(ENTRY, "");
  wasOnEntry = true;
}

function onHistoryMove(): void {
  const hasGoneBack = wasOnEntry && !isOnEntry();
  wasOnEntry = isOnEntry();
  if (!hasGoneBack) return;
  if (isMenuAlone()) {
    history.back(); // nothing to lose: leave the page at once
    return;
  }
  // At a checkpoint Escape only moves the focus. Players would press Back again, and lose the run.
  if (isAtCheckpoint() && !topDialog() && !isPageCovered()) page.rewardShopButton.click();
  else handleEscape();
  // In the pause menu there is a new entry only after the next touch, so pressing Back twice always leaves the page.
  if (canControlGameplay() || isPageCovered()) addEntry();
}

on("runStarted", addEntry);
on("gameCovered", addEntry);
on("ready", () => {
  wasOnEntry = isOnEntry(); // after a reload
  window.addEventListener("popstate", onHistoryMove);
  for (const type of ["pointerup", "keydown"])
    window.addEventListener(type, addEntry, { capture: true, passive: true });
});
