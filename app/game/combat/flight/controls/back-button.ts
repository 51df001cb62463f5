/**
 * During a run and in dialogs, the browser's Back button does the same as Escape, and under a portal's ad nothing.
 * Otherwise it would leave the page, and the run or the ad's reward would be lost: on phones, a swipe from the edge is
 * enough. For this, extra entries for the page are on top of the browser's history. Going back through them only fires
 * events.
 */
import { isPageCovered, topDialog } from "../../../core/browser/dialogs";
import { page } from "../../../core/browser/page-elements";
import { on } from "../../../core/moments";
import { run } from "../../../core/state/run";
import { handleEscape, isAtCheckpoint } from "./trigger";

/** How often the player can go back without touching anything in between. */
const ENTRIES = 5;

/** The number of the current entry, from 1. 0 is the page's own. */
const currentEntry = () => Number(history.state?.backEntry) || 0;
let lastEntry = 0;

/**
 * Whether the player has touched something since going back. If a page adds entries without that, browsers skip all of
 * its entries and leave it.
 */
let isTouched = false;
/** Whether the last Back has paused the run. Pressing it again leaves the page. */
let hasPaused = false;

const isMenuOnTop = () => run.menuOpen && !topDialog() && !isPageCovered();
const isMenuAlone = () => isMenuOnTop() && !run.gameRunning;

function addEntries(): void {
  if (!isTouched || isMenuAlone()) return;
  for (let entry = currentEntry() + 1; entry <= ENTRIES; entry++) history.pushState({ backEntry: entry }, "");
  lastEntry = currentEntry();
}

/** Browsers don't count Escape as a touch. Alt, Command and a mouse's fourth button can be part of Back itself. */
function isTouch(event: Event): boolean {
  if (event instanceof KeyboardEvent) return event.key !== "Escape" && !event.altKey && !event.metaKey;
  return (event as PointerEvent).button !== 3;
}

function onTouch(event: Event): void {
  if (!isTouch(event)) return;
  isTouched = true;
  hasPaused = false;
  addEntries();
}

function onHistoryMove(): void {
  const entry = currentEntry();
  const hasGoneBack = entry < lastEntry;
  lastEntry = entry;
  if (!hasGoneBack) return;
  isTouched = false;
  if (isMenuAlone() || hasPaused) {
    history.go(-entry || -1); // first to the page's own entry, and from there to the last page
    return;
  }
  const wasMenuOpen = run.menuOpen;
  // At a checkpoint Escape only moves the focus. Players would press Back again, and lose the run.
  if (isAtCheckpoint() && !topDialog() && !isPageCovered()) page.rewardShopButton.click();
  else handleEscape();
  hasPaused = !wasMenuOpen && isMenuOnTop();
}

on("runStarted", addEntries);
on("gameCovered", addEntries);
on("ready", () => {
  lastEntry = currentEntry(); // after a reload
  window.addEventListener("popstate", onHistoryMove);
  for (const type of ["pointerup", "keydown"]) window.addEventListener(type, onTouch, { capture: true, passive: true });
});
