/**
 * During a run and in dialogs, the browser's Back button does the same as Escape, and under a portal's ad nothing.
 * Otherwise it would leave the page, and the run or the ad's reward would be lost: on phones, a swipe from the edge is
 * enough. For this, extra entries for the page are on top of the browser's history. Going back through them only fires
 * events. When they are used up during a run, the game asks whether to leave it.
 */
import { isPageCovered, topDialog } from "../../../core/browser/dialogs";
import { isPlaying } from "../../../core/loop/run-clock";
import { on } from "../../../core/moments";
import { ops } from "../../../core/operations";
import { run } from "../../../core/state/run";
import { isSignedIn } from "../../../core/state/signed-in";
import { handleEscape } from "./trigger";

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
/** Whether the player has agreed to leave the page during a run. */
let isLeaving = false;

/** False while a lost ship breaks up, before the menu opens. */
const isMenuAlone = () => (run.menuOpen || !isSignedIn()) && !run.gameRunning && !topDialog() && !isPageCovered();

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
  isLeaving = false;
  addEntries();
}

function onHistoryMove(): void {
  const entry = currentEntry();
  const hasGoneBack = entry < lastEntry;
  lastEntry = entry;
  if (!hasGoneBack) return;
  isTouched = false;
  if (isLeaving || isMenuAlone()) leavePage();
  else if (entry === 0 && run.gameRunning && !isPageCovered()) askToLeave();
  else handleEscape();
}

/** Goes to the page's own entry first, and from there to the previous page. */
function leavePage(): void {
  history.go(-currentEntry() || -1);
}

async function askToLeave(): Promise<void> {
  if (isPlaying()) ops.toggleMenu();
  isLeaving = await ops.mayLeaveRun("Leave the game?");
  if (isLeaving) leavePage();
}

/** Lets the browser ask before the page is closed, reloaded or left in another way. It does so only after a touch. */
function protectRun(event: Event): void {
  if (run.gameRunning && !isLeaving) event.preventDefault();
}

on("runStarted", () => {
  addEntries();
  window.onbeforeunload = protectRun;
});
on("runEnded", () => {
  window.onbeforeunload = null; // in some browsers, it disables the back/forward cache
});
on("gameCovered", addEntries);
on("ready", () => {
  lastEntry = currentEntry(); // after a reload
  window.addEventListener("popstate", onHistoryMove);
  for (const type of ["pointerup", "keydown"]) window.addEventListener(type, onTouch, { capture: true, passive: true });
});
