/**
 * For dialogs and highlights that appear by themselves: they wait until the menu is open outside a run, without anything
 * over it, and the pilot isn't typing. This file also redraws the menu at midnight, when daily content changes.
 */

import { isPageCovered, topDialog } from "../../core/browser/dialogs";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { isSignedIn } from "../../core/state/signed-in";
import { msLeftToday } from "../../core/values/calendar";
import { isMenuShown } from "./screens";

/** The menu must have been visible for this time. */
const DELAY_MS = 700;

/** Returns true if it has shown something. Then the others have to wait until the menu is idle again. */
type Callback = () => boolean;
const callbacks: Callback[] = [];
let timer = 0;

/** Calls the function each time the menu becomes idle. */
export function whenMenuIsIdle(callback: Callback): void {
  callbacks.push(callback);
}

function isMenuIdle(): boolean {
  return (
    isMenuShown() &&
    !run.gameRunning &&
    isSignedIn() &&
    !topDialog() &&
    !isPageCovered() &&
    !document.activeElement?.matches("input, select") &&
    !services.virizaBootScreen?.visible() &&
    !document.documentElement.classList.contains("dv-quickstart")
  );
}

function scheduleCallbacks(): void {
  if (timer || !isMenuIdle()) return;
  timer = window.setTimeout(() => {
    timer = 0;
    if (isMenuIdle()) callbacks.some((callback) => callback());
  }, DELAY_MS);
}

on("menusDrawn", scheduleCallbacks);
on("bootEnded", scheduleCallbacks);

function redrawAtMidnight(): void {
  // 50 ms later, because a timer can fire slightly early.
  setTimeout(() => {
    ops.renderMenus();
    redrawAtMidnight();
  }, msLeftToday() + 50);
}

on("ready", () => {
  redrawAtMidnight();
  // The close event of a dialog doesn't bubble, so it needs a capturing listener.
  document.addEventListener("close", scheduleCallbacks, { capture: true });
  // The midnight timer doesn't run while the device sleeps.
  document.addEventListener("visibilitychange", () => document.hidden || ops.renderMenus());
});
